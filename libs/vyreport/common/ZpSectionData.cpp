// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ZpSectionData.h"

#include "PageStyle.h"
#include "ReportLog.h"
#include "Set.h"
#include "VyReportDesignerItemBase.h"
#include "VyReportItemLine.h"
#include "VyReportPluginInterface.h"
#include "VyReportPluginManager.h"
#include "VyUnit.h"

#include <KLocalizedString>

#include <QDomElement>

#include <algorithm>

// Turns a section element of a report definition into an object with a height, a background colour
// and items ordered by z-index. The constructor checks the tag and the type, reads the look, then
// the items, and sets the type last, so a section counts as valid only when all this is done.
// Lines are made directly, other items by the plugin for their tag. The section owns its items and
// hands out plain pointers.
Q_LOGGING_CATEGORY(reportLog, "orvanta.report", QtWarningMsg)

namespace
{
/// In the order of the types, from 1.
// clang-format off
constexpr const char *typeNames[] = {
    "header-page-first", "header-page-odd",  "header-page-even", "header-page-last", "header-page-any",
    "header-report",     "footer-report",    "footer-page-first", "footer-page-odd", "footer-page-even",
    "footer-page-last",  "footer-page-any",  "group-header",     "group-footer",     "detail",
};
// clang-format on

constexpr char defaultHeight[] = "2.0cm";

/// Null for an unknown element.
std::unique_ptr<VyReportItemBase> readItem(const QDomElement &element)
{
    if (element.tagName() == "report:line")
        return std::make_unique<VyReportItemLine>(element);
    VyReportPluginInterface *const plugin = VyReportPluginManager::instance()->plugin(element.tagName());
    if (!plugin) {
        qCDebug(reportLog) << "While parsing section encountered an unknown element: " << element.tagName();
        return nullptr;
    }
    // The plugin gives a plain QObject. If that is no report item, the unique_ptr deletes it on
    // return; otherwise release() leaves the returned pointer as the sole owner.
    std::unique_ptr<QObject> object(plugin->createRendererInstance(element));
    const auto item = qobject_cast<VyReportItemBase *>(object.get());
    if (item)
        object.release();
    return std::unique_ptr<VyReportItemBase>(item);
}
}

// The table has no entry for None, so index i stands for value i + 1: "header-page-first" at 0
// gives 1, "detail" at 14 gives 15. An unknown or empty name gives None.
ZpSectionData::Section ZpSectionData::sectionTypeFromString(const QString &name)
{
    const auto found = std::find(std::begin(typeNames), std::end(typeNames), name);
    return found == std::end(typeNames) ? None : Section(found - std::begin(typeNames) + 1);
}

QString ZpSectionData::sectionTypeToString(Section type)
{
    // Without the lower bound, None would read the table at index -1.
    return type >= PageHeaderFirst && type <= Detail ? QString(typeNames[type - 1]) : QString();
}

ZpSectionData::ZpSectionData(QObject *parent)
    : QObject(parent)
    , m_set(new VyProperty::Set(nullptr, "Section"))
    , m_height(new VyProperty::Property("height", VyUnit::parseValue(defaultHeight), i18n("Height")))
    , m_backgroundColor(new VyProperty::Property("background-color", QColor(Qt::white), i18n("Background Color")))
{
    m_height->setOption("unit", "cm");
    m_set->addProperty(m_height);
    m_set->addProperty(m_backgroundColor);
}

ZpSectionData::ZpSectionData(const QDomElement &element, QObject *report)
    : ZpSectionData(report)
{
    // Set before the check, so that name() has the tag even for a refused element, which keeps the
    // default look and no items.
    setObjectName(element.tagName());
    const Section type = sectionTypeFromString(element.attribute("report:section-type"));
    if (element.tagName() != "report:section" || type == None)
        return;
    readLook(element);
    readItems(element);
    m_type = type;
}

// Stands here because the unique_ptr members need the complete types to delete what they hold.
ZpSectionData::~ZpSectionData() = default;

void ZpSectionData::readLook(const QDomElement &element)
{
    setHeight(VyUnit::parseValue(element.attribute("svg:height", defaultHeight)));
    // An absent or unreadable colour is an invalid QColor, and white takes its place.
    const QColor background(element.attribute("fo:background-color"));
    setBackgroundColor(background.isValid() ? background : QColor(Qt::white));
}

void ZpSectionData::writeLook(QDomElement &element) const
{
    VyReportDesignerItemBase::setPointAttribute(element, "svg:height", height());
    element.setAttribute("fo:background-color", backgroundColor().name());
}

void ZpSectionData::readItems(const QDomElement &element)
{
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (auto item = readItem(child))
            m_items.push_back(std::move(item));
    }
    // Stable, so that items with the same z-index keep their order from the definition.
    std::stable_sort(m_items.begin(), m_items.end(), [](const auto &a, const auto &b) { return a->zIndex() < b->zIndex(); });
}

QString ZpSectionData::name() const
{
    return objectName() + '-' + sectionTypeToString(m_type);
}

qreal ZpSectionData::height() const
{
    // The property can also be changed through propertySet(), so the limits are applied on
    // reading: -5 gives 0, while the property itself still holds -5.
    return qBound(0.0, m_height->value().toDouble(), largestPaper);
}

void ZpSectionData::setHeight(qreal points)
{
    m_height->setValue(points);
}

QColor ZpSectionData::backgroundColor() const
{
    return m_backgroundColor->value().value<QColor>();
}

void ZpSectionData::setBackgroundColor(const QColor &color)
{
    m_backgroundColor->setValue(color);
}

QList<VyReportItemBase *> ZpSectionData::objects() const
{
    QList<VyReportItemBase *> items;
    for (const auto &item : m_items)
        items << item.get();
    return items;
}
