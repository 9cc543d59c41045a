// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

namespace Orvanta::Abacon
{
/// The roles under which a sheet's model knows what cells carry besides what Qt has roles for.
enum CellDataRole {
    // Of one cell
    UserInputRole = 0x100,
    FormulaRole = 0x200,
    ValueRole = 0x400,
    LinkRole = 0x800,
    RichTextRole = 0x1000,
    // Of a range
    CommentRole = 0x2000,
    ConditionsRole = 0x4000,
    StyleRole = 0x8000, // has no effect: styles are taken back by commands of their own
    ValidityRole = 0x10000,
    MergedRole = 0x20000,
    LockedRole = 0x40000,
    NamedAreaRole = 0x80000,
    BindingRole = 0x100000,
    DatabaseRole = 0x200000,
};
}
