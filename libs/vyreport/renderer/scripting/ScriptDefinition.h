// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>
#include <QJSValue>
#include <QObject>
#include <QPointF>
#include <QPointer>

class ScriptEngine;
class VyReportItemLine;
class VyReportReportData;
class ZpSectionData;

/// What the scripts of a report see of its definition: the slots.
namespace Scripting
{
/// A script may hand over an object of its own, whose functions are then called when something happens.
class EventSource : public QObject
{
    Q_OBJECT
public Q_SLOTS:
    void initialize(const QJSValue &handler) { m_handler = handler; }

protected:
    explicit EventSource(ScriptEngine &engine);
    void call(const char *function);
    ScriptEngine &engine() const { return m_engine; }

private:
    ScriptEngine &m_engine;
    QJSValue m_handler;
};

class Report : public EventSource
{
    Q_OBJECT
public:
    Report(VyReportReportData *report, ScriptEngine &engine);

public Q_SLOTS:
    QString title() const;
    QString name() const;
    QString recordSource() const;
    QObject *objectByName(const QString &name);
    QObject *sectionByName(const QString &name);
    void eventOnOpen() { call("OnOpen"); }
    void eventOnComplete() { call("OnComplete"); }
    void eventOnNewPage() { call("OnNewPage"); }

private:
    VyReportReportData *m_report;
};

class Section : public EventSource
{
    Q_OBJECT
public:
    Section(ZpSectionData *section, ScriptEngine &engine);

public Q_SLOTS:
    QColor backgroundColor() const;
    void setBackgroundColor(const QColor &color);
    /// In points.
    qreal height() const;
    void setHeight(qreal height);
    QString name() const;
    /// From 0.
    QObject *objectByNumber(int number);
    QObject *objectByName(const QString &name);
    void eventOnRender() { call("OnRender"); }

private:
    QPointer<ZpSectionData> m_section;
};

/// All lengths are points.
class Line : public QObject
{
    Q_OBJECT
public:
    explicit Line(VyReportItemLine *line);

public Q_SLOTS:
    QPointF startPosition() const;
    void setStartPosition(const QPointF &position);
    QPointF endPosition() const;
    void setEndPosition(const QPointF &position);
    QColor lineColor() const;
    void setLineColor(const QColor &color);
    int lineWeight() const;
    void setLineWeight(int weight);
    int lineStyle() const;
    /// A `Qt::PenStyle`; any other number gives a solid line.
    void setLineStyle(int style);

private:
    QPointer<VyReportItemLine> m_line;
};
}
