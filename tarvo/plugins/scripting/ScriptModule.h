// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mndpart.h"
#include "tarvoscripting_export.h"

#include <map>
#include <memory>
#include <QPointer>
#include <VyScriptingModule.h>

class QWidget;
class VyUndoCommand;

namespace Mondrel
{
class MacroCommand;
}

namespace Scripting
{
class Project;

/**
 * The planner, as its scripts see it.
 *
 * Edits between beginCommand() and endCommand() are one step of the document;
 * others are a step each.
 */
class TARVOSCRIPTING_EXPORT Module : public VyScriptingModule
{
    Q_OBJECT
public:
    explicit Module(QObject *parent = nullptr);
    ~Module() override;

    Mondrel::Part *part() override; ///< That of the view; without one, a new document that nobody sees.
    void scriptFinished() override { endCommand(); }
    void addCommand(VyUndoCommand *command); ///< Runs it and takes it over.

public Q_SLOTS:
    void openUrl(const QString &url);
    QObject *openDocument(const QString &tag, const QString &url); ///< Another module, with a document of its own.
    void beginCommand(const QString &name);
    void endCommand();
    void revertCommand(); ///< Undoes what was done since beginCommand().
    QObject *project();
    QWidget *createScheduleListView(QWidget *parent);
    QWidget *createDataQueryView(QWidget *parent);
    QWidget *createNodePropertyListView(QWidget *parent);

private:
    void createDocument();

    QPointer<Mondrel::Part> m_document;
    QPointer<Project> m_project;
    std::unique_ptr<Mondrel::MacroCommand> m_command; ///< Open; with its first edit the document's macro begins.
    std::map<QString, std::unique_ptr<Module>> m_modules;
};
}
