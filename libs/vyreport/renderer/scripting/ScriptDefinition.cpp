// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ScriptDefinition.h"

#include "ReportLog.h"
#include "ScriptEngine.h"
#include "VyReportItemLine.h"
#include "VyReportPluginInterface.h"
#include "VyReportPluginManager.h"
#include "VyReportReportData.h"

namespace Scripting
{
namespace
{
/// Null for an item that scripts can't reach. The script environment keeps the object.
QObject *scriptObject(VyReportItemBase *item)
{
    // Lines are wrapped right here; for other items the plugin registered for their type name
    // makes the object.
    if (const auto line = qobject_cast<VyReportItemLine *>(item))
        return new Line(line);
    if (VyReportPluginInterface *const plugin = VyReportPluginManager::instance()->plugin(item->typeName()))
        return plugin->createScriptInstance(item);
    qCDebug(reportLog) << "Encountered unknown node while parsing section: " << item->typeName();
    return nullptr;
}

// Names need not be unique: an item that scripts can't reach is passed over, and the next one of
// the same name gets its chance. Null if none is left.
QObject *scriptObject(const QList<VyReportItemBase *> &items, const QString &name)
{
    for (VyReportItemBase *item : items) {
        if (item->entityName() != name)
            continue;
        if (QObject *const object = scriptObject(item))
            return object;
    }
    return nullptr;
}
}

EventSource::EventSource(ScriptEngine &engine)
    : m_engine(engine)
{
}

// Does nothing as long as no handler is set or if the handler has no function of this name, so
// scripts define only the events they want.
void EventSource::call(const char *function)
{
    m_engine.callMethod(m_handler, function);
}

// ---- The report

Report::Report(VyReportReportData *report, ScriptEngine &engine)
    : EventSource(engine)
    , m_report(report)
{
}

QString Report::title() const
{
    return m_report->title();
}

QString Report::name() const
{
    return m_report->name();
}

QString Report::recordSource() const
{
    return m_report->query();
}

// Gives null for an unknown name, unlike sectionByName.
QObject *Report::objectByName(const QString &name)
{
    return scriptObject(m_report->objects(), name);
}

QObject *Report::sectionByName(const QString &name)
{
    ZpSectionData *const section = m_report->section(name);
    // An unknown name gives a bare object instead of null, so a script that reads a property of it
    // gets undefined and no error.
    return section ? new Section(section, engine()) : new QObject;
}

// ---- A section

Section::Section(ZpSectionData *section, ScriptEngine &engine)
    : EventSource(engine)
    , m_section(section)
{
}

// The pointer becomes null when the section is deleted, though a script may still hold this
// object. Getters then return a neutral value and setters do nothing; Line works the same way.
QColor Section::backgroundColor() const
{
    return m_section ? m_section->backgroundColor() : QColor();
}

void Section::setBackgroundColor(const QColor &color)
{
    if (m_section)
        m_section->setBackgroundColor(color);
}

qreal Section::height() const
{
    return m_section ? m_section->height() : 0;
}

void Section::setHeight(qreal height)
{
    if (m_section)
        m_section->setHeight(height);
}

QString Section::name() const
{
    return m_section ? m_section->name() : QString();
}

QObject *Section::objectByNumber(int number)
{
    // value() gives null for a number outside the list, negative ones included.
    VyReportItemBase *const item = m_section ? m_section->objects().value(number) : nullptr;
    QObject *const object = item ? scriptObject(item) : nullptr;
    // Covers a missing item as well as one that scripts can't reach.
    return object ? object : new QObject;
}

// Gives null where objectByNumber would give a bare object.
QObject *Section::objectByName(const QString &name)
{
    return m_section ? scriptObject(m_section->objects(), name) : nullptr;
}

// ---- A line

Line::Line(VyReportItemLine *line)
    : m_line(line)
{
}

QPointF Line::startPosition() const
{
    return m_line ? m_line->startPosition().toPoint() : QPointF();
}

void Line::setStartPosition(const QPointF &position)
{
    if (m_line)
        m_line->startPosition().setPointPos(position);
}

QPointF Line::endPosition() const
{
    return m_line ? m_line->endPosition().toPoint() : QPointF();
}

void Line::setEndPosition(const QPointF &position)
{
    if (m_line)
        m_line->endPosition().setPointPos(position);
}

QColor Line::lineColor() const
{
    return m_line ? m_line->lineStyle().lineColor : QColor();
}

void Line::setLineColor(const QColor &color)
{
    // The item takes its style only as a whole, so weight and pen style are read back and passed
    // on unchanged.
    if (m_line)
        m_line->setLineStyle({lineWeight(), color, Qt::PenStyle(lineStyle())});
}

int Line::lineWeight() const
{
    return m_line ? m_line->weight() : 0;
}

void Line::setLineWeight(int weight)
{
    if (m_line)
        m_line->setWeight(weight);
}

int Line::lineStyle() const
{
    // Without a line this is 0, the number of Qt::NoPen.
    return m_line ? m_line->lineStyle().style : Qt::NoPen;
}

void Line::setLineStyle(int style)
{
    // The known styles run from 0 to 5. So 3 stays a dotted line, while -1 or 6, the custom dash
    // pattern, becomes a solid one.
    const bool isKnown = style >= Qt::NoPen && style <= Qt::DashDotDotLine;
    if (m_line)
        m_line->setLineStyle({lineWeight(), lineColor(), isKnown ? Qt::PenStyle(style) : Qt::SolidLine});
}
}
