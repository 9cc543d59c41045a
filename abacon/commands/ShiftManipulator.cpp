// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShiftManipulator.h"

#include <Sheet.h>

#include <KLocalizedString>

#include <algorithm>

using namespace Orvanta::Abacon;

ShiftManipulator::ShiftManipulator(VyUndoCommand *parent)
    : StructureCommand(parent)
{
    setCheckLock(true);
    setReverse(false);
}

void ShiftManipulator::setReverse(bool reverse)
{
    StructureCommand::setReverse(reverse);
    setText(reverse ? i18nc("(qtundo-format)", "Remove Cells") : i18nc("(qtundo-format)", "Insert Cells"));
}

bool ShiftManipulator::mainProcessing()
{
    QVector<QRect> blocks = rects();
    if (isReverse()) { // from the far end, or the others would have moved
        std::stable_sort(blocks.begin(), blocks.end(), [this](const QRect &a, const QRect &b) {
            return m_direction == ShiftDown ? a.top() > b.top() : a.left() > b.left();
        });
    } else {
        std::stable_sort(blocks.begin(), blocks.end(), [](const QRect &a, const QRect &b) { return a.top() < b.top(); });
    }
    for (const QRect &block : qAsConst(blocks))
        shift(block);
    return true;
}

void ShiftManipulator::shift(const QRect &cells)
{
    if (m_direction == ShiftDown)
        isReverse() ? sheet()->removeShiftUp(cells) : sheet()->insertShiftDown(cells);
    else
        isReverse() ? sheet()->removeShiftLeft(cells) : sheet()->insertShiftRight(cells);
}
