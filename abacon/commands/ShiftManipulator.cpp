// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShiftManipulator.h"

#include "AdjustColumnRowManipulator.h"

#include <Limits.h>
#include <LineRun.h>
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
    if (!shiftRows(blocks))
        std::for_each(blocks.cbegin(), blocks.cend(), [this](const QRect &block) { shift(block); });
    if (m_direction == ShiftDown) {
        const QRect all = boundingRect();
        AdjustColumnRowManipulator::followMovedText(sheet(), QRect(all.topLeft(), QPoint(all.right(), lastRow)));
    }
    return true;
}

/// Each block would move all that lies below, so those of the same columns come or go together.
bool ShiftManipulator::shiftRows(const QVector<QRect> &blocks)
{
    const LineRun columns{blocks.constFirst().left(), blocks.constFirst().right()};
    QVector<LineRun> rows;
    for (const QRect &block : blocks)
        rows.append({block.top(), block.bottom()});
    if (isReverse())
        std::reverse(rows.begin(), rows.end());
    const bool isAlike = std::all_of(blocks.cbegin(), blocks.cend(), [&](const QRect &block) { return block.left() == columns.first && block.right() == columns.last; });
    const auto overlap = [](const LineRun &one, const LineRun &next) { return next.first <= one.last; };
    if (m_direction != ShiftDown || !isAlike || std::adjacent_find(rows.cbegin(), rows.cend(), overlap) != rows.cend())
        return false;
    isReverse() ? sheet()->removeShiftUp(rows, columns) : sheet()->insertShiftDown(rows, columns);
    return true;
}

void ShiftManipulator::shift(const QRect &cells)
{
    if (m_direction == ShiftDown)
        isReverse() ? sheet()->removeShiftUp(cells) : sheet()->insertShiftDown(cells);
    else
        isReverse() ? sheet()->removeShiftLeft(cells) : sheet()->insertShiftRight(cells);
}
