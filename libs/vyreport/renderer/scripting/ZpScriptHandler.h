// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QMap>
#include <QObject>
#include <QPointF>
#include <QVariant>

#include <memory>

class OROPage;
class ScriptEngine;
class VyReportData;
class VyReportReportData;
class ZpScriptConstants;
class ZpScriptDebug;
class ZpScriptDraw;
class ZpSectionData;

namespace Scripting
{
class Report;
class Section;
}

/**
 * Runs the script of a report while it is laid out, and evaluates the expressions of its items.
 *
 * A definition may come from anybody. Until its scripts are allowed, only expressions are evaluated that put together
 * texts, numbers and what the objects answer.
 */
class VYREPORT_EXPORT ZpScriptHandler : public QObject
{
    Q_OBJECT
public:
    ZpScriptHandler(const VyReportData *data, VyReportReportData *report);
    ~ZpScriptHandler() override;

    /// "constants.PageNumber() + '/' + constants.PageTotal()": no loop, no argument, nothing that needs a permission.
    static bool isHarmless(const QString &expression);
    void allowScripts() { m_areScriptsAllowed = true; }
    /// Whether there was something to run that is not allowed.
    bool hasLeftOutScripts() const { return m_hasLeftOutScripts; }

    /// Objects of the host; before `trigger`.
    void registerScriptObject(QObject *object, const QString &name);
    /// Runs the script once.
    void trigger();
    /// As text; invalid once the script has failed.
    QVariant evaluate(const QString &code);
    /// The first one; empty if all went well.
    QString errorMessage() const;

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
    const std::unique_ptr<ScriptEngine> m_engine;
    const std::unique_ptr<Scripting::Report> m_report;
    QMap<ZpSectionData *, Scripting::Section *> m_sections; // children of the report's object
    QMap<QString, QVariant> m_groups; // the values of the present ones by their columns
    QString m_code, m_foreignLanguage;
    bool m_areScriptsAllowed = false;
    bool m_hasLeftOutScripts = false;
};
