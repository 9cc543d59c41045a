// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportItemBase.h"

#include "OROPage.h"
#include "OROPrimitive.h"
#include "OROSection.h"
#include "Set.h"
#include "VyReportDesignerItemBase.h"

#include <KLocalizedString>

#include <QDomDocument>

namespace
{
// Both `read` and `write` build the attribute name here, so the two sides agree: a property "Name"
// stands in the definition as "report:name".
QString attributeName(const VyProperty::Property &property)
{
    return "report:" + QString::fromUtf8(property.name()).toLower();
}
}

// `addStored` already uses `m_stored` and `m_set` while the initializer list runs. That works
// because both are declared before `m_name` in the class, and must stay so.
VyReportItemBase::VyReportItemBase(const QString &setName)
    : m_set(new VyProperty::Set(nullptr, setName))
    , m_name(addStored({}, "Name", QString(), i18n("Name"), i18n("Object Name")))
    , m_position(VyUnit(VyUnit::Centimeter))
    , m_size(VyUnit(VyUnit::Centimeter))
{
    m_name->setAutoSync(0); // a half-typed name may be another item's
}

VyReportItemBase::~VyReportItemBase() = default;

// Besides putting the two properties into the set, this raises the flag by which `read` and
// `write` handle the geometry. A constructor therefore has to call it before it reads an element.
void VyReportItemBase::addPlace()
{
    take(m_position.property());
    take(m_size.property());
    m_hasPlace = true;
}

// These use `addProperty` and not `addStored`, because a line is no attribute of the item: `read`
// and `write` handle it as a whole, through `lineStyle` and `setLineStyle`.
void VyReportItemBase::addLine(Qt::PenStyle style)
{
    addProperty("line-weight", 1, i18n("Line Weight"));
    addProperty("line-color", QColor(Qt::black), i18n("Line Color"));
    addProperty("line-style", int(style), i18n("Line Style"), i18n("Line Style"), VyProperty::LineStyle);
    m_hasLine = true;
}

ZpLineStyleData VyReportItemBase::lineStyle() const
{
    return {m_set->property("line-weight").value().toInt(), m_set->property("line-color").value().value<QColor>(),
            Qt::PenStyle(m_set->property("line-style").value().toInt())};
}

void VyReportItemBase::setLineStyle(const ZpLineStyleData &style)
{
    m_set->property("line-weight").setValue(style.weight);
    m_set->property("line-color").setValue(style.lineColor);
    m_set->property("line-style").setValue(int(style.style));
}

// Every stored property is set, also those whose attribute is absent: they get their `missing`
// text, not the value they had before. Derived constructors must have added their properties by
// then, since only what is in `m_stored` is visited.
void VyReportItemBase::read(const QDomElement &element)
{
    for (const StoredProperty &stored : qAsConst(m_stored))
        stored.property->setValue(element.attribute(attributeName(*stored.property), stored.missing));
    // Without the attribute the text is empty and converts to 0.
    setZIndex(element.attribute("report:z-index").toDouble());
    if (m_hasPlace)
        parseReportRect(element, &m_position, &m_size);
    // Parsed into a local first, so that a line that was read only in part never reaches the
    // properties; they then keep their values.
    ZpLineStyleData line;
    if (m_hasLine && parseReportLineStyleData(element.firstChildElement("report:line-style"), line))
        setLineStyle(line);
}

void VyReportItemBase::write(QDomElement &element) const
{
    QDomDocument document = element.ownerDocument();
    for (const StoredProperty &stored : m_stored)
        addPropertyAsAttribute(element, *stored.property);
    element.setAttribute("report:z-index", m_zIndex);
    if (m_hasPlace)
        VyReportDesignerItemBase::buildXMLRect(document, element, &m_position, &m_size);
    if (m_hasLine)
        VyReportDesignerItemBase::buildXMLLineStyle(document, element, lineStyle());
}

// Yes and no become 1 and 0, where `toString` would give "true" and "false". A value that was read
// from a definition is a text already and takes the last branch, so "1" stays "1". An invalid
// colour writes no attribute, and the next `read` falls back to the `missing` text.
void VyReportItemBase::addPropertyAsAttribute(QDomElement &element, const VyProperty::Property &property)
{
    const QVariant value = property.value();
    if (value.userType() == QMetaType::Bool || value.userType() == QMetaType::Int)
        element.setAttribute(attributeName(property), value.toInt());
    else if (value.userType() == QMetaType::Double)
        element.setAttribute(attributeName(property), value.toDouble());
    else if (value.userType() != QMetaType::QColor || value.value<QColor>().isValid()) // as a text, none would be black
        element.setAttribute(attributeName(property), value.toString());
}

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

// The primitive is released only to an existing page. Without one the pointer still owns it and
// destroys it on return.
void VyReportItemBase::addToPage(OROPage *page, std::unique_ptr<OROPrimitive> primitive)
{
    if (page)
        page->addPrimitive(primitive.release());
}

// The copy's position is replaced by the item's own place, since the primitive that comes in may
// already contain the section's offset on the page. Call this before `addToPage`, which takes the
// original away.
void VyReportItemBase::addToSection(OROSection *section, const OROPrimitive &primitive) const
{
    if (!section)
        return;
    OROPrimitive *const copy = primitive.clone();
    copy->setPosition(m_position.toPoint());
    section->addPrimitive(copy);
}
