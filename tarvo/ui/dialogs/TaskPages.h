// SPDX-License-Identifier: LGPL-2.0-or-later
// Pages of the task dialog that are more than a form
#pragma once

#include "mondrelui_export.h"

#include <QHash>
#include <QWidget>

class QTextEdit;
class QTreeWidget;
class QTreeWidgetItem;

namespace Mondrel
{
class Document;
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
    static void setRequired(QTreeWidgetItem &item, const QList<Resource *> &resources);
    QList<Resource *> requiredOf(const QTreeWidgetItem &item) const;
    void chooseRequired(QTreeWidgetItem &item);

    const Project &m_project;
    Task &m_task;
    QTreeWidget *m_resources;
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

    Node &m_node;
    QTreeWidget *m_documents;
    QHash<QTreeWidgetItem *, Document *> m_shown; ///< What the task has already.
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
