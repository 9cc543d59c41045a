// SPDX-License-Identifier: LGPL-2.0-or-later
#include "HoursField.h"

#include "DayHours.h"

#include <KLocalizedString>

namespace Mondrel
{
// Lets the working hours of a day be typed as text, accepting what readHours can parse; the
// CalendarDay it fills is dropped, as just the verdict counts. HoursDelegate makes such a field
// the editor of a cell.
HoursField::HoursField(QWidget *parent)
    : TypedField(parent)
{
    setPlaceholderText(i18n("8-12, 13-17 or off"));
    setToolTip(hint());
}

bool HoursField::canRead(const QString &text) const
{
    CalendarDay day;
    return readHours(text, &day);
}

QString HoursField::hint() const
{
    return i18n("Hours such as 08:00-12:00, 13:00-17:00, or off for a day without work");
}

QWidget *HoursDelegate::createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &) const
{
    return new HoursField(parent);
}
}
