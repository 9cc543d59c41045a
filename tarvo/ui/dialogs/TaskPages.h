// SPDX-License-Identifier: LGPL-2.0-or-later
// Pages of the task dialog that are more than a form
#pragma once

#include "Document.h"
#include "mondrelui_export.h"

#include <QHash>
#include <QWidget>

#include <map>

class QTextEdit;
class QTreeWidget;
class QTreeWidgetItem;

namespace Mondrel
{
class MacroCommand;
class Node;
class Project;
class Resource;
class Task;

/// Who is asked to do the task: everybody, with a tick at those who are.
class RequestsPage : public QWidget
{
    Q_OBJECT
public:
    RequestsPage(const Project &project, Task &task);
    void addCommands(MacroCommand &macro) const;

Q_SIGNALS:
    void changed();

private:
    struct Choice {
        bool isAsked;
        int units;
        QList<Resource *> required;
    };
    void addPerson(QTreeWidgetItem &group, Resource &resource);
    Choice choiceOf(const QTreeWidgetItem &item) const;
    static void setRequired(QTreeWidgetItem &item, const QList<Resource *> &resources);
    QList<Resource *> requiredOf(const QTreeWidgetItem &item) const;
    void chooseRequired(QTreeWidgetItem &item);

    const Project &m_project;
    Task &m_task;
    QTreeWidget *m_resources;
    QHash<QTreeWidgetItem *, Choice> m_former; ///< What each row said first: only what differs is written.
};

class MONDRELUI_EXPORT DocumentsPage : public QWidget
{
    Q_OBJECT
public:
    explicit DocumentsPage(Node &node);
    void addCommands(MacroCommand &macro) const;

Q_SIGNALS:
    void changed();

private:
    void attach();
    QTreeWidgetItem *addRow(const Document &document);
    Document documentIn(QTreeWidgetItem *item) const;

    Node &m_node;
    QTreeWidget *m_documents;
    QHash<QTreeWidgetItem *, Document *> m_shown; ///< What the task has already.
    std::map<QTreeWidgetItem *, Document> m_former; ///< As it was then: only what differs is written.
    QList<Document *> m_removed;
};

class DescriptionPage : public QWidget
{
    Q_OBJECT
public:
    explicit DescriptionPage(Node &node, bool readOnly = false);
    void addCommands(MacroCommand &macro) const;

Q_SIGNALS:
    void changed();

private:
    Node &m_node;
    QTextEdit *m_text;
};
}
