// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QtGlobal>

namespace Orvanta::Abacon
{
/// One step of a compiled formula, which runs on a stack of values.
struct Opcode {
    enum Type {
        Nop, Load, Ref, Cell, Range, Function, Add, Sub, Neg, Mul, Div, Pow, Concat, Intersect, Not, Equal, Less, Greater, Array, Union
    };

    Type type = Nop;
    /// The constant to use or, for Function, the number of arguments.
    unsigned index = 0;
    /// Which argument of the function call around it this step belongs to, counted from 0.
    unsigned argument = 0;
};
}

Q_DECLARE_TYPEINFO(Orvanta::Abacon::Opcode, Q_PRIMITIVE_TYPE);
