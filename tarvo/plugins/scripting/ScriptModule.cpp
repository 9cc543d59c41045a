// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ScriptModule.h"

#include "DataQueryView.h"
#include "Factory.h"
#include "MacroCommand.h"
#include "Project.h"
#include "PropertySelector.h"
#include "ScheduleListView.h"
#include "ScriptProject.h"
#include "mndview.h"

#include <KLocalizedString>
#include <QDir>
#include <QLayout>
#include <VyAsk.h>
#include <VyPart.h>

namespace Scripting
{
namespace
{
// Connects scripts to a planner document, whose edits, files and project they reach through the
// module. part() settles on a document at first use, and the other methods build on it. Edits are
// either passed on singly or gathered between beginCommand() and endCommand() into one undo step.
// Opening a file ends such a group first, and project() replaces its wrapper when the document has
// another project.
QWidget *placed(QWidget *widget, QWidget *parent)
{
    if (parent && parent->layout())
        parent->layout()->addWidget(widget);
    return widget;
}

/// The window knows under which name the document is saved, and asks for unsaved changes. It keeps its file if the other can't be read.
void openIn(VyPart &shown, const QUrl &file)
{
    const QUrl former = shown.url();
    QString reason;
    // The reason arrives only by signal while openUrl() runs, so the connection lasts just for
    // that call and ends before the captured string goes away.
    const auto listening = QObject::connect(&shown, &VyPart::canceled, [&reason](const QString &message) { reason = message; });
    const bool isOpen = shown.openUrl(file);
    QObject::disconnect(listening);
    if (isOpen)
        return;
    if (!reason.isEmpty()) // else the user has cancelled it
        VyAsk::tell(VyAsk::Error, i18n("%1 cannot be opened. %2", file.fileName(), reason));
    // A failed attempt may have changed the address already; if it has not, the document is left
    // alone.
    if (shown.url() != former)
        shown.openUrl(former);
}
}

Module::Module(QObject *parent)
    : VyScriptingModule(parent, QStringLiteral("Tarvo"))
{
}

Module::~Module()
{
    if (m_document)
        endCommand();
}

Mondrel::Part *Module::part()
{
    if (!m_document) {
        // Without a planner view the module makes a document of its own. The choice is kept until
        // that document is deleted.
        if (auto *shown = qobject_cast<Mondrel::View *>(view()))
            m_document = shown->getPart();
        else
            createDocument();
    }
    return m_document;
}

void Module::createDocument()
{
    auto *part = new Mondrel::PartPart(this);
    m_document = new Mondrel::Part(part);
    m_document->setAutoSave(0);
    part->setDocument(m_document);
}

void Module::openUrl(const QString &url)
{
    endCommand(); // its edits are of the former project
    const QUrl file = QUrl::fromUserInput(url, QDir::currentPath(), QUrl::AssumeLocalFile);
    VyPart *const shown = part()->documentPart();
    if (shown && !shown->views().isEmpty())
        openIn(*shown, file);
    else
        part()->openUrl(file);
}

QObject *Module::openDocument(const QString &tag, const QString &url)
{
    // One module per tag: a known tag loads the new file into its existing module. The map owns
    // the module, so the returned pointer must not be deleted.
    std::unique_ptr<Module> &module = m_modules[tag];
    if (!module) {
        module = std::make_unique<Module>();
        module->createDocument();
    }
    module->openUrl(url);
    return module.get();
}

void Module::addCommand(VyUndoCommand *command)
{
    if (!m_command) {
        part()->addCommand(command);
        return;
    }
    // The macro begins only with the first edit, so a group without edits leaves no step behind.
    if (m_command->isEmpty())
        part()->beginMacro(m_command->text());
    command->redo();
    m_command->addCommand(command);
}

void Module::beginCommand(const QString &name)
{
    endCommand();
    m_command = std::make_unique<Mondrel::MacroCommand>(name);
}

void Module::endCommand()
{
    // Moved out first, so the group is closed whichever way this returns and a second call does
    // nothing.
    std::unique_ptr<Mondrel::MacroCommand> command = std::move(m_command);
    if (!command || command->isEmpty() || !m_document)
        return;
    // The edits have run already, and a document runs what it is given.
    auto *const step = new Mondrel::MacroCommand;
    // The step is still empty when the document runs it, so no edit is applied twice. It receives
    // the edits afterwards, for undo and redo.
    m_document->addCommand(step);
    m_document->endMacro();
    step->addCommand(command.release());
}

void Module::revertCommand()
{
    // Must be read before endCommand() clears the group. Without this check an empty group would
    // undo the step before it.
    const bool hasEdits = m_command && !m_command->isEmpty();
    endCommand();
    if (hasEdits && m_document)
        m_document->undoStack()->undo();
}

QObject *Module::project()
{
    Mondrel::Project *const current = &part()->getProject();
    // Deleting the wrapper also clears the QPointer, so the next condition creates a new one.
    if (m_project && m_project->kernelProject() != current)
        delete m_project;
    if (!m_project)
        m_project = new Project(this, current);
    return m_project;
}

QWidget *Module::createScheduleListView(QWidget *parent)
{
    return placed(new ScriptingScheduleListView(this, parent), parent);
}

QWidget *Module::createDataQueryView(QWidget *parent)
{
    return placed(new ScriptingDataQueryView(this, parent), parent);
}

QWidget *Module::createNodePropertyListView(QWidget *parent)
{
    return placed(new ScriptingNodePropertyListView(this, parent), parent);
}
}
