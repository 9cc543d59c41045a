// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vykross_export.h"

#include <KXMLGUIClient>
#include <QObject>

class KActionMenu;
class VyScriptingModule;

/**
 * The menu of scripts in a window: the installed ones, and any file.
 *
 * Installed scripts lie in the data folder "scripts" of the program, which is
 * called like the module. Each run has an interpreter of its own: nothing of a
 * script stays behind but what it did to the document.
 */
class VYKROSS_EXPORT VyScriptingPart : public QObject, public KXMLGUIClient
{
    Q_OBJECT
public:
    explicit VyScriptingPart(VyScriptingModule *module); ///< Has the module's parent.

    bool run(const QString &path); ///< False after an error, of which the user was told.

private:
    void listScripts();
    void chooseScript();

    VyScriptingModule *m_module;
    KActionMenu *m_menu;
};
