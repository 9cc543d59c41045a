// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocBase.h"

#include <KPluginFactory>

using Orvanta::Abacon::DocBase;

/// A workbook for programs that know only `VyDocument`.
class PluggedWorkbook : public DocBase
{
    Q_OBJECT
public:
    PluggedWorkbook(QObject *parent, const QVariantList &) { setParent(parent); }
};

K_PLUGIN_FACTORY_WITH_JSON(WorkbookFactory, "workbook.json", registerPlugin<PluggedWorkbook>();)

#include "DocumentPlugin.moc"
