// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QWidget>

class QDomDocument;
class QDomElement;
class QVBoxLayout;
class ReportSection;
class ReportSectionDetailGroup;
class VyReportDesigner;

/// The detail section in the designer, between the headers and footers of its groups.
class VYREPORT_EXPORT ReportSectionDetail : public QWidget
{
    Q_OBJECT
public:
    enum PageBreak {
        BreakNone = 0,
        BreakAtEnd = 1,
    };

    explicit ReportSectionDetail(VyReportDesigner *designer);
    ~ReportSectionDetail() override;

    VyReportDesigner *reportDesigner() const { return m_designer; }
    ReportSection *detailSection() const { return m_detailSection; }
    int pageBreak() const { return m_pageBreak; }
    void setPageBreak(int pageBreak) { m_pageBreak = pageBreak; }

    int groupSectionCount() const { return m_groups.size(); }
    ReportSectionDetailGroup *groupSection(int index) const { return m_groups.value(index); }
    /// Of the group with this column; -1 if there is none.
    int indexOfSection(const QString &column) const;
    /// The outermost group comes first.
    void insertSection(int index, ReportSectionDetailGroup *group);
    void removeSection(int index, bool deleteGroup = false);
    /// Those that can be seen, from the top.
    QList<ReportSection *> sections() const;

    void setSectionCursor(const QCursor &cursor);
    void unsetSectionCursor();

    void initFromXML(const QDomElement &element);
    void buildXML(QDomDocument &document, QDomElement &element) const;

private:
    QList<ReportSection *> allSections() const;
    void arrange();

    VyReportDesigner *m_designer;
    QVBoxLayout *m_layout;
    ReportSection *m_detailSection;
    QList<ReportSectionDetailGroup *> m_groups;
    int m_pageBreak = BreakNone;
};
