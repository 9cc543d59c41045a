// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ViewActionLists.h"

#include <QWidget>

class QDomElement;
class VyXmlElement;

namespace Mondrel
{
class Document;
class Node;
}

namespace MondrelWork
{
class Part;
class TaskWorkPackageModel;

/// One way to look at the user's tasks. How it looks is kept in the settings after each change.
class AbstractView : public QWidget, public Mondrel::ViewActionLists
{
    Q_OBJECT
public:
    AbstractView(Part *part, QWidget *parent);
    ~AbstractView() override;

    virtual void updateReadWrite(bool readWrite);
    virtual Mondrel::Node *currentNode() const;
    virtual Mondrel::Document *currentDocument() const;
    virtual QList<Mondrel::Node *> selectedNodes() const;
    virtual bool loadContext();
    virtual void saveContext();

    using Mondrel::ViewActionLists::addAction;
    using QWidget::addAction;

Q_SIGNALS:
    void requestPopupMenu(const QString &name, const QPoint &position);
    void selectionChanged();

protected:
    TaskWorkPackageModel *itemModel() const { return m_model; }
    void showMenu(const QModelIndex &index, const QPoint &position); ///< For a row of itemModel(), or for none.

    // Contexts are XML in the settings: a document type, and an element that holds the view's own.
    static VyXmlElement parseContext(const QString &text, const QString &type);
    static QString contextText(const QString &type, const std::function<void(QDomElement &)> &write);

private:
    TaskWorkPackageModel *m_model;
};
}
