// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportDesignerItemBase.h"

#include "Set.h"
#include "VyReportDesigner.h"
#include "VyReportItemBase.h"

#include <KLocalizedString>

#include <QGraphicsItem>

// Lets the designer write graphics items as XML without knowing their class, and watches the
// properties of each item. A derived class calls watchName() when its item has its name; from then
// on each change of a property marks the report as modified, and a name already in use is taken
// back.
VyReportDesignerItemBase::VyReportDesignerItemBase(VyReportDesigner *designer)
    : m_designer(designer)
{
}

VyReportDesignerItemBase::~VyReportDesignerItemBase() = default;

void VyReportDesignerItemBase::buildXML(QGraphicsItem *item, QDomDocument &document, QDomElement &parent)
{
    if (const auto designerItem = dynamic_cast<VyReportDesignerItemBase *>(item))
        designerItem->buildXML(document, parent);
}

void VyReportDesignerItemBase::watchName(VyReportItemBase *item)
{
    // `accepted` lives on between calls, hence `mutable`: if "a" is renamed to "b", which is
    // taken, it still holds "a" to return to.
    const auto changed = [this, item, accepted = item->entityName()](VyProperty::Set &, VyProperty::Property &property) mutable {
        if (property.name() == "Name") {
            if (m_designer->isEntityNameUnique(item->entityName(), item))
                accepted = item->entityName();
            else
                item->setEntityName(accepted);
        }
        m_designer->setModified(true);
    };
    QObject::connect(item->propertySet(), &VyProperty::Set::propertyChanged, item, changed);
}

QString VyReportDesignerItemBase::dataSourceAndObjectTypeName(const QString &dataSource, const QString &objectTypeName)
{
    return i18nc("<data-source>: <object>", "%1: %2", dataSource, objectTypeName);
}
