// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RelationItemModel.h"

#include "Cell.h"
#include "Project.h"
#include "Relation.h"

namespace Mondrel
{
namespace
{
QVariant lag(const Relation &relation, long)
{
    const int unit = std::abs(relation.lag().toDouble(Duration::Unit_Day)) < 1 ? Duration::Unit_Hour : Duration::Unit_Day;
    return amount(relation.lag().toDouble(unit), unit);
}

VyUndoCommand *setLag(Relation &relation, const QVariant &value, const QString &undoText, long)
{
    const QVariantList amount = value.toList();
    const Duration lag(amount.at(0).toDouble(), amount.at(1).toInt());
    return new SetValueCmd(&relation, &Relation::lag, &Relation::setLag, lag, undoText);
}

/// The project itself has none: for it, all there are.
QList<Relation *> relationsOf(const Node *node)
{
    if (const auto *project = qobject_cast<const Project *>(node))
        return project->allRelations();
    return node ? node->dependParentNodes() + node->dependChildNodes() : QList<Relation *>();
}
}

const QVector<ColumnOf<Relation>> &RelationItemModel::columns() const
{
    static const QVector<ColumnOf<Relation>> columns{
        {ki18n("Predecessor"), CellKind::Text, [](const Relation &relation, long) -> QVariant { return relation.parent()->name(); }},
        {ki18n("Successor"), CellKind::Text, [](const Relation &relation, long) -> QVariant { return relation.child()->name(); }},
        {ki18n("Type"), CellKind::Choice, get<&Relation::type>, set<&Relation::type, &Relation::setType>,
         [](const Relation &) { return Relation::typeList(true); }},
        {ki18n("Lag"), CellKind::Amount, lag, setLag},
    };
    return columns;
}

Relation *RelationItemModel::relation(const QModelIndex &index) const
{
    return index.isValid() ? m_relations.value(index.row()) : nullptr;
}

void RelationItemModel::readNode(const Node *node)
{
    m_relations = relationsOf(node);
}

void RelationItemModel::connectProject(Project &project)
{
    NodeListModel::connectProject(project);
    connect(&project, &Project::relationAdded, this, &RelationItemModel::relationAdded);
    connect(&project, &Project::relationRemoved, this, &RelationItemModel::relationRemoved);
    const auto refresh = [this] {
        if (count())
            Q_EMIT dataChanged(index(0, 0), index(count() - 1, Lag));
    };
    connect(&project, &Project::relationChanged, this, refresh);
    connect(&project, &Project::nodeChanged, this, refresh);
}

void RelationItemModel::relationAdded(Relation *relation)
{
    const int row = relationsOf(node()).indexOf(relation);
    if (row < 0)
        return;
    beginInsertRows(QModelIndex(), row, row);
    m_relations.insert(row, relation);
    endInsertRows();
}

void RelationItemModel::relationRemoved(Relation *relation)
{
    const int row = m_relations.indexOf(relation);
    if (row < 0)
        return;
    beginRemoveRows(QModelIndex(), row, row);
    m_relations.removeAt(row);
    endRemoveRows();
}

const QMetaEnum RelationItemModel::columnMap() const
{
    return QMetaEnum::fromType<Properties>();
}

QVariant RelationItemModel::data(const QModelIndex &index, int role) const
{
    return role == Role::Minimum && index.column() == Lag ? -1e9 : ColumnModel::data(index, role);
}
}
