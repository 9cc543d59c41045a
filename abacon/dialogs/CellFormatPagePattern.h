// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FormatPage.h"

class KColorButton;
class QButtonGroup;

namespace Orvanta::Abacon
{
class PatternSelect;

/// The background of cells: a colour, and a pattern over it.
class CellFormatPagePattern : public FormatPage
{
    Q_OBJECT
public:
    explicit CellFormatPagePattern(CellFormatDialog *dialog);
    void writeTo(Style &changes) const override;

public Q_SLOTS:
    void slotNotAnyColor();

private:
    void showPreview();

    QButtonGroup *m_samples;
    PatternSelect *m_preview;
    KColorButton *m_patternColor;
    KColorButton *m_backgroundColor;
};
}
