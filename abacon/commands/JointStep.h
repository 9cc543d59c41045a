// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyUndoCommand.h>

namespace Orvanta::Abacon
{
/// What one search replaces, or one check corrects, is taken back together, unless somebody has done something else between.
class JointStep : public VyUndoCommand
{
public:
    /// For all that belongs together.
    static int newId()
    {
        static int last = 0;
        return ++last;
    }
    JointStep(const QString &text, int id)
        : VyUndoCommand(text)
        , m_id(id) { }
    int id() const override { return m_id; }

private:
    const int m_id;
};
}
