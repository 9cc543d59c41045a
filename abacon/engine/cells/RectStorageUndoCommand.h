// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "SheetModel.h"

#include <VyUndoCommand.h>

#include <QItemSelectionRange>
#include <QList>
#include <QPair>
#include <QRectF>

namespace Orvanta::Abacon
{
// Puts rectangles of data back by handing them to the sheet model one after the other, each as a
// selection range under the same role. Cells count from 1 and the model from 0, so column 2, row 3
// becomes index(2, 1).
inline QItemSelectionRange toItemSelectionRange(const QAbstractItemModel *model, const QRect &cells)
{
    return QItemSelectionRange(model->index(cells.top() - 1, cells.left() - 1), model->index(cells.bottom() - 1, cells.right() - 1));
}

/// Writes data of rectangles back, through the sheet's model so that its users hear of it.
template<typename T>
class RectStorageUndoCommand : public VyUndoCommand
{
public:
    using Pairs = QList<QPair<QRectF, T>>;

    RectStorageUndoCommand(SheetModel *model, int role, const Pairs &pairs, VyUndoCommand *parent)
        : VyUndoCommand(parent), m_model(model), m_role(role), m_pairs(pairs)
    {
    }

    void undo() override
    {
        // In list order, so where two rectangles overlap, the later one is written last.
        for (const QPair<QRectF, T> &pair : m_pairs)
            m_model->setData(toItemSelectionRange(m_model, pair.first.toRect()), QVariant::fromValue(pair.second), m_role);
        VyUndoCommand::undo();
    }

private:
    SheetModel *m_model;
    int m_role;
    Pairs m_pairs;
};
}
