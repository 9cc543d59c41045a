// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ZpScriptHandler.h"

#include "ReportLog.h"
#include "ScriptDefinition.h"
#include "VyAsk.h"
#include "VyReportData.h"
#include "VyReportReportData.h"
#include "ZpScriptDraw.h"
#include "ZpScriptTools.h"

#include <kross/core/action.h>
#include <kross/core/manager.h>

namespace
{
/// Definitions also say "javascript", or nothing.
QString interpreterFor(const QString &name)
{
    const QString usual = QStringLiteral("qtscript");
    const bool isKnown = Kross::Manager::self().interpreters().contains(usual);
    return name.isEmpty() || (name.toLower() == "javascript" && isKnown) ? usual : name;
}
}

ZpScriptHandler::ZpScriptHandler(const VyReportData *data, VyReportReportData *report)
    : m_data(data)
    , m_constants(new ZpScriptConstants)
    , m_debug(new ZpScriptDebug)
    , m_draw(new ZpScriptDraw)
    , m_report(new Scripting::Report(report))
    , m_action(new Kross::Action(nullptr, "ReportScript"))
{
    m_action->setInterpreter(interpreterFor(report->interpreter()));
    m_action->addObject(m_constants.get(), "constants");
    m_action->addObject(m_debug.get(), "debug");
    m_action->addObject(m_draw.get(), "draw");
    for (ZpSectionData *section : report->sections()) {
        const auto object = new Scripting::Section(section);
        object->setParent(m_report.get());
        object->setObjectName(section->name().replace('-', '_').remove("report:"));
        m_sections.insert(section, object);
    }
    m_action->addObject(m_report.get(), report->name());
    if (data)
        m_action->setCode(data->scriptCode(report->script(), report->interpreter()).toUtf8());
}

ZpScriptHandler::~ZpScriptHandler() = default;

void ZpScriptHandler::registerScriptObject(QObject *object, const QString &name)
{
    m_action->addObject(object, name);
}

void ZpScriptHandler::trigger()
{
    m_action->trigger();
    displayErrors();
    m_report->eventOnOpen();
}

void ZpScriptHandler::displayErrors()
{
    if (m_action->hadError() && m_action->errorMessage() != m_toldError) {
        m_toldError = m_action->errorMessage();
        VyAsk::ask({VyAsk::Error, m_toldError});
    }
}

QVariant ZpScriptHandler::evaluate(const QString &code)
{
    if (m_action->hadError())
        return {};
    const QVariant result = m_action->evaluate(code.toUtf8());
    return QString::fromUtf8(result.toByteArray());
}

QString ZpScriptHandler::where() const
{
    // The columns come from the definition, which may be anybody's: only what is a field gets into a condition.
    const QStringList fields = m_data ? m_data->fieldKeys() : QStringList();
    QStringList conditions;
    for (auto group = m_groups.begin(); group != m_groups.end(); ++group) {
        if (!group.key().isEmpty() && (fields.isEmpty() || fields.contains(group.key())))
            conditions << '(' + group.key() + " = '" + group.value().toString().replace('\'', "''") + "')";
    }
    return conditions.isEmpty() ? QString() : conditions.join(" AND ") + ' ';
}

void ZpScriptHandler::slotEnteredSection(ZpSectionData *section, OROPage *page, const QPointF &offset)
{
    if (page)
        m_draw->setPage(page);
    m_draw->setOffset(offset);
    if (Scripting::Section *const object = m_sections.value(section))
        object->eventOnRender();
}

void ZpScriptHandler::slotEnteredGroup(const QString &column, const QVariant &value)
{
    m_groups.insert(column, value);
    emit groupChanged(where());
}

void ZpScriptHandler::slotExitedGroup(const QString &column, const QVariant &)
{
    m_groups.remove(column);
    emit groupChanged(where());
}

void ZpScriptHandler::setPageNumber(int p)
{
    m_constants->setPageNumber(p);
}

void ZpScriptHandler::setPageTotal(int t)
{
    m_constants->setPageTotal(t);
}

void ZpScriptHandler::newPage()
{
    m_report->eventOnNewPage();
}
