// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyUndoCommand.h>

#include <Qt>

namespace Orvanta::Abacon
{
class Sheet;

/// Changes how a sheet is shown and calculated. What nobody sets stays.
class ABACONCOMMON_EXPORT SheetPropertiesCommand : public VyUndoCommand
{
public:
    explicit SheetPropertiesCommand(Sheet *sheet);

    void setLayoutDirection(Qt::LayoutDirection direction) { m_new.layoutDirection = direction; }
    void setAutoCalculationEnabled(bool on) { m_new.autoCalculationEnabled = on; }
    void setShowGrid(bool on) { m_new.showGrid = on; }
    void setShowPageBorders(bool on) { m_new.showPageBorders = on; }
    void setShowFormula(bool on) { m_new.showFormula = on; }
    void setHideZero(bool on) { m_new.hideZero = on; }
    void setShowFormulaIndicator(bool on) { m_new.showFormulaIndicator = on; }
    void setShowCommentIndicator(bool on) { m_new.showCommentIndicator = on; }
    void setShowColumnNumber(bool on) { m_new.showColumnNumber = on; }
    void setLcMode(bool on) { m_new.lcMode = on; }
    void setFirstLetterUpper(bool on) { m_new.firstLetterUpper = on; }

    void redo() override;
    void undo() override;

private:
    struct Properties {
        Qt::LayoutDirection layoutDirection;
        bool autoCalculationEnabled;
        bool showGrid;
        bool showPageBorders;
        bool showFormula;
        bool hideZero;
        bool showFormulaIndicator;
        bool showCommentIndicator;
        bool showColumnNumber;
        bool lcMode;
        bool firstLetterUpper;
    };
    void apply(const Properties &properties);

    Sheet *const m_sheet;
    const Properties m_old;
    Properties m_new;
};
}
