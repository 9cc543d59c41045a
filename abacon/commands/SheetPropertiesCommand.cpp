// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SheetPropertiesCommand.h"

#include <Damages.h>
#include <Map.h>
#include <Sheet.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

SheetPropertiesCommand::SheetPropertiesCommand(Sheet *sheet)
    : VyUndoCommand(i18nc("(qtundo-format)", "Change Sheet Properties"))
    , m_sheet(sheet)
    , m_old{sheet->layoutDirection(), sheet->isAutoCalculationEnabled(), sheet->getShowGrid(), sheet->isShowPageBorders(),
            sheet->getShowFormula(), sheet->getHideZero(), sheet->getShowFormulaIndicator(), sheet->getShowCommentIndicator(),
            sheet->getShowColumnNumber(), sheet->getLcMode(), sheet->getFirstLetterUpper()}
    , m_new(m_old)
{
}

void SheetPropertiesCommand::apply(const Properties &properties)
{
    m_sheet->setLayoutDirection(properties.layoutDirection);
    m_sheet->setAutoCalculationEnabled(properties.autoCalculationEnabled);
    m_sheet->setShowGrid(properties.showGrid);
    m_sheet->setShowPageBorders(properties.showPageBorders);
    m_sheet->setShowFormula(properties.showFormula);
    m_sheet->setHideZero(properties.hideZero);
    m_sheet->setShowFormulaIndicator(properties.showFormulaIndicator);
    m_sheet->setShowCommentIndicator(properties.showCommentIndicator);
    m_sheet->setShowColumnNumber(properties.showColumnNumber);
    m_sheet->setLcMode(properties.lcMode);
    m_sheet->setFirstLetterUpper(properties.firstLetterUpper);
    m_sheet->map()->addDamage(new SheetDamage(m_sheet, SheetDamage::Properties));
}

void SheetPropertiesCommand::redo()
{
    apply(m_new);
}

void SheetPropertiesCommand::undo()
{
    apply(m_old);
}
