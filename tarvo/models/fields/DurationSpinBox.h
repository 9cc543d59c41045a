// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "NumberField.h"

#include <QVariant>

namespace Mondrel
{
/**
 * An amount of time with its unit: "2.5d" or, as typed, "2.5 days".
 *
 * value() counts in unit(). A typed unit comes with its number as it stands;
 * setUnit() never changes the number either.
 */
class MONDRELMODELS_EXPORT DurationSpinBox : public NumberField
{
    Q_OBJECT
public:
    explicit DurationSpinBox(QWidget *parent = nullptr);

    int unit() const { return m_unit; }
    void setUnit(int unit);

    // What is typed in a smaller or larger unit is converted to the nearest one allowed.
    void setMinimumUnit(int unit);
    void setMaximumUnit(int unit);
    /// Factors between neighbouring units, the largest first; the last one is that of seconds and milliseconds.
    void setScales(const QList<double> &scales) { m_scales = scales; }

    /// What a text means while `unit()` is the unit, as number and unit; invalid if it means nothing.
    QVariant amountFromText(const QString &text) const;

Q_SIGNALS:
    void unitChanged(int unit);

protected:
    QString hint() const override;
    QString textFromValue(double value) const override;
    double valueFromText(const QString &text) const override;
    QValidator::State validate(QString &text, int &position) const override;

private:
    struct Typed {
        QValidator::State state = QValidator::Intermediate;
        double number = 0;
        int unit = 0;
    };
    Typed read(const QString &text) const;
    double factor(int largeUnit, int smallUnit) const;

    int m_unit;
    int m_usualUnit; ///< Of a typed number without one: that in which it was shown before.
    int m_minimumUnit, m_maximumUnit; ///< Large units have small numbers.
    QList<double> m_scales;
};
}
