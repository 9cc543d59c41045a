// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Factory.h"

/// Makes the planner's factory a plug-in that the suite's windows find.
class TarvoPlugin : public Mondrel::Factory
{
    Q_OBJECT
    Q_PLUGIN_METADATA(IID KPluginFactory_iid FILE "tarvopart.json")
    Q_INTERFACES(KPluginFactory)
};

#include "TarvoPlugin.moc"
