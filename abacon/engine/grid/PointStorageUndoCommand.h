// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyUndoCommand.h>

#include <QAbstractItemModel>
#include <QPair>
#include <QPoint>
#include <QVector>

namespace Orvanta::Abacon
{
/// Writes data of single cells back, through the sheet's model so that its users hear of it.
template<typename T>
class PointStorageUndoCommand : public VyUndoCommand
{
public:
    using Pairs = QVector<QPair<QPoint, T>>;

    PointStorageUndoCommand(QAbstractItemModel *model, int role, const Pairs &pairs, VyUndoCommand *parent)
        : VyUndoCommand(parent), m_model(model), m_role(role), m_pairs(pairs)
    {
    }

    void undo() override
    {
        // Of a cell that was changed several times the first state counts.
        for (auto pair = m_pairs.crbegin(); pair != m_pairs.crend(); ++pair)
            m_model->setData(m_model->index(pair->first.y() - 1, pair->first.x() - 1), QVariant::fromValue(pair->second), m_role);
        VyUndoCommand::undo();
    }

private:
    QAbstractItemModel *m_model;
    int m_role;
    Pairs m_pairs;
};
}
