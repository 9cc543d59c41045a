// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MondrelScriptingPart.h"
#include "ScriptModule.h"

#include <KPluginFactory>

/// For the planner's window.
class MondrelScriptingFactory : public KPluginFactory
{
    Q_OBJECT
    Q_PLUGIN_METADATA(IID KPluginFactory_iid FILE "krossmoduletarvo.json")
    Q_INTERFACES(KPluginFactory)

protected:
    QObject *create(const char *, QWidget *, QObject *parent, const QVariantList &, const QString &) override
    {
        return new MondrelScriptingPart(parent);
    }
};

/// For scripts that run elsewhere and ask Kross for the module "tarvo".
extern "C" Q_DECL_EXPORT QObject *krossmodule()
{
    return new Scripting::Module;
}

#include "krossmoduletarvo.moc"
