// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Factory.h"

/// By which windows find the spreadsheet.
class PartPlugin : public Orvanta::Abacon::Factory
{
    Q_OBJECT
    Q_PLUGIN_METADATA(IID KPluginFactory_iid FILE "abaconpart.json")
    Q_INTERFACES(KPluginFactory)
};

#include "PartPlugin.moc"
