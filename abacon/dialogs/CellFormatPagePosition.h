// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FormatPage.h"

// Declares the page that sets alignment, text options, rotation, merging, indent and cell size.
// Style values go out through writeTo(); the merge state and the two sizes have getters of their
// own, because writeTo() leaves them out.
class QButtonGroup;
class QCheckBox;
class QGridLayout;
class QGroupBox;
class QSlider;
class QSpinBox;
class VyUnitDoubleSpinBox;

namespace Orvanta::Abacon
{
/// Where the content sits in its cell, how it is turned, and how large the cells are.
class CellFormatPagePosition : public FormatPage
{
    Q_OBJECT
public:
    explicit CellFormatPagePosition(CellFormatDialog *dialog);
    void writeTo(Style &changes) const override;

    bool mergeCellsChecked() const;
    double chosenRowHeight() const;
    double chosenColumnWidth() const;

    /// Angles are stored clockwise and shown counter-clockwise; files write −45° as 315°.
    static int shownAngle(int stored);

private:
    // One dimension of the cells, made by addSize(). The widgets belong to the group box whose
    // layout holds them, so copying the struct copies just the pointers.
    struct SizeBox {
        VyUnitDoubleSpinBox *box;
        QCheckBox *isDefault;
        double defaultSize;
        // The default while its box is ticked, else the number entered.
        double size() const;
    };

    QGroupBox *buildAlignment(const QString &title, QButtonGroup *group, const QList<QPair<const char *, QString>> &choices, Style::Key key);
    QGroupBox *buildTextOptions();
    QGroupBox *buildRotation();
    QGroupBox *buildMerge();
    QGroupBox *buildIndent();
    QGroupBox *buildSize();
    SizeBox addSize(QGridLayout *grid, const QString &label, const QString &defaultText, const char *name, double size, double defaultSize);
    void chooseTextOption(QCheckBox *chosen);
    void updateEnabled();

    QButtonGroup *m_horizontal;
    QButtonGroup *m_vertical;
    QCheckBox *m_wrap;
    QCheckBox *m_verticalText;
    QCheckBox *m_shrink;
    QSlider *m_slider;
    QSpinBox *m_angle;
    VyUnitDoubleSpinBox *m_indent;
    QCheckBox *m_merge;
    SizeBox m_width;
    SizeBox m_height;
};
}
