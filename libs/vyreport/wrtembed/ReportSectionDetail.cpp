// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportSectionDetail.h"

#include "ReportLog.h"
#include "ReportSection.h"
#include "ReportSectionDetailGroup.h"
#include "VyReportDesigner.h"

#include <QDomElement>
#include <QVBoxLayout>

// Stacks the detail section and the headers and footers of its groups in one column. m_groups runs
// from the outermost group to the innermost; allSections() derives the order on screen from it,
// and arrange() brings the layout into that order. Inserting or removing a group marks the report
// as modified. In the definition the groups are siblings before the detail section, and their
// order there is their nesting.
ReportSectionDetail::ReportSectionDetail(VyReportDesigner *designer)
    : QWidget(designer)
    , m_designer(designer)
    , m_layout(new QVBoxLayout(this))
    , m_detailSection(new ReportSection(designer))
{
    m_layout->setSpacing(0);
    m_layout->setContentsMargins(0, 0, 0, 0);
    m_layout->setSizeConstraint(QLayout::SetFixedSize);
    arrange();
}

ReportSectionDetail::~ReportSectionDetail() = default;

int ReportSectionDetail::indexOfSection(const QString &column) const
{
    for (int i = 0; i < m_groups.size(); ++i) {
        if (m_groups.at(i)->column() == column)
            return i;
    }
    return -1;
}

void ReportSectionDetail::insertSection(int index, ReportSectionDetailGroup *group)
{
    // An index out of range is moved to the nearest end: with two groups, 9 becomes 2.
    m_groups.insert(qBound(0, index, m_groups.size()), group);
    arrange();
    m_designer->setModified(true);
}

void ReportSectionDetail::removeSection(int index, bool deleteGroup)
{
    if (index < 0 || index >= m_groups.size())
        return;
    ReportSectionDetailGroup *const group = m_groups.takeAt(index);
    // This takes the widgets out of the layout but leaves them children of this one. A group that
    // is not deleted is still owned by its parent and can be inserted again, as
    // SectionEditor::moveGroup() does.
    m_layout->removeWidget(group->groupHeader());
    m_layout->removeWidget(group->groupFooter());
    // The group's destructor deletes its header and footer.
    if (deleteGroup)
        delete group;
    m_designer->setModified(true);
}

/// The innermost group stands next to the detail section, above and below it.
QList<ReportSection *> ReportSectionDetail::allSections() const
{
    QList<ReportSection *> sections{m_detailSection};
    // From the inside out: groups A and B give header A, header B, detail, footer B, footer A.
    for (int i = m_groups.size() - 1; i >= 0; --i) {
        sections.prepend(m_groups.at(i)->groupHeader());
        sections.append(m_groups.at(i)->groupFooter());
    }
    return sections;
}

QList<ReportSection *> ReportSectionDetail::sections() const
{
    QList<ReportSection *> visible;
    for (ReportSection *section : allSections()) {
        // Unlike isVisible(), this does not depend on whether the window is shown yet.
        if (!section->isHidden())
            visible << section;
    }
    return visible;
}

void ReportSectionDetail::arrange()
{
    for (ReportSection *section : allSections()) {
        const bool isHidden = section->isHidden(); // a new parent hides it
        // Removed and added again, a section goes to the end of the layout; doing so for all in
        // turn yields the wanted order, wherever a new group was put.
        m_layout->removeWidget(section);
        m_layout->addWidget(section);
        section->setHidden(isHidden);
    }
}

void ReportSectionDetail::setSectionCursor(const QCursor &cursor)
{
    for (ReportSection *section : allSections())
        section->setSectionCursor(cursor);
}

void ReportSectionDetail::unsetSectionCursor()
{
    for (ReportSection *section : allSections())
        section->unsetSectionCursor();
}

void ReportSectionDetail::initFromXML(const QDomElement &element)
{
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (ZpDetailSectionData::isBreakAtEnd(child)) {
            m_pageBreak = BreakAtEnd;
        } else if (child.tagName() == "report:group") {
            // The name stays if the element names no column.
            const auto group = new ReportSectionDetailGroup("unnamed", this);
            group->initFromXML(child);
            // Appending keeps the order of the elements, so the first group read is the outermost.
            insertSection(m_groups.size(), group);
        } else if (child.tagName() == "report:section" && child.attribute("report:section-type") == "detail") {
            m_detailSection->initFromXML(child);
        } else {
            qCDebug(reportLog) << "while parsing section encountered and unknown element: " << child.tagName();
        }
    }
}

void ReportSectionDetail::buildXML(QDomDocument &document, QDomElement &element) const
{
    // BreakNone leaves no trace in the definition; it is the initial value when reading.
    if (m_pageBreak == BreakAtEnd)
        ZpDetailSectionData::writeBreakAtEnd(element);
    for (const ReportSectionDetailGroup *group : m_groups)
        group->buildXML(document, element);
    // The type is set here because ReportSection::buildXML() writes what is inside the element but
    // not which section it is.
    QDomElement section = document.createElement("report:section");
    section.setAttribute("report:section-type", "detail");
    m_detailSection->buildXML(document, section);
    element.appendChild(section);
}
