// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorkFactory.h"

/// Makes the factory a plug-in that the suite's programs find.
class TarvoWorkPlugin : public MondrelWork::Factory
{
    Q_OBJECT
    Q_PLUGIN_METADATA(IID KPluginFactory_iid FILE "tarvoworkpart.json")
    Q_INTERFACES(KPluginFactory)
};

#include "TarvoWorkPlugin.moc"
