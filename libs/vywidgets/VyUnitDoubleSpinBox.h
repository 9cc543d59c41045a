// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyUnit.h"
#include "vywidgets_export.h"

#include <QDoubleSpinBox>

/**
 * A length, shown and typed in the user's unit.
 *
 * Every number of the box is in points, the inherited ones too. Another unit
 * never changes the length, and neither does the rounding of what is shown.
 */
class VYWIDGETS_EXPORT VyUnitDoubleSpinBox : public QDoubleSpinBox
{
    Q_OBJECT
public:
    explicit VyUnitDoubleSpinBox(QWidget *parent = nullptr);

    void changeValue(double points) { setValue(points); }
    void setUnit(const VyUnit &unit);
    void setLineStep(double points) { setSingleStep(points); }

    /// As it is shown, without the unit's symbol.
    static QString lengthText(double points, const VyUnit &unit);

    QValidator::State validate(QString &text, int &position) const override;
    double valueFromText(const QString &text) const override;
    QString textFromValue(double points) const override;

private:
    VyUnit m_unit;
};
