// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QMap>
#include <QObject>

#include <memory>

class LabelSizeInfo;
class ORODocument;
class PageFlow;
class QDomElement;
class VyReportASyncItemManager;
class VyReportData;
class VyReportReportData;
class ZpScriptHandler;

/// Lays out a report: a definition and records become pages. Serves once.
class VYREPORT_EXPORT VyReportPreRenderer : public QObject
{
    Q_OBJECT
public:
    /// The definition is a `report:content` element.
    explicit VyReportPreRenderer(const QDomElement &definition);
    ~VyReportPreRenderer() override;

    bool isValid() const;
    const VyReportReportData *reportData() const { return m_report.get(); }

    /// Takes the source over.
    void setSourceData(VyReportData *data);
    /// By which scripts know the report.
    void setName(const QString &name);
    /// Without it, nothing of the definition runs but expressions that can do no harm.
    void allowScripts() { m_areScriptsAllowed = true; }
    /// Whether the report lacks something for that reason.
    bool hasLeftOutScripts() const { return m_hasLeftOutScripts; }
    /// Remains the caller's. One with the name "field" is told by its slot `setWhere(QString)` which group is at hand.
    void registerScriptObject(QObject *object, const QString &name);

    /**
     * The rendered report, which is the caller's, or null if definition or data are missing.
     *
     * Items that need time may still draw into it as long as this object lives. The first error of
     * the scripts is told at the end.
     */
    ORODocument *generate();

private:
    void renderRecords(PageFlow &pages);
    void renderLabels(PageFlow &pages, const LabelSizeInfo &label);

    const std::unique_ptr<VyReportReportData> m_report;
    std::unique_ptr<VyReportData> m_data;
    std::unique_ptr<ZpScriptHandler> m_script;
    const std::unique_ptr<VyReportASyncItemManager> m_asyncItems;
    QMap<QString, QObject *> m_scriptObjects;
    bool m_areScriptsAllowed = false;
    bool m_hasLeftOutScripts = false;
};
