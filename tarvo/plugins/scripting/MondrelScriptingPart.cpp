// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MondrelScriptingPart.h"

#include "Factory.h"
#include "ScriptModule.h"

#include <KAboutData>

// Ties a new scripting module, created with the view as its parent, to the menus described in the
// XML resource set here.
MondrelScriptingPart::MondrelScriptingPart(QObject *view)
    : VyScriptingPart(new Scripting::Module(view))
{
    const KAboutData &about = Mondrel::Factory::aboutData();
    setComponentName(about.componentName(), about.displayName());
    setXMLFile(QStringLiteral(":/kxmlgui5/tarvo/scripting.rc"));
}
