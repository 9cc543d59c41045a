// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportSectionDetailGroup.h"

#include "ReportSection.h"
#include "ReportSectionDetail.h"
#include "VyReportDesigner.h"

#include <KLocalizedString>

#include <QDomElement>

// Keeps the column, page break and sort order of a group together with its two sections. Header
// and footer exist from the start but hidden; whether the group has them is told by the hidden
// state of the widgets alone, which is also what decides if they are written. They begin as
// children of the designer and move into the detail's layout once the group is inserted there.
// Changes are reported to the designer as modifications.
ReportSectionDetailGroup::ReportSectionDetailGroup(const QString &column, ReportSectionDetail *detail)
    : QObject(detail)
    , m_detail(detail)
    , m_header(new ReportSection(detail->reportDesigner()))
    , m_footer(new ReportSection(detail->reportDesigner()))
{
    m_header->hide();
    m_footer->hide();
    setColumn(column);
}

ReportSectionDetailGroup::~ReportSectionDetailGroup()
{
    // The pointer is null if the parent widget has already deleted the section, and deleting null
    // does nothing.
    delete m_header;
    delete m_footer;
}

void ReportSectionDetailGroup::setColumn(const QString &column)
{
    // The titles below are set even without a change: a new group with an empty column equals the
    // initial value but still needs them.
    if (m_column != column) {
        m_column = column;
        m_detail->reportDesigner()->setModified(true);
    }
    m_header->setTitle(i18n("%1 Group Header", column));
    m_footer->setTitle(i18n("%1 Group Footer", column));
}

void ReportSectionDetailGroup::setPageBreak(PageBreak pageBreak)
{
    m_pageBreak = pageBreak;
    m_detail->reportDesigner()->setModified(true);
}

void ReportSectionDetailGroup::setSort(Qt::SortOrder sort)
{
    m_sort = sort;
    m_detail->reportDesigner()->setModified(true);
}

bool ReportSectionDetailGroup::groupHeaderVisible() const
{
    return !m_header->isHidden();
}

void ReportSectionDetailGroup::setGroupHeaderVisible(bool visible)
{
    setVisible(m_header, visible);
}

bool ReportSectionDetailGroup::groupFooterVisible() const
{
    return !m_footer->isHidden();
}

void ReportSectionDetailGroup::setGroupFooterVisible(bool visible)
{
    setVisible(m_footer, visible);
}

void ReportSectionDetailGroup::setVisible(ReportSection *section, bool visible)
{
    // Visible and hidden are opposites, so unequal values mean that the section is already as
    // wanted: showing one that is not hidden returns here and does not count as a modification.
    if (visible != section->isHidden())
        return;
    section->setVisible(visible);
    m_detail->reportDesigner()->setModified(true);
}

void ReportSectionDetailGroup::initFromXML(const QDomElement &element)
{
    const ZpDetailSectionData::GroupHead head = ZpDetailSectionData::GroupHead::read(element);
    // Without a column in the element, the one given to the constructor remains.
    if (!head.column.isNull())
        setColumn(head.column);
    setPageBreak(head.pageBreak);
    setSort(head.sort);

    for (QDomElement child = element.firstChildElement("report:section"); !child.isNull();
         child = child.nextSiblingElement("report:section")) {
        const QString type = child.attribute("report:section-type");
        // Sections of another type are skipped.
        ReportSection *const section = type == "group-header" ? m_header : (type == "group-footer" ? m_footer : nullptr);
        if (section) {
            // That the element exists is what makes the section visible; without one it stays
            // hidden.
            setVisible(section, true);
            section->initFromXML(child);
        }
    }
}

void ReportSectionDetailGroup::buildXML(QDomDocument &document, QDomElement &parent) const
{
    QDomElement group = document.createElement("report:group");
    ZpDetailSectionData::GroupHead{m_column, m_pageBreak, m_sort}.write(group);

    const auto write = [&](const ReportSection *section, const char *type) {
        QDomElement element = document.createElement("report:section");
        element.setAttribute("report:section-type", type);
        section->buildXML(document, element);
        group.appendChild(element);
    };
    // A hidden section is left out together with its items, so reading the definition brings it
    // back hidden and empty.
    if (groupHeaderVisible())
        write(m_header, "group-header");
    if (groupFooterVisible())
        write(m_footer, "group-footer");
    parent.appendChild(group);
}
