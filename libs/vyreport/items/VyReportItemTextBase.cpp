// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportItemTextBase.h"

#include "OROPrimitives.h"
#include "Set.h"
#include "VyReportDesignerItemBase.h"

#include <KLocalizedString>

#include <QDomDocument>
#include <QFontDatabase>

// Gives text items a place, a common set of look properties and their storage in XML, and turns
// these into a text box to print. The look has no members of its own: the getters ask the property
// set by name, so they follow a changed property at once. The constructor adds only the place, so
// a subclass has to call addLookProperties() before anything reads or writes the look.
VyReportItemTextBase::VyReportItemTextBase(const QString &setName)
    : VyReportItemBase(setName)
{
    addPlace();
}

void VyReportItemTextBase::addLookProperties()
{
    // textFlags() compares the values of the first list, so these must stay untranslated. The
    // second list holds their captions in the same order.
    addStored({}, "horizontal-align", QStringList{"left", "center", "right"}, QStringList{i18n("Left"), i18n("Center"), i18n("Right")},
              "left", i18n("Horizontal Alignment"));
    addStored({}, "vertical-align", QStringList{"top", "center", "bottom"}, QStringList{i18n("Top"), i18n("Center"), i18n("Bottom")},
              "center", i18n("Vertical Alignment"));
    addProperty("Font", QFontDatabase::systemFont(QFontDatabase::GeneralFont), i18n("Font"), i18n("Font"));
    addProperty("background-color", QColor(Qt::white), i18n("Background Color"));
    addProperty("foreground-color", QColor(Qt::black), i18n("Foreground Color"));
    VyProperty::Property *const opacity = addProperty("background-opacity", 100, i18n("Opacity"));
    opacity->setOption("max", 100);
    opacity->setOption("min", 0);
    opacity->setOption("unit", "%");
    addLine(Qt::NoPen);
}

void VyReportItemTextBase::read(const QDomElement &element)
{
    VyReportItemBase::read(element);
    VyProperty::Set &set = *propertySet();
    ZpTextStyleData text;
    // If the style can't be parsed, the properties keep their values; in a new item these are the
    // defaults.
    if (!parseReportTextStyleData(element.firstChildElement("report:text-style"), text))
        return;
    set.property("background-color").setValue(text.backgroundColor);
    set.property("foreground-color").setValue(text.foregroundColor);
    set.property("background-opacity").setValue(text.backgroundOpacity);
    set.property("Font").setValue(text.font);
}

void VyReportItemTextBase::write(QDomElement &element) const
{
    VyReportItemBase::write(element);
    // A handle to the same document, not a copy, so nodes made with it can be put into the
    // element.
    QDomDocument document = element.ownerDocument();
    VyReportDesignerItemBase::buildXMLTextStyle(document, element, textStyle());
}

QVariant VyReportItemTextBase::value(const char *name) const
{
    return propertySet()->property(name).value();
}

QFont VyReportItemTextBase::font() const
{
    return value("Font").value<QFont>();
}

ZpTextStyleData VyReportItemTextBase::textStyle() const
{
    return {font(), value("background-color").value<QColor>(), value("foreground-color").value<QColor>(), value("background-opacity").toInt()};
}

int VyReportItemTextBase::textFlags() const
{
    const QString horizontal = value("horizontal-align").toString();
    const QString vertical = value("vertical-align").toString();
    // Values other than those tested fall to left and top, so there is one flag for each
    // direction: "right" with "center" gives AlignRight | AlignVCenter.
    return (horizontal == "center" ? Qt::AlignHCenter : (horizontal == "right" ? Qt::AlignRight : Qt::AlignLeft))
        | (vertical == "center" ? Qt::AlignVCenter : (vertical == "bottom" ? Qt::AlignBottom : Qt::AlignTop));
}

// The offset is where the section stands on the page. The caller owns the box and may still change
// it, as VyReportItemText does with size and flags for each line.
std::unique_ptr<OROTextBox> VyReportItemTextBase::createBox(const QPointF &offset, const QString &text) const
{
    auto box = std::make_unique<OROTextBox>();
    box->setPosition(position().toScene() + offset);
    box->setSize(size().toScene());
    box->setText(text);
    box->setFlags(textFlags());
    box->setTextStyle(textStyle());
    box->setLineStyle(lineStyle());
    return box;
}
