// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportItemCheck.h"

#include "OROPrimitives.h"
#include "ZpScriptHandler.h"

#include <KLocalizedString>

#include <QDomElement>

// Prints a check box whose state comes from a field's value, an expression or, without a data
// source, a value kept in the item. The constructors set up the properties first and only then
// read an element into them. When rendering, `isChecked` finds the state and `fillLook` the
// appearance; the section gets its copy before the page takes the box over.
VyReportItemCheck::VyReportItemCheck()
    : VyReportItemBase("Check")
{
    addPlace();
    m_source = addStored({}, "item-data-source", QStringList(), QStringList(), QString(), i18n("Data Source"));
    m_source->setOption("extraValueAllowed", "true");
    m_checkStyle = addStored({}, "check-style", QStringList{"Cross", "Tick", "Dot"},
                             QStringList{i18n("Cross"), i18n("Tick"), i18n("Dot")}, "Cross", i18n("Style"));
    // Not stored by the base class, whose attributes begin with "report:". This one is
    // "fo:foreground-color", so `read` and `write` below handle it themselves.
    m_foregroundColor = addProperty("foreground-color", QColor(Qt::black), i18n("Foreground Color"));
    addLine(Qt::SolidLine);
}

VyReportItemCheck::VyReportItemCheck(const QDomNode &element)
    : VyReportItemCheck()
{
    read(element.toElement());
}

void VyReportItemCheck::read(const QDomElement &element)
{
    VyReportItemBase::read(element);
    // A missing or unreadable colour gives an invalid `QColor`, which is replaced by black.
    const QColor color(element.attribute("fo:foreground-color"));
    m_foregroundColor->setValue(color.isValid() ? color : QColor(Qt::black));
}

void VyReportItemCheck::write(QDomElement &element) const
{
    VyReportItemBase::write(element);
    element.setAttribute("fo:foreground-color", foregroundColor().name());
}

QString VyReportItemCheck::itemDataSource() const
{
    return m_source->value().toString();
}

QString VyReportItemCheck::checkStyle() const
{
    return m_checkStyle->value().toString();
}

QColor VyReportItemCheck::foregroundColor() const
{
    return m_foregroundColor->value().value<QColor>();
}

void VyReportItemCheck::fillLook(OROCheck &check) const
{
    check.setCheckType(checkStyle());
    check.setForegroundColor(foregroundColor());
    check.setLineStyle(lineStyle());
}

int VyReportItemCheck::render(OROPage *page, OROSection *section, const QPointF &offset, const QVariant &value, ZpScriptHandler *script)
{
    // The state of the box can't change the height, so nothing is evaluated when only the height
    // is wanted.
    if (!page && !section)
        return 0;
    auto check = std::make_unique<OROCheck>();
    check->setPosition(position().toScene() + offset);
    check->setSize(size().toScene());
    fillLook(*check);
    check->setValue(isChecked(value, script));
    addToSection(section, *check);
    addToPage(page, std::move(check));
    return 0;
}

// The text decides, whatever the type: true and 1 arrive as "true" and "1" and check the box,
// while 2 arrives as "2" and doesn't. An expression loses its "=" before it is evaluated; without
// a script handler the given value is used instead.
bool VyReportItemCheck::isChecked(const QVariant &value, ZpScriptHandler *script) const
{
    const QString source = itemDataSource();
    if (source.isEmpty())
        return m_value;
    const bool isExpression = source.startsWith('=') && script;
    const QString text = (isExpression ? script->evaluate(source.mid(1)) : value).toString().toLower();
    return text == "t" || text == "true" || text == "1";
}
