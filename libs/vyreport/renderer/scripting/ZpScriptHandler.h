// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QMap>
#include <QObject>
#include <QPointF>
#include <QVariant>

#include <memory>

class OROPage;
class VyReportData;
class VyReportReportData;
class ZpScriptConstants;
class ZpScriptDebug;
class ZpScriptDraw;
class ZpSectionData;

namespace Kross
{
class Action;
}
namespace Scripting
{
class Report;
class Section;
}

/// Runs the script of a report while it is laid out, and evaluates the expressions of its items.
class VYREPORT_EXPORT ZpScriptHandler : public QObject
{
    Q_OBJECT
public:
    ZpScriptHandler(const VyReportData *data, VyReportReportData *report);
    ~ZpScriptHandler() override;

    /// Objects of the host; before `trigger`.
    void registerScriptObject(QObject *object, const QString &name);
    /// Runs the script once; errors are told at once.
    void trigger();
    /// As text; invalid once the script has failed.
    QVariant evaluate(const QString &code);
    void displayErrors();

    /// A condition that the records of the present groups meet, as databases take it.
    QString where() const;

public Q_SLOTS:
    void slotEnteredSection(ZpSectionData *section, OROPage *page, const QPointF &offset);
    void slotEnteredGroup(const QString &column, const QVariant &value);
    void slotExitedGroup(const QString &column, const QVariant &value);
    void setPageNumber(int p);
    void setPageTotal(int t);
    void newPage();

Q_SIGNALS:
    void groupChanged(const QString &whereCondition);

private:
    const VyReportData *m_data;
    const std::unique_ptr<ZpScriptConstants> m_constants;
    const std::unique_ptr<ZpScriptDebug> m_debug;
    const std::unique_ptr<ZpScriptDraw> m_draw;
    const std::unique_ptr<Scripting::Report> m_report;
    const std::unique_ptr<Kross::Action> m_action; // goes before the objects that it knows
    QMap<ZpSectionData *, Scripting::Section *> m_sections; // children of the report's object
    QMap<QString, QVariant> m_groups; // the values of the present ones by their columns
    QString m_toldError; // the last one that somebody was shown
};
