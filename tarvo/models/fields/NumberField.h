// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelmodels_export.h"

#include <QDoubleSpinBox>

#include <optional>

namespace Mondrel
{
/**
 * A number, and buttons to change it.
 *
 * A plain spin box swallows each key that doesn't fit, and so makes 15 of "1,5".
 * This one takes them all. It shows two decimals, or as many as the number has.
 */
class MONDRELMODELS_EXPORT NumberField : public QDoubleSpinBox
{
    Q_OBJECT
public:
    explicit NumberField(QWidget *parent = nullptr);
    NumberField(double minimum, double maximum, int decimals, QWidget *parent = nullptr);

    void fitIntoCell(); ///< A frame would take away the lowest pixels of the digits.
    bool isTyped() const { return m_isTyped; } ///< By somebody who may mean the number that was there.

protected:
    virtual QString hint() const; ///< What can be typed.
    bool isInRange(double number) const;

    QString textFromValue(double value) const override;
    double valueFromText(const QString &text) const override;
    QValidator::State validate(QString &text, int &position) const override;
    void keyPressEvent(QKeyEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    std::optional<double> numberIn(QString text) const;

    bool m_isTyped = false;
};
}
