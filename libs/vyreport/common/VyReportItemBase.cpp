// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportItemBase.h"

#include "OROPage.h"
#include "OROPrimitive.h"
#include "OROSection.h"
#include "Set.h"

#include <KLocalizedString>

// Holds what report items share: a property set, a name, a position and a size, and two helpers
// that bring a drawn primitive to the output. `addToPage` gives the primitive away, while
// `addToSection` stores a clone at the item's own position. An item that serves both from one
// primitive must therefore call `addToSection` first.
VyReportItemBase::VyReportItemBase(const QString &setName)
    : m_set(new VyProperty::Set(nullptr, setName))
    , m_name(addProperty("Name", QString(), i18n("Name"), i18n("Object Name")))
    , m_position(VyUnit(VyUnit::Centimeter))
    , m_size(VyUnit(VyUnit::Centimeter))
{
    m_name->setAutoSync(0); // a half-typed name may be another item's
}

VyReportItemBase::~VyReportItemBase() = default;

void VyReportItemBase::take(VyProperty::Property *property)
{
    m_set->addProperty(property);
}

int VyReportItemBase::render(OROPage *, OROSection *, const QPointF &, const QVariant &, ZpScriptHandler *)
{
    return 0;
}

int VyReportItemBase::render(OROPage *, OROSection *, const QPointF &, VyReportData *, ZpScriptHandler *)
{
    return 0;
}

QString VyReportItemBase::itemDataSource() const
{
    return {};
}

bool VyReportItemBase::supportsSubQuery() const
{
    return false;
}

void VyReportItemBase::setUnit(const VyUnit &unit)
{
    m_position.setUnit(unit);
    m_size.setUnit(unit);
}

QString VyReportItemBase::entityName() const
{
    return m_name->value().toString();
}

void VyReportItemBase::setEntityName(const QString &name)
{
    m_name->setValue(name);
}

void VyReportItemBase::addToPage(OROPage *page, std::unique_ptr<OROPrimitive> primitive)
{
    // Without a page nothing is released, and the primitive is deleted on return.
    if (page)
        page->addPrimitive(primitive.release());
}

void VyReportItemBase::addToSection(OROSection *section, const OROPrimitive &primitive) const
{
    if (!section)
        return;
    OROPrimitive *const copy = primitive.clone();
    // A section places its primitives in points from the item's position, so whatever position the
    // original had on the page is replaced in the copy.
    copy->setPosition(m_position.toPoint());
    section->addPrimitive(copy);
}
