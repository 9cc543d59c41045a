// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyScriptingPart.h"

#include "VyScriptingModule.h"

#include <KActionCollection>
#include <KActionMenu>
#include <KLocalizedString>
#include <kross/core/action.h>
#include <QDir>
#include <QMenu>
#include <QPointer>
#include <QStandardPaths>
#include <VyAsk.h>
#include <VyView.h>

// Offers a window's scripts in a menu and runs the chosen one with the module as the object it can
// use. The menu is filled anew each time it is about to open, so scripts installed meanwhile
// appear. Installed scripts and files picked by hand both end in run(), which reports errors to
// the user itself. The module must not be null, as its parent is taken at once.
VyScriptingPart::VyScriptingPart(VyScriptingModule *module)
    : QObject(module->parent())
    , m_module(module)
    , m_menu(new KActionMenu(i18n("Scripts"), this))
{
    actionCollection()->addAction(QStringLiteral("scripts"), m_menu);
    connect(m_menu->menu(), &QMenu::aboutToShow, this, &VyScriptingPart::listScripts);
}

void VyScriptingPart::listScripts()
{
    QMenu *const menu = m_menu->menu();
    // Also deletes the actions of the last listing and their connections, so entries don't pile
    // up.
    menu->clear();
    connect(menu->addAction(i18n("Run Script File...")), &QAction::triggered, this, &VyScriptingPart::chooseScript);
    menu->addSeparator();
    const QStringList folders = QStandardPaths::locateAll(QStandardPaths::GenericDataLocation, m_module->name().toLower() + "/scripts",
                                                          QStandardPaths::LocateDirectory);
    for (const QString &folder : folders) {
        const QFileInfoList scripts = QDir(folder).entryInfoList({QStringLiteral("*.es"), QStringLiteral("*.js")}, QDir::Files);
        for (const QFileInfo &script : scripts) {
            // A single & would mark a shortcut key, so "Cut & Paste" is passed as "Cut && Paste".
            QAction *const action = menu->addAction(script.completeBaseName().replace('&', QLatin1String("&&")));
            connect(action, &QAction::triggered, this, [this, path = script.absoluteFilePath()] { run(path); });
        }
    }
}

void VyScriptingPart::chooseScript()
{
    VyAsk::Question question{VyAsk::OpenFile};
    question.caption = i18n("Run Script File");
    question.parent = m_module->view();
    question.mimeTypes = QStringList{QStringLiteral("application/ecmascript"), QStringLiteral("application/javascript")};
    const VyAsk::Answer answer = VyAsk::ask(question);
    if (answer.button == VyAsk::Ok && !answer.text.isEmpty())
        run(answer.text);
}

bool VyScriptingPart::run(const QString &path)
{
    const QPointer<VyScriptingModule> module = m_module; // a script may close its own window
    Kross::Action script(nullptr, QFileInfo(path).fileName());
    script.addObject(module, module->name());
    if (!script.setFile(path))
        script.setInterpreter(QStringLiteral("qtscript")); // it knows its files by the suffix .es alone
    script.trigger();
    // The pointer is null by now if the script had the module destroyed. Errors are looked at only
    // afterwards, so failed scripts are announced as finished too.
    if (module)
        module->scriptFinished();
    if (!script.hadError())
        return true;

    const QString name = QFileInfo(path).fileName();
    // The line is named only if it is known, that is, above zero.
    VyAsk::tell(VyAsk::Error, script.errorLineNo() > 0 ? i18n("The script %1 failed in line %2: %3", name, int(script.errorLineNo()), script.errorMessage()) : i18n("The script %1 failed: %2", name, script.errorMessage()), module ? module->view() : nullptr);
    return false;
}
