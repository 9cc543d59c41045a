// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportItemCheck.h"

#include "OROPrimitives.h"
#include "ReportLog.h"
#include "ZpScriptHandler.h"

#include <KLocalizedString>

#include <QDomElement>

VyReportItemCheck::VyReportItemCheck()
    : VyReportItemBase("Check")
{
    addGeometry(position());
    addGeometry(size());
    m_source = addProperty("item-data-source", QStringList(), QStringList(), QString(), i18n("Data Source"));
    m_source->setOption("extraValueAllowed", "true");
    m_checkStyle = addProperty("check-style", QStringList{"Cross", "Tick", "Dot"},
                               QStringList{i18n("Cross"), i18n("Tick"), i18n("Dot")}, "Cross", i18n("Style"));
    m_foregroundColor = addProperty("foreground-color", QColor(Qt::black), i18n("Foreground Color"));
    m_lineWeight = addProperty("line-weight", 1, i18n("Line Weight"));
    m_lineColor = addProperty("line-color", QColor(Qt::black), i18n("Line Color"));
    m_lineStyle = addProperty("line-style", int(Qt::SolidLine), i18n("Line Style"), i18n("Line Style"), VyProperty::LineStyle);
}

VyReportItemCheck::VyReportItemCheck(const QDomNode &node)
    : VyReportItemCheck()
{
    const QDomElement element = node.toElement();
    setEntityName(element.attribute("report:name"));
    setZIndex(element.attribute("report:z-index").toDouble());
    m_source->setValue(element.attribute("report:item-data-source"));
    m_checkStyle->setValue(element.attribute("report:check-style"));
    const QColor color(element.attribute("fo:foreground-color"));
    m_foregroundColor->setValue(color.isValid() ? color : QColor(Qt::black));
    parseReportRect(element, &position(), &size());

    for (QDomNode child = element.firstChild(); !child.isNull(); child = child.nextSibling()) {
        ZpLineStyleData line;
        if (child.nodeName() != "report:line-style") {
            qCDebug(reportLog) << "while parsing check element encountered unknow element: " << child.nodeName();
        } else if (parseReportLineStyleData(child.toElement(), line)) {
            m_lineWeight->setValue(line.weight);
            m_lineColor->setValue(line.lineColor);
            m_lineStyle->setValue(int(line.style));
        }
    }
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

ZpLineStyleData VyReportItemCheck::lineStyle() const
{
    return {m_lineWeight->value().toInt(), m_lineColor->value().value<QColor>(), Qt::PenStyle(m_lineStyle->value().toInt())};
}

int VyReportItemCheck::render(OROPage *page, OROSection *section, const QPointF &offset, const QVariant &value, ZpScriptHandler *script)
{
    if (!page && !section)
        return 0;
    auto check = std::make_unique<OROCheck>();
    check->setPosition(position().toScene() + offset);
    check->setSize(size().toScene());
    check->setCheckType(checkStyle());
    check->setForegroundColor(foregroundColor());
    check->setLineStyle(lineStyle());
    check->setValue(isChecked(value, script));
    addToSection(section, *check);
    addToPage(page, std::move(check));
    return 0;
}

bool VyReportItemCheck::isChecked(const QVariant &value, ZpScriptHandler *script) const
{
    const QString source = itemDataSource();
    if (source.isEmpty())
        return m_value;
    const bool isExpression = source.startsWith('=') && script;
    const QString text = (isExpression ? script->evaluate(source.mid(1)) : value).toString().toLower();
    return text == "t" || text == "true" || text == "1";
}
