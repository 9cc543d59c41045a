// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VessaFactory.h"

/// The factory as windows find it.
class VessaPlugin : public VessaFactory
{
    Q_OBJECT
    Q_PLUGIN_METADATA(IID KPluginFactory_iid FILE "vessapart.json")
    Q_INTERFACES(KPluginFactory)
};

#include "VessaPlugin.moc"
