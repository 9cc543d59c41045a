// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DateTimeGrid.h"

#include "Calendar.h"

#include <QApplication>
#include <QLocale>
#include <QPainter>
#include <QStyleOptionHeader>

namespace Mondrel
{
namespace
{
/// An hour alone, as clocks show it here.
QString hourFormat()
{
    // The locale's pattern tells both things: "hh" stands for a leading zero, an "a" for a
    // twelve-hour clock. So "h:mm AP" gives "h a" and "HH:mm" gives "HH".
    const QString time = QLocale().timeFormat(QLocale::ShortFormat);
    const bool hasTwoDigits = time.contains(QLatin1String("hh"), Qt::CaseInsensitive);
    if (time.contains(QLatin1Char('a'), Qt::CaseInsensitive))
        return hasTwoDigits ? QStringLiteral("hh A") : QStringLiteral("h a");
    return hasTwoDigits ? QStringLiteral("HH") : QStringLiteral("H");
}
}

DaysOff::DaysOff(const Calendar &calendar)
{
    // Weekdays that a nearer calendar has settled. If this calendar works on Saturdays and its
    // parent doesn't, Saturday is known by the time the parent is read and doesn't become a day
    // off.
    QSet<int> known;
    for (const Calendar *each = &calendar; each; each = each->parentCalendar()) {
        for (int weekday = Qt::Monday; weekday <= Qt::Sunday; ++weekday) {
            const int state = each->weekday(weekday).state();
            if (state == CalendarDay::NonWorking && !known.contains(weekday))
                m_weekdays.insert(weekday);
            if (state != CalendarDay::Undefined)
                known.insert(weekday);
        }
        const auto dates = each->days();
        // The starting calendar is asked, not the one that lists the date, so a date met again
        // further up gets the same answer. Working dates are stored too, as false: in contains()
        // they overrule a free weekday.
        for (const CalendarDay &day : dates)
            m_dates.insert(day.date(), calendar.definition(day.date()).hours->state() == CalendarDay::NonWorking);
    }
}

DateTimeGrid::DateTimeGrid()
    : m_hourFormat(hourFormat())
{
    setScale(ScaleUserDefined);
    setFreeDays({}); // which are weekdays alone
    setLetters(Qt::black);
    connect(this, &KGantt::AbstractGrid::gridChanged, this, &DateTimeGrid::chooseScales);
    // Called once directly, as the connection acts only on later changes and the grid needs its
    // first pair of lines now.
    chooseScales();
}

void DateTimeGrid::setLetters(const QColor &color)
{
    // An opacity of 20 out of 255, so that what lies over the shade stays legible.
    constexpr int faint = 20;
    setFreeDaysBrush(QColor(color.red(), color.green(), color.blue(), faint));
}

void DateTimeGrid::zoom(double factor)
{
    // From 3500 pixels a day, a factor of 1.25 would give 4375; the limit makes it 4000.
    setDayWidth(qBound(narrowest, dayWidth() * factor, widest));
}

void DateTimeGrid::setDaysOff(const DaysOff &days)
{
    m_daysOff = days;
    // Tells the chart to repaint. chooseScales() hears it too, but returns early because the day
    // width is the same.
    Q_EMIT gridChanged();
}

void DateTimeGrid::paintGrid(QPainter *painter, const QRectF &sceneRect, const QRectF &exposedRect, KGantt::AbstractRowController *rows, QWidget *widget)
{
    // Starts with the day under the left edge, which may begin outside the exposed part; the
    // intersection below cuts it off.
    QDate day = mapToDateTime(exposedRect.left()).date();
    for (double left = mapFromDateTime(day.startOfDay()); left < exposedRect.right();) {
        const double right = mapFromDateTime(day.addDays(1).startOfDay());
        if (m_daysOff.contains(day))
            painter->fillRect(QRectF(left, exposedRect.top(), right - left, exposedRect.height()) & exposedRect, freeDaysBrush());
        // The right edge serves as the next left one, so neighbouring days off join without a gap.
        left = right;
        day = day.addDays(1);
    }
    // After the shading, so that the grid lines are drawn over it.
    KGantt::DateTimeGrid::paintGrid(painter, sceneRect, exposedRect, rows, widget);
}

/// A month may be wider than the window: its name stands in the middle of what can be seen of it.
void DateTimeGrid::paintUserDefinedHeader(QPainter *painter, const QRectF &headerRect, const QRectF &exposedRect, qreal offset,
                                          const KGantt::DateTimeScaleFormatter *formatter, QWidget *widget)
{
    QStyleOptionHeader cell;
    if (widget)
        cell.initFrom(widget);
    cell.textAlignment = Qt::AlignCenter;
    const QStyle *style = widget ? widget->style() : QApplication::style();
    // Header positions plus the offset are positions in the scene, which the mapping functions
    // work with. The first range is the one under the left edge, even if it began long before.
    QDateTime begin = formatter->currentRangeBegin(mapToDateTime(offset + exposedRect.left()));
    while (mapFromDateTime(begin) < offset + exposedRect.right()) {
        const QDateTime end = formatter->nextRangeBegin(begin);
        const QRectF whole(mapFromDateTime(begin) - offset, headerRect.top(), mapFromDateTime(end) - mapFromDateTime(begin), headerRect.height());
        // Cut down to the header. Of a month 3000 pixels wide in a header of 1000, the cell covers
        // at most those 1000, and the centred name lies within them.
        cell.rect = (whole & headerRect).toAlignedRect();
        const QString text = formatter->text(begin);
        const bool isCut = cell.rect.width() < int(whole.width());
        // A range cut at the edge goes without a name that no longer fits. One seen whole keeps
        // its text even if it is tight.
        cell.text = isCut && cell.fontMetrics.horizontalAdvance(text) > cell.rect.width() ? QString() : text;
        style->drawControl(QStyle::CE_Header, &cell, painter, widget);
        begin = end;
    }
}

void DateTimeGrid::chooseScales()
{
    using Formatter = KGantt::DateTimeScaleFormatter;
    struct Line {
        Formatter::Range range;
        QString format;
    };
    struct Scales {
        double below;
        Line upper, lower;
    };
    // Formats with AM or PM have three or four characters, the others one or two. An hour then
    // gets at least 1100 / 24, about 45 pixels, or 400 / 24, about 16.
    const double roomForHours = m_hourFormat.size() > 2 ? 1100 : 400; // "12 am" is wider than "12"
    // Must be in growing order of the day width at which a pair ends. A width of 30 passes 4 and
    // 25 and stops at months over days. The last bound lies above the widest that zoom() sets; the
    // search below has no other end, so the width must stay under it.
    const Scales all[] = {
        {4, {Formatter::Year, QStringLiteral("yyyy")}, {Formatter::Month, QStringLiteral("MM")}},
        {25, {Formatter::Month, QStringLiteral("MMMM yyyy")}, {Formatter::Week, QStringLiteral("d")}},
        {roomForHours, {Formatter::Month, QStringLiteral("MMMM yyyy")}, {Formatter::Day, QStringLiteral("d")}},
        {widest + 1, {Formatter::Day, QStringLiteral("dddd, d MMMM")}, {Formatter::Hour, m_hourFormat}},
    };
    int number = 0;
    while (dayWidth() >= all[number].below)
        ++number;
    // Also ends the nested calls that come when the new scales below report a change.
    if (number == m_scales)
        return;
    m_scales = number; // first: the grid tells of each change
    const auto formatter = [](const Line &line) { return new Formatter(line.range, line.format); };
    setUserDefinedUpperScale(formatter(all[number].upper));
    setUserDefinedLowerScale(formatter(all[number].lower));
}
}
