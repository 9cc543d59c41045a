// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DateTimeField.h"

#include <KLocalizedString>
#include <QAction>
#include <QCalendarWidget>
#include <QKeyEvent>
#include <QMenu>
#include <QStyle>
#include <QWidgetAction>

namespace Mondrel
{
// A line edit for a date, with or without a time, that can also be chosen from a calendar or
// stepped with the arrow keys. m_time holds the last accepted time while the text may be half
// typed; dateTime() prefers the text if it can be read and else gives m_time. Typing, stepping and
// the calendar all end in setDateTime, which keeps the minimum, renews the text and reports a
// change. When editing ends, an unreadable text is thus replaced by the last good time.
DateTimeField::DateTimeField(TimeParts parts, QWidget *parent)
    : TypedField(parent)
    , m_parts(parts)
{
    setDateTime(QDate::currentDate().startOfDay());
    const QIcon icon = QIcon::fromTheme(QStringLiteral("view-calendar"), style()->standardIcon(QStyle::SP_ArrowDown));
    connect(addAction(icon, TrailingPosition), &QAction::triggered, this, &DateTimeField::showCalendar);
    connect(this, &QLineEdit::editingFinished, this, [this] { setDateTime(dateTime()); });
}

QString DateTimeField::shown(const QDateTime &time) const
{
    return time.isValid() ? timeText(time, m_parts) : QString();
}

QDateTime DateTimeField::read(const QString &text) const
{
    // An unchanged text gives back the very time it was made from, so nothing that the text leaves
    // out is lost.
    return text == shown(m_time) ? m_time : typedTime(text, m_parts, m_time);
}

bool DateTimeField::canRead(const QString &text) const
{
    if (text.trimmed().isEmpty())
        return m_isOptional;
    const QDateTime time = read(text);
    // A time before the minimum would be moved by bounded(), and so it is refused here.
    return time.isValid() && bounded(time) == time;
}

QString DateTimeField::hint() const
{
    const QString example = timeText(m_time.isValid() ? m_time : QDate::currentDate().startOfDay(), m_parts);
    return m_minimum.isValid() ? i18n("A date such as %1, not before %2", example, timeText(m_minimum, m_parts)) : i18n("A date such as %1", example);
}

QDateTime DateTimeField::dateTime() const
{
    return canRead(text()) ? read(text()) : m_time;
}

void DateTimeField::setDateTime(const QDateTime &time)
{
    // Compared before m_time is overwritten; the signal waits until time and text agree.
    const bool isNew = bounded(time) != m_time;
    m_time = bounded(time);
    // Setting even the same text would move the cursor to the end.
    if (text() != shown(m_time))
        setText(shown(m_time));
    if (isNew)
        Q_EMIT dateTimeChanged(m_time);
}

void DateTimeField::setOptional()
{
    m_isOptional = true;
    setPlaceholderText(timeText(QDate::currentDate().startOfDay(), m_parts));
}

void DateTimeField::setMinimumDateTime(const QDateTime &minimum)
{
    m_minimum = minimum;
    // Moves the present time up if it now lies before the minimum.
    setDateTime(m_time);
}

QDateTime DateTimeField::bounded(const QDateTime &time) const
{
    return m_minimum.isValid() && time < m_minimum ? m_minimum : time;
}

QSize DateTimeField::sizeHint() const
{
    const QString longest = timeText(QDateTime(QDate(2028, 12, 28), QTime(22, 58)), m_parts);
    const QSize usual = TypedField::sizeHint();
    return {fontMetrics().horizontalAdvance(longest) + 2 * usual.height(), usual.height()}; // room for the button
}

/// Half a date is another one.
QSize DateTimeField::minimumSizeHint() const
{
    return sizeHint();
}

/// By a day, or by an hour where the cursor stands in the time.
void DateTimeField::keyPressEvent(QKeyEvent *event)
{
    const int step = event->key() == Qt::Key_Up ? 1 : (event->key() == Qt::Key_Down ? -1 : 0);
    // An empty optional field is acceptable but has no time to step from.
    if (!step || !hasAcceptableInput() || !dateTime().isValid())
        return TypedField::keyPressEvent(event);
    const int cursor = cursorPosition();
    // If the date reads "4 Jan 2027", 10 characters, a cursor at 11 steps the hour and one at 10
    // the day.
    const bool isInTime = !hasSelectedText() && m_parts == TimeParts::DateAndTime && cursor > timeText(dateTime(), TimeParts::Date).size();
    const QDateTime stepped = isInTime ? dateTime().addSecs(3600 * step) : dateTime().addDays(step);
    setDateTime(stepped);
    // The new text left the cursor at the end, where the next key would step the hour instead of
    // the day.
    setCursorPosition(cursor);
}

void DateTimeField::showCalendar()
{
    auto *menu = new QMenu(this); // a child, else a cell would close this field
    menu->setAttribute(Qt::WA_DeleteOnClose);
    auto *calendar = new QCalendarWidget;
    calendar->setDateEditEnabled(false); // it misreads months with a leading zero
    calendar->setSelectedDate(date());
    if (m_minimum.isValid())
        calendar->setMinimumDate(m_minimum.date());
    const auto choose = [this, menu](const QDate &date) {
        // Keeps the time of day; an empty field has none, and QDateTime then takes midnight.
        setDateTime(QDateTime(date, dateTime().time()));
        menu->close();
    };
    connect(calendar, &QCalendarWidget::clicked, this, choose);
    connect(calendar, &QCalendarWidget::activated, this, choose);
    auto *action = new QWidgetAction(menu);
    // The action now owns the calendar and the menu owns the action, so all go when the menu
    // closes.
    action->setDefaultWidget(calendar);
    menu->addAction(action);
    menu->popup(mapToGlobal(rect().bottomLeft()));
}
}
