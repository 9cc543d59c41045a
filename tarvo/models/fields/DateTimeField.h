// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "TypedField.h"
#include "TypedTime.h"

namespace Mondrel
{
/// A moment or a day: typed, chosen from a calendar, or moved by the arrow keys.
class MONDRELMODELS_EXPORT DateTimeField : public TypedField
{
    Q_OBJECT
    Q_PROPERTY(QDateTime dateTime READ dateTime WRITE setDateTime NOTIFY dateTimeChanged USER true)
public:
    explicit DateTimeField(TimeParts parts = TimeParts::DateAndTime, QWidget *parent = nullptr);

    /// What the text says now; while it can't be read, what it said before.
    QDateTime dateTime() const;
    void setDateTime(const QDateTime &time);
    QDate date() const { return dateTime().date(); }
    void setDate(const QDate &date) { setDateTime(QDateTime(date, m_time.time())); }
    void setOptional(); ///< No text stands for no time.
    void setMinimumDateTime(const QDateTime &minimum); ///< Moves an earlier moment there.

    bool canRead(const QString &text) const override;
    QString hint() const override;
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

Q_SIGNALS:
    void dateTimeChanged(const QDateTime &time); ///< Not for each key, but when the text is finished.

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    void showCalendar();
    QString shown(const QDateTime &time) const; ///< Nothing for none.
    QDateTime read(const QString &text) const;
    QDateTime bounded(const QDateTime &time) const;

    const TimeParts m_parts;
    QDateTime m_time, m_minimum;
    bool m_isOptional = false;
};
}
