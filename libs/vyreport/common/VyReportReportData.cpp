// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportReportData.h"

#include "PageStyle.h"
#include "ReportLog.h"
#include "VyReportItemBase.h"
#include "ZpDetailSectionData.h"

#include <QDomElement>

// Reads a report definition from XML and answers questions about it. Sections of pages and of the
// report lie in an array indexed by type, while groups and the detail section belong to
// `m_detail`. `sections()` joins the two, and the searches by name and `objects()` go through it,
// so its order decides which of several equal names is found.
VyReportReportData::VyReportReportData(QObject *parent)
    : QObject(parent)
    , m_valid(true)
{
}

VyReportReportData::VyReportReportData(const QDomElement &content, QObject *parent)
    : QObject(parent)
{
    // With another root the object stays invalid and empty, as `m_valid` starts as false.
    if (content.tagName() != "report:content") {
        qCDebug(reportLog) << "QDomElement passed to parseReport() was not <report:content> tag" << content.text();
        return;
    }
    // One child node of whatever kind is enough. Unknown or broken parts further down are skipped
    // and do not make the report invalid.
    m_valid = content.hasChildNodes();
    for (QDomElement child = content.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.tagName() == "report:title") {
            m_title = child.text();
        } else if (child.tagName() == "report:script") {
            m_script = child.text();
            m_interpreter = child.attribute("report:script-interpreter");
        } else if (child.tagName() == "report:page-style") {
            PageStyle::read(child).apply(m_pageOptions);
        } else if (child.tagName() == "report:body") {
            readBody(child);
        }
    }
}

void VyReportReportData::readBody(const QDomElement &element)
{
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        const QString tag = child.tagName().toLower();
        if (tag == "report:section") {
            const auto section = new ZpSectionData(child, this);
            // An invalid section is deleted at once and leaves the place of its type as it was.
            if (!section->isValid()) {
                qCDebug(reportLog) << "Invalid section";
                delete section;
            } else if (section->type() < int(m_sections.size())) {
                // The type is the index, so of two sections with the same type the later one
                // counts. The check before keeps types past `PageFooterAny` from writing behind
                // the end of the array.
                m_sections[section->type()] = section;
            }
        } else if (tag == "report:detail") {
            const auto detail = new ZpDetailSectionData(child, this);
            if (!detail->isValid()) {
                qCDebug(reportLog) << "Invalid detail section";
                delete detail;
            } else {
                m_detail = detail;
            }
        }
    }
}

ZpSectionData *VyReportReportData::section(ZpSectionData::Section type) const
{
    // A type past `PageFooterAny` has no place in the array and gives null.
    return type < int(m_sections.size()) ? m_sections[type] : nullptr;
}

QList<ZpSectionData *> VyReportReportData::sections() const
{
    // Takes the places of absent sections along as null pointers; they go at the end, together
    // with those of groups that lack a header or footer and of a missing detail section.
    QList<ZpSectionData *> all(m_sections.begin(), m_sections.end());
    if (m_detail) {
        for (const ZpDetailSectionData::Group &group : m_detail->groups())
            all << group.groupHeader << group.groupFooter;
        // The detail section comes last, after the header and footer of each group.
        all << m_detail->detailSection();
    }
    all.removeAll(nullptr);
    return all;
}

ZpSectionData *VyReportReportData::section(const QString &name) const
{
    for (ZpSectionData *section : sections()) {
        if (section->name() == name)
            return section;
    }
    return nullptr;
}

QList<VyReportItemBase *> VyReportReportData::objects() const
{
    QList<VyReportItemBase *> all;
    // Keeps the order of the sections and, within each, that of its items.
    for (const ZpSectionData *section : sections())
        all << section->objects();
    return all;
}

VyReportItemBase *VyReportReportData::object(const QString &name) const
{
    // The first match wins, so an item in a page header hides one of the same name in the detail
    // section.
    for (VyReportItemBase *item : objects()) {
        if (item->entityName() == name)
            return item;
    }
    return nullptr;
}
