// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DateTimeField.h"

#include <KRichTextWidget>

class QComboBox;

namespace Mondrel
{
class DurationSpinBox;

/// Formatted text as a setting: no text is empty, and what nobody has edited stays as it was stored.
class RichTextSetting : public KRichTextWidget
{
    Q_OBJECT
    Q_PROPERTY(QString setting READ setting WRITE setSetting NOTIFY textChanged USER true)
public:
    explicit RichTextSetting(QWidget *parent = nullptr);

    QString setting() const;
    void setSetting(const QString &html);

private:
    QString m_stored;
};

/// A moment as a setting: none stays none until somebody chooses one.
class DateTimeSetting : public DateTimeField
{
    Q_OBJECT
    Q_PROPERTY(QDateTime setting READ setting WRITE setSetting USER true)
public:
    using DateTimeField::DateTimeField;

    QDateTime setting() const;
    void setSetting(const QDateTime &time);

private:
    QDateTime m_stored, m_shown;
};

/// What new tasks begin with.
class TaskDefaultPanel : public QWidget
{
    Q_OBJECT
public:
    explicit TaskDefaultPanel(QWidget *parent = nullptr);

private:
    QWidget *createGeneralPage();
    QWidget *createDescriptionPage();
    void startDateTimeChanged(const QDateTime &time);
    void endDateTimeChanged(const QDateTime &time);
    void unitChanged(int unit);
    void currentUnitChanged(int unit);

    DateTimeField *m_start, *m_end;
    DurationSpinBox *m_estimate;
    QComboBox *m_unit; ///< Hidden: the estimate shows its unit, this one stores it.
};
}
