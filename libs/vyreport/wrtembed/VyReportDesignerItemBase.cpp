// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportDesignerItemBase.h"

#include <KLocalizedString>

#include <QGraphicsItem>

// Gives designer items their link to the designer, and lets callers that hold plain graphics items
// have them written as XML.
VyReportDesignerItemBase::VyReportDesignerItemBase(VyReportDesigner *designer)
    : m_designer(designer)
{
}

VyReportDesignerItemBase::~VyReportDesignerItemBase() = default;

void VyReportDesignerItemBase::buildXML(QGraphicsItem *item, QDomDocument &document, QDomElement &parent)
{
    // A cast across the hierarchy; graphics items that are no designer items are left out
    // silently.
    if (const auto designerItem = dynamic_cast<VyReportDesignerItemBase *>(item))
        designerItem->buildXML(document, parent);
}

QString VyReportDesignerItemBase::dataSourceAndObjectTypeName(const QString &dataSource, const QString &objectTypeName)
{
    return i18nc("<data-source>: <object>", "%1: %2", dataSource, objectTypeName);
}
