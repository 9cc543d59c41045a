// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FormatPage.h"

#include <Format.h>

// Declares the dialog page that chooses the number format of cells. The checked button gives the
// Kind, the row in the list refines it, and formatType() joins both into one Format::Type. Changes
// by the user lead to showPreview(), which shows a sample style filled by writeTo().
class QButtonGroup;
class QComboBox;
class QLabel;
class QLineEdit;
class QListWidget;
class QSpinBox;

namespace Orvanta::Abacon
{
/// How the value of a cell is written: as a number, an amount of money, a date and so on.
class CellFormatPageFloat : public FormatPage
{
    Q_OBJECT
public:
    explicit CellFormatPageFloat(CellFormatDialog *dialog);
    void writeTo(Style &changes) const override;

private:
    // The values serve as button ids and grid positions, so their order must match the table in
    // buildKinds().
    enum Kind {
        Generic,
        Number,
        Percent,
        Money,
        Scientific,
        Fraction,
        Date,
        Time,
        DateTime,
        Text,
        Custom,
    };
    static Kind kindOf(Format::Type type);

    QWidget *buildKinds();
    QWidget *buildDetails();
    void fill();
    void connectControls();

    Kind kind() const;
    Format::Type formatType() const;
    void chooseKind();
    void showKind();
    void fillList();
    void showPreview();
    Currency currency() const;

    QButtonGroup *m_kinds;
    QLineEdit *m_customFormat;
    QListWidget *m_list;
    QLabel *m_preview;
    QLineEdit *m_prefix;
    QLineEdit *m_postfix;
    QSpinBox *m_precision;
    QComboBox *m_sign;
    QLabel *m_currencyLabel;
    QComboBox *m_currency;
};
}
