// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportItemTextBase.h"

#include "OROPrimitives.h"
#include "ReportLog.h"
#include "Set.h"

#include <KLocalizedString>

#include <QDomElement>
#include <QFontDatabase>

VyReportItemTextBase::VyReportItemTextBase(const QString &setName)
    : VyReportItemBase(setName)
{
    addGeometry(position());
    addGeometry(size());
}

void VyReportItemTextBase::addLookProperties()
{
    addProperty("horizontal-align", QStringList{"left", "center", "right"}, QStringList{i18n("Left"), i18n("Center"), i18n("Right")},
                "left", i18n("Horizontal Alignment"));
    addProperty("vertical-align", QStringList{"top", "center", "bottom"}, QStringList{i18n("Top"), i18n("Center"), i18n("Bottom")},
                "center", i18n("Vertical Alignment"));
    addProperty("Font", QFontDatabase::systemFont(QFontDatabase::GeneralFont), i18n("Font"), i18n("Font"));
    addProperty("background-color", QColor(Qt::white), i18n("Background Color"));
    addProperty("foreground-color", QColor(Qt::black), i18n("Foreground Color"));
    VyProperty::Property *const opacity = addProperty("background-opacity", 100, i18n("Opacity"));
    opacity->setOption("max", 100);
    opacity->setOption("min", 0);
    opacity->setOption("unit", "%");
    addProperty("line-weight", 1, i18n("Line Weight"));
    addProperty("line-color", QColor(Qt::black), i18n("Line Color"));
    addProperty("line-style", int(Qt::NoPen), i18n("Line Style"), i18n("Line Style"), VyProperty::LineStyle);
}

void VyReportItemTextBase::readElement(const QDomElement &element)
{
    VyProperty::Set &set = *propertySet();
    setEntityName(element.attribute("report:name"));
    setZIndex(element.attribute("report:z-index").toDouble());
    set.property("horizontal-align").setValue(element.attribute("report:horizontal-align"));
    set.property("vertical-align").setValue(element.attribute("report:vertical-align"));
    parseReportRect(element, &position(), &size());

    for (QDomNode child = element.firstChild(); !child.isNull(); child = child.nextSibling()) {
        ZpTextStyleData text;
        ZpLineStyleData line;
        if (child.nodeName() == "report:text-style") {
            if (!parseReportTextStyleData(child.toElement(), text))
                continue;
            set.property("background-color").setValue(text.backgroundColor);
            set.property("foreground-color").setValue(text.foregroundColor);
            set.property("background-opacity").setValue(text.backgroundOpacity);
            set.property("Font").setValue(text.font);
        } else if (child.nodeName() == "report:line-style") {
            parseReportLineStyleData(child.toElement(), line);
            set.property("line-weight").setValue(line.weight);
            set.property("line-color").setValue(line.lineColor);
            set.property("line-style").setValue(int(line.style));
        } else {
            qCDebug(reportLog) << "while parsing" << typeName() << "encountered unknow element: " << child.nodeName();
        }
    }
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
    return {font(), {}, value("background-color").value<QColor>(), value("foreground-color").value<QColor>(), value("background-opacity").toInt()};
}

ZpLineStyleData VyReportItemTextBase::lineStyle() const
{
    return {value("line-weight").toInt(), value("line-color").value<QColor>(), Qt::PenStyle(value("line-style").toInt())};
}

int VyReportItemTextBase::textFlags() const
{
    const QString horizontal = value("horizontal-align").toString();
    const QString vertical = value("vertical-align").toString();
    return (horizontal == "center" ? Qt::AlignHCenter : (horizontal == "right" ? Qt::AlignRight : Qt::AlignLeft))
        | (vertical == "center" ? Qt::AlignVCenter : (vertical == "bottom" ? Qt::AlignBottom : Qt::AlignTop));
}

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
