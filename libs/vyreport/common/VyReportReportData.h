// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ReportPageOptions.h"
#include "ZpSectionData.h"
#include "vyreport_export.h"

#include <array>

class ZpDetailSectionData;

/// A report definition, read from its `report:content` element.
class VYREPORT_EXPORT VyReportReportData : public QObject
{
    Q_OBJECT
public:
    /// An empty, valid one.
    explicit VyReportReportData(QObject *parent = nullptr);
    VyReportReportData(const QDomElement &content, QObject *parent);

    bool isValid() const { return m_valid; }
    QString title() const { return m_title; }
    QString name() const { return m_name; }
    void setName(const QString &name) { m_name = name; }
    /// What the records were asked for with; set by nobody here, but scripts may read it.
    QString query() const { return m_query; }
    /// The name by which the data source knows the code.
    QString script() const { return m_script; }
    QString interpreter() const { return m_interpreter; }
    ReportPageOptions pageOptions() const { return m_pageOptions; }

    /// Null if the report has none. Only the sections of pages and of the report itself.
    ZpSectionData *section(ZpSectionData::Section type) const;
    /// Null if the report has none.
    ZpDetailSectionData *detail() const { return m_detail; }
    /// All of them: first those of pages and report, then those of the groups, and the detail section.
    QList<ZpSectionData *> sections() const;
    ZpSectionData *section(const QString &name) const;
    QList<VyReportItemBase *> objects() const;
    VyReportItemBase *object(const QString &name) const;

private:
    void readBody(const QDomElement &element);

    bool m_valid = false;
    QString m_title;
    QString m_name;
    QString m_query;
    QString m_script;
    QString m_interpreter;
    ReportPageOptions m_pageOptions;
    std::array<ZpSectionData *, ZpSectionData::PageFooterAny + 1> m_sections{}; // by type
    ZpDetailSectionData *m_detail = nullptr;
};
