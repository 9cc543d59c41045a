// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FormatPage.h"

// Declares a page of the cell format dialog that keeps pointers to its font and colour controls
// and hands the user's choices to a Style through writeTo(), a const method that leaves these
// pointers alone.
class KColorButton;
class QCheckBox;
class QComboBox;
class QLineEdit;
class QListWidget;

namespace Orvanta::Abacon
{
/// Font and text colour, with a sample.
class CellFormatPageFont : public FormatPage
{
    Q_OBJECT
public:
    explicit CellFormatPageFont(CellFormatDialog *dialog);
    void writeTo(Style &changes) const override;

private:
    void build();
    void fill();
    void connectControls();
    void showSample();

    QListWidget *m_family;
    QComboBox *m_style;
    QComboBox *m_size;
    QComboBox *m_weight;
    KColorButton *m_color;
    QCheckBox *m_underline;
    QCheckBox *m_strike;
    QLineEdit *m_sample;
};
}
