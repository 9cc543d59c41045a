// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FormatPage.h"

#include <array>

// Declares the dialog page for border lines, whose state is one Side record for each of the
// dialog's borders. Results leave by two routes: writeTo() fills a Style, and writeInnerLines()
// works on a StyleCommand. Both are const, so neither can alter the records in m_sides.
class KColorButton;
class QButtonGroup;
class QCheckBox;
class QComboBox;
class QPushButton;

namespace Orvanta::Abacon
{
class BorderPreview;
class PatternSelect;
class StyleCommand;

/// The lines around the cells, between them and across them.
class CellFormatPageBorder : public FormatPage
{
    Q_OBJECT
public:
    explicit CellFormatPageBorder(CellFormatDialog *dialog);
    void writeTo(Style &changes) const override;
    void writeInnerLines(StyleCommand &command) const;

private:
    using Border = CellFormatDialog::Border;
    struct Side {
        QPushButton *button = nullptr;
        // A side starts without a line until a pen is assigned.
        QPen pen = Qt::NoPen;
        bool isMixed = false;
        bool isChanged = false;
    };

    QWidget *buildBorders();
    QWidget *buildPresets();
    QWidget *buildPatterns();
    void fill();

    void setSide(Border border, bool on);
    void preselect(std::initializer_list<Border> borders);
    void removeAll();
    void press(Border border);
    void chooseSample();
    void chooseCustomPattern();
    void customize(bool on);
    void chooseColor(const QColor &color);
    void showSides();

    std::array<Side, CellFormatDialog::BorderCount> m_sides;
    // None of these pointers has an initial value, so each must be assigned before anything reads
    // it.
    BorderPreview *m_area;
    QButtonGroup *m_samples;
    PatternSelect *m_current;
    QCheckBox *m_customize;
    QComboBox *m_style;
    QComboBox *m_width;
    KColorButton *m_color;
};
}
