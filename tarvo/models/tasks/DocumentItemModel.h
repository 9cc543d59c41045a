// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "NodeListModel.h"

namespace Mondrel
{
class Document;

/// The documents attached to a node.
class MONDRELMODELS_EXPORT DocumentItemModel : public NodeListModel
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

    using NodeListModel::NodeListModel;

    Document *document(const QModelIndex &index) const;

    const QMetaEnum columnMap() const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role = Qt::EditRole) override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;
    QAbstractItemDelegate *createDelegate(int column, QWidget *parent) const override;

protected:
    void connectProject(Project &project) override;
    int count() const override { return m_documents.count(); }
    void readNode(const Node *node) override;

private:
    QList<Document *> m_documents;
};
}
