// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelui_export.h"

#include <KGanttDateTimeGrid>
#include <QHash>

namespace Mondrel
{
class Calendar;

/// Weekdays on which nobody works, and the dates that differ: holidays, or a Saturday to catch up.
class MONDRELUI_EXPORT DaysOff
{
public:
    DaysOff() = default;
    explicit DaysOff(const Calendar &calendar);

    bool contains(const QDate &date) const { return m_dates.value(date, m_weekdays.contains(date.dayOfWeek())); }

private:
    QSet<int> m_weekdays;
    QHash<QDate, bool> m_dates;
};

/// The time scale of charts: two lines, from years over months to days over hours, as there is room.
class MONDRELUI_EXPORT DateTimeGrid : public KGantt::DateTimeGrid
{
    Q_OBJECT
public:
    DateTimeGrid();

    void zoom(double factor);
    void setLetters(const QColor &color); ///< Days off are shaded in it.

    const DaysOff &daysOff() const { return m_daysOff; }
    void setDaysOff(const DaysOff &days);

    void paintGrid(QPainter *painter, const QRectF &sceneRect, const QRectF &exposedRect, KGantt::AbstractRowController *rows = nullptr, QWidget *widget = nullptr) override;

    static constexpr double narrowest = 0.5, widest = 4000; ///< Pixels a day.

protected:
    void paintUserDefinedHeader(QPainter *painter, const QRectF &headerRect, const QRectF &exposedRect, qreal offset,
                                const KGantt::DateTimeScaleFormatter *formatter, QWidget *widget) override;

private:
    void chooseScales();

    DaysOff m_daysOff;
    const QString m_hourFormat;
    int m_scales = -1; ///< The pair in use.
};
}
