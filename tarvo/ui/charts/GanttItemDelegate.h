// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelui_export.h"

#include <KGanttItemDelegate>
#include <KLocalizedString>
#include <QBrush>
#include <QPointer>

namespace Mondrel
{
class ConfigBase;

/// Draws bars, milestones and summaries of a chart. What it shows beside them can be switched.
class MONDRELUI_EXPORT GanttItemDelegate : public KGantt::ItemDelegate
{
    Q_OBJECT
public:
    explicit GanttItemDelegate(QObject *parent = nullptr);
    ~GanttItemDelegate() override;

    void setConfig(const ConfigBase *config); ///< Whose colours it paints with.

    bool showResources = false;
    bool showItemText = true;
    bool showRelations = true;
    bool showCompletion = true;
    bool showFloat = false;
    bool showCriticalTasks = true;
    bool showCriticalPath = false;
    bool showConstraints = false;
    bool showErrors = true;
    bool showAppointments = false;
    bool showEarlyLate = false;
    bool showNonworking = true;

    struct Switch {
        const char *name; ///< In settings.
        KLocalizedString text;
        bool GanttItemDelegate::*isOn;
    };
    static const QVector<Switch> &switches();

    virtual QString itemText(const QModelIndex &index, KGantt::ItemType type) const;
    QBrush criticalBrush() const;

    KGantt::Span itemBoundingSpan(const KGantt::StyleOptionGanttItem &option, const QModelIndex &index) const override;
    void paintGanttItem(QPainter *painter, const KGantt::StyleOptionGanttItem &option, const QModelIndex &index) override;
    QRectF constraintBoundingRect(const QPointF &start, const QPointF &end, const KGantt::Constraint &constraint) const override;
    void paintConstraintItem(QPainter *painter, const QStyleOptionGraphicsItem &option, const QPointF &start, const QPointF &end,
                             const KGantt::Constraint &constraint) override;
    InteractionState interactionStateFor(const QPointF &, const KGantt::StyleOptionGanttItem &, const QModelIndex &) const override { return State_None; }

protected:
    enum State {
        Normal,
        Error,
        Critical,
        Finished,
    };
    QBrush stateBrush(const QModelIndex &index, State state) const; ///< Of a task or milestone.
    static QModelIndex treeIndex(const QModelIndex &index); ///< What the tree's model calls a row of the chart.
    virtual QBrush barBrush(const QModelIndex &index) const; ///< By default in the error colour for rows in bold.
    virtual int percentFinished(const QModelIndex &index) const;
    virtual void paintBehind(QPainter *, const KGantt::StyleOptionGanttItem &, const QModelIndex &) const { } ///< What lies around a bar.
    virtual QPair<double, double> spanBehind(const KGantt::StyleOptionGanttItem &option, const QModelIndex &index) const; ///< From left to right.

private:
    const ConfigBase &config() const;
    QBrush summaryBrush(const QModelIndex &index) const;

    QPointer<const ConfigBase> m_config;
    std::unique_ptr<ConfigBase> m_defaults;
};
}
