// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <SheetDisplay.h>
#include <VyUndoCommand.h>

namespace Orvanta::Abacon
{
class Sheet;

/// Changes how a sheet is shown and calculated. What nobody sets stays.
class ABACONCOMMON_EXPORT SheetPropertiesCommand : public VyUndoCommand
{
public:
    explicit SheetPropertiesCommand(Sheet *sheet);

    void setLayoutDirection(Qt::LayoutDirection direction) { m_new.layoutDirection = direction; }
    void setAutoCalculationEnabled(bool on) { m_new.autoCalc = on; }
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
    Sheet *const m_sheet;
    const SheetDisplay m_old;
    SheetDisplay m_new;
};
}
