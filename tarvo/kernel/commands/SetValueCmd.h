// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "NamedCommand.h"

#include <type_traits>

namespace Mondrel
{
/// Sets any value that has a getter and a setter: `new SetValueCmd(task, &Task::constraint, &Task::setConstraint, 3)`.
template<class O, class V, class A>
class SetValueCmd : public NamedCommand
{
public:
    SetValueCmd(std::enable_if_t<true, O> *object, V (O::*getter)() const, void (O::*setter)(A),
                const std::enable_if_t<true, V> &value, const QString &text = QString())
        : NamedCommand(text)
        , m_object(object)
        , m_getter(getter)
        , m_setter(setter)
        , m_value(value)
    {
    }

    void execute() override { swap(); }
    void unexecute() override { swap(); }

private:
    void swap()
    {
        const V former = (m_object->*m_getter)();
        (m_object->*m_setter)(m_value);
        m_value = former;
    }

    O *m_object;
    V (O::*m_getter)() const;
    void (O::*m_setter)(A);
    V m_value; ///< The one that isn't set at the moment.
};
}
