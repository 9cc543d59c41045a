// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>

namespace Orvanta::Abacon
{
/// How a sheet is shown and calculated; copied as a whole.
struct SheetDisplay {
    Qt::LayoutDirection layoutDirection = Qt::LeftToRight;
    bool showGrid = true;
    bool showFormula = false;
    bool showFormulaIndicator = false;
    bool showCommentIndicator = true;
    bool autoCalc = true;
    bool lcMode = false;
    bool showColumnNumber = false;
    bool hideZero = false;
    bool firstLetterUpper = false;
    bool showPageBorders = false;
    QColor tabColor; ///< invalid if nobody chose one
};
}
