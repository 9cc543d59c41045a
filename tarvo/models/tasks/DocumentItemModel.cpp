// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocumentItemModel.h"

#include "Cell.h"
#include "Document.h"
#include "Project.h"

namespace Mondrel
{
namespace
{
VyUndoCommand *setUrl(Document &document, const QVariant &value, const QString &undoText, long)
{
    return new SetValueCmd(&document, &Document::url, &Document::setUrl, QUrl::fromUserInput(value.toString()), undoText);
}
}

const QVector<ColumnOf<Document>> &DocumentItemModel::columns() const
{
    static const QVector<ColumnOf<Document>> columns{
        {ki18n("Url"), CellKind::Text, [](const Document &document, long) -> QVariant { return document.url().toDisplayString(QUrl::PreferLocalFile); }, setUrl},
        {ki18n("Name"), CellKind::Text, get<&Document::name>, set<&Document::name, &Document::setName>},
        {ki18n("Type"), CellKind::Choice, get<&Document::type>, set<&Document::type, &Document::setType>,
         [](const Document &) { return Document::typeList(true); }},
        {ki18n("Send As"), CellKind::Choice, get<&Document::sendAs>, set<&Document::sendAs, &Document::setSendAs>,
         [](const Document &) { return Document::sendAsList(true); }},
        {ki18n("Status"), CellKind::Text, get<&Document::status>, set<&Document::status, &Document::setStatus>},
    };
    return columns;
}

Document *DocumentItemModel::document(const QModelIndex &index) const
{
    return index.isValid() ? m_documents.value(index.row()) : nullptr;
}

void DocumentItemModel::readNode(const Node *node)
{
    m_documents = node ? node->documents().documents() : QList<Document *>();
}

void DocumentItemModel::connectProject(Project &project)
{
    NodeListModel::connectProject(project);
    connect(&project, &Project::documentAdded, this, [this](Node *changed, Document *document, int row) {
        if (changed != node())
            return;
        beginInsertRows(QModelIndex(), row, row);
        m_documents.insert(row, document);
        endInsertRows();
    });
    connect(&project, &Project::documentRemoved, this, [this](Node *changed, Document *, int row) {
        if (changed != node())
            return;
        beginRemoveRows(QModelIndex(), row, row);
        m_documents.removeAt(row);
        endRemoveRows();
    });
    connect(&project, &Project::documentChanged, this, [this](Node *changed, Document *, int row) {
        if (changed == node())
            Q_EMIT dataChanged(index(row, 0), index(row, Status));
    });
}

const QMetaEnum DocumentItemModel::columnMap() const
{
    return QMetaEnum::fromType<Properties>();
}
}
