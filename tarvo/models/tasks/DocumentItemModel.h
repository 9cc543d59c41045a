// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ColumnModel.h"
#include "NodeListModel.h"

namespace Mondrel
{
class Document;

/// The documents attached to a node.
class MONDRELMODELS_EXPORT DocumentItemModel : public ColumnModel<NodeListModel, Document>
{
    Q_OBJECT
public:
    enum Properties {
        Url = 0,
        Name,
        Type,
        SendAs,
        Status,
    };
    Q_ENUM(Properties)

    using ColumnModel::ColumnModel;

    Document *document(const QModelIndex &index) const;

    const QMetaEnum columnMap() const override;

protected:
    const QVector<ColumnOf<Document>> &columns() const override;
    Document *object(const QModelIndex &index) const override { return document(index); }
    void connectProject(Project &project) override;
    int count() const override { return m_documents.count(); }
    void readNode(const Node *node) override;

private:
    QList<Document *> m_documents;
};
}
