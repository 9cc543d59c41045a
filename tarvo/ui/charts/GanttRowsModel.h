// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QAbstractListModel>
#include <QPersistentModelIndex>
#include <QVector>

namespace Mondrel
{
/**
 * The rows of a tree that a chart draws at the moment, as a flat list.
 *
 * KGantt makes an item for each row it knows of; so it is shown no more than
 * what is on screen, and what that is linked with.
 */
class GanttRowsModel : public QAbstractListModel
{
    Q_OBJECT
public:
    /// Answers the index of the tree's model that a row stands for.
    enum {
        TreeIndex = Qt::UserRole + 200,
    };

    using QAbstractListModel::QAbstractListModel;

    void setRows(const QVector<QPersistentModelIndex> &rows);
    const QVector<QPersistentModelIndex> &rows() const { return m_rows; }

    int rowCount(const QModelIndex &parent = QModelIndex()) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    bool setData(const QModelIndex &, const QVariant &, int) override { return false; } ///< KGantt writes back the spans it has drawn.

private:
    QVector<QPersistentModelIndex> m_rows;
};
}
