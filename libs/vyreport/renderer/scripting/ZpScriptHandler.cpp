// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ZpScriptHandler.h"

#include "ScriptDefinition.h"
#include "ScriptEngine.h"
#include "VyReportData.h"
#include "VyReportReportData.h"
#include "ZpScriptDraw.h"
#include "ZpScriptTools.h"

#include <KLocalizedString>

#include <QRegularExpression>

namespace
{
/// As definitions call our only language.
bool isJavaScript(const QString &interpreter)
{
    // Case does not matter, so "JavaScript" passes too.
    return QStringList({"", "javascript", "ecmascript", "qtscript"}).contains(interpreter.toLower());
}
}

// The engine must be made before the report's object, which takes a reference to it. The report
// needs its final name by now, because scripts reach it under that name.
ZpScriptHandler::ZpScriptHandler(const VyReportData *data, VyReportReportData *report)
    : m_data(data)
    , m_constants(new ZpScriptConstants)
    , m_debug(new ZpScriptDebug)
    , m_draw(new ZpScriptDraw)
    , m_engine(new ScriptEngine)
    , m_report(new Scripting::Report(report, *m_engine))
{
    m_engine->addObject(m_constants.get(), "constants");
    m_engine->addObject(m_debug.get(), "debug");
    m_engine->addObject(m_draw.get(), "draw");
    m_engine->addObject(m_report.get(), report->name());
    // Sections become properties of the report's object, which therefore had to be added first. A
    // section "report:section-detail" would be reached as section_detail, since a hyphen cannot
    // stand in a JavaScript name.
    for (ZpSectionData *section : report->sections()) {
        const auto object = new Scripting::Section(section, *m_engine);
        object->setParent(m_report.get());
        m_engine->addObject(object, section->name().replace('-', '_').remove("report:"), report->name());
        m_sections.insert(section, object);
    }
    // Trimmed, so that a script of mere blanks counts as none and is not reported as left out.
    if (data)
        m_code = data->scriptCode(report->script(), report->interpreter()).trimmed();
    if (!isJavaScript(report->interpreter()))
        m_foreignLanguage = report->interpreter();
}

// Defined here because the header only declares the classes that its pointers delete.
ZpScriptHandler::~ZpScriptHandler() = default;

bool ZpScriptHandler::isHarmless(const QString &expression)
{
    // Terms joined by plus signs, and the whole text must match. Parentheses must be empty and end
    // their term, so "a.b()" passes, but "a(1)" and "a().b()" do not. Strings hold no backslash,
    // as an escaped quote would shift their end.
    static const QRegularExpression sum(
        QRegularExpression::anchoredPattern(R"(\s*TERM\s*(\+\s*TERM\s*)*)").replace("TERM", R"(([A-Za-z_][\w.]*(\(\))?|\d+|'[^'\\]*'|"[^"\\]*"))"));
    return sum.match(expression).hasMatch();
}

void ZpScriptHandler::registerScriptObject(QObject *object, const QString &name)
{
    m_engine->addObject(object, name);
}

void ZpScriptHandler::trigger()
{
    // The script comes before the opening event, because it is what sets the handlers.
    if (m_areScriptsAllowed && m_foreignLanguage.isEmpty())
        m_engine->evaluate(m_code);
    else
        m_hasLeftOutScripts = !m_code.isEmpty();
    m_report->eventOnOpen();
}

QString ZpScriptHandler::errorMessage() const
{
    if (m_areScriptsAllowed && m_hasLeftOutScripts)
        return i18n("The report's script is written in %1. Only JavaScript can be run.", m_foreignLanguage);
    return m_engine->errorMessage();
}

QVariant ZpScriptHandler::evaluate(const QString &code)
{
    // Such an expression gives an invalid value, whereas one that is undefined gives an empty
    // text.
    if (!m_areScriptsAllowed && !isHarmless(code)) {
        m_hasLeftOutScripts = true;
        return {};
    }
    // What the script would have defined is missing, and that is no mistake.
    const QJSValue result = m_engine->evaluate(m_hasLeftOutScripts && !m_code.isEmpty() ? "try { " + code + " } catch (error) { undefined }" : code);
    if (!m_engine->errorMessage().isEmpty())
        return {};
    return result.isUndefined() ? QString() : result.toString();
}

QString ZpScriptHandler::where() const
{
    // The columns come from the definition, which may be anybody's: only what is a field gets into a condition.
    const QStringList fields = m_data ? m_data->fieldKeys() : QStringList();
    // The map sorts by column, so the order is not that in which the groups were entered. Each
    // value is quoted as text, numbers too.
    QStringList conditions;
    for (auto group = m_groups.begin(); group != m_groups.end(); ++group) {
        if (!group.key().isEmpty() && (fields.isEmpty() || fields.contains(group.key())))
            conditions << '(' + group.key() + " = '" + group.value().toString().replace('\'', "''") + "')";
    }
    return conditions.isEmpty() ? QString() : conditions.join(" AND ") + ' ';
}

void ZpScriptHandler::slotEnteredSection(ZpSectionData *section, OROPage *page, const QPointF &offset)
{
    // Without a new page, drawing goes on upon the former one.
    if (page)
        m_draw->setPage(page);
    // Must precede the event, whose handler may draw.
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
