// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "MacroCommand.h"

namespace Mondrel
{
/**
 * Puts an object into the project, or takes it out; it owns the object while that is out.
 *
 * What refers to an object that is taken out goes first, and returns last.
 */
template<class T>
class ObjectCmd : public NamedCommand
{
public:
    void execute() override { m_adds ? enter() : leave(); }
    void unexecute() override { m_adds ? leave() : enter(); }

protected:
    enum Purpose {
        Adds,
        Removes,
    };
    ObjectCmd(T *object, Purpose purpose, const QString &text)
        : NamedCommand(text)
        , m_object(object)
        , m_held(purpose == Adds ? object : nullptr)
        , m_adds(purpose == Adds)
    {
    }

    virtual bool insert() = 0; ///< False when the object can't be there; it stays out then.
    virtual bool take() = 0; ///< Remembers its place. False when it isn't there.
    virtual void collectUses(MacroCommand &) { } ///< Commands that remove each use of the object.

    T *const m_object;

private:
    void enter()
    {
        if (!m_held || !insert())
            return;
        m_held.release();
        if (m_uses)
            m_uses->undo();
    }

    void leave()
    {
        if (m_held)
            return;
        if (!m_adds) {
            if (!m_uses) {
                m_uses = std::make_unique<MacroCommand>();
                collectUses(*m_uses);
            }
            m_uses->redo();
        }
        if (take())
            m_held.reset(m_object);
    }

    std::unique_ptr<T> m_held; ///< The object, while it is out.
    std::unique_ptr<MacroCommand> m_uses;
    const bool m_adds;
};
}
