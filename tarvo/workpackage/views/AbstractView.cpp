// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AbstractView.h"

#include "Document.h"
#include "Node.h"
#include "TaskWorkPackageModel.h"
#include "part.h"

#include <QDomDocument>
#include <QMenu>
#include <VyUndoCommand.h>
#include <VyXmlDocument.h>

namespace MondrelWork
{
AbstractView::AbstractView(Part *part, QWidget *parent)
    : QWidget(parent)
    , m_model(new TaskWorkPackageModel(part, this))
{
    connect(m_model, &TaskWorkPackageModel::executeCommand, part, &Part::addCommand);
}

AbstractView::~AbstractView()
{
    const auto parts = findChildren<QObject *>();
    for (QObject *part : parts)
        part->disconnect(this); // they are laid out once more while they go, and tell of it
}

void AbstractView::updateReadWrite(bool) { }

Mondrel::Node *AbstractView::currentNode() const
{
    return nullptr;
}

Mondrel::Document *AbstractView::currentDocument() const
{
    return nullptr;
}

QList<Mondrel::Node *> AbstractView::selectedNodes() const
{
    return {};
}

bool AbstractView::loadContext()
{
    return true;
}

void AbstractView::saveContext() { }

void AbstractView::showMenu(const QModelIndex &index, const QPoint &position)
{
    if (const Mondrel::Document *document = m_model->documentForIndex(index)) {
        Q_EMIT requestPopupMenu(document->type() == Mondrel::Document::Type_Product ? QStringLiteral("editdocument_popup") : QStringLiteral("viewdocument_popup"),
                                position);
        return;
    }
    const Mondrel::Node *node = m_model->nodeForIndex(index);
    switch (node ? node->type() : 0) {
    case Mondrel::Node::Type_Task:
        Q_EMIT requestPopupMenu(QStringLiteral("taskstatus_popup"), position);
        return;
    case Mondrel::Node::Type_Milestone:
        Q_EMIT requestPopupMenu(QStringLiteral("taskview_milestone_popup"), position);
        return;
    case Mondrel::Node::Type_Summarytask:
        Q_EMIT requestPopupMenu(QStringLiteral("taskview_summary_popup"), position);
        return;
    }
    if (!contextActionList().isEmpty())
        QMenu::exec(contextActionList(), position, contextActionList().first(), this);
}

VyXmlElement AbstractView::parseContext(const QString &text, const QString &type)
{
    VyXmlDocument document;
    return !text.isEmpty() && document.setContent(text, false) && document.documentElement().tagName() == type + QStringLiteral("Settings")
        ? document.documentElement()
        : VyXmlElement();
}

QString AbstractView::contextText(const QString &type, const std::function<void(QDomElement &)> &write)
{
    QDomDocument document(type);
    QDomElement settings = document.createElement(type + QStringLiteral("Settings"));
    document.appendChild(settings);
    write(settings);
    return document.toString(1);
}
}
