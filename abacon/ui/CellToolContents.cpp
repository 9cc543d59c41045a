// SPDX-License-Identifier: LGPL-2.0-or-later
// What the cell tool does to the contents of cells.
#include "CellToolBasePrivate.h"

#include "AutoFilterCommand.h"
#include "CommentCommand.h"
#include "CondtionCommand.h"
#include "DataManipulator.h"
#include "DeleteCommand.h"
#include "FillManipulator.h"
#include "LinkCommand.h"
#include "SortManipulator.h"
#include "SpellCheckCommand.h"
#include "ValidityCommand.h"

#include <Cell.h>
#include <Sheet.h>

#include <VyAsk.h>
#include <VyCanvasBase.h>

#include <KLocalizedString>

#include <QTextDocument>
#include <QTextBlock>

using namespace Orvanta::Abacon;

void CellToolBase::clearAll()
{
    run(begin<DeleteCommand>());
}

void CellToolBase::clearContents()
{
    finishPicking();
    if (cellSelection()->activeSheet()->areaIsEmpty(*cellSelection(), Sheet::TestText))
        return;
    auto *const command = begin<DataManipulator>(i18nc("(qtundo-format)", "Clear Text"));
    command->setParsing(true);
    command->setValue(Value(QString()));
    run(command);
}

void CellToolBase::deleteSelection()
{
    clearContents();
}

void CellToolBase::clearComment()
{
    finishPicking();
    if (cellSelection()->activeSheet()->areaIsEmpty(*cellSelection(), Sheet::TestComment))
        return;
    auto *const command = begin<CommentCommand>();
    command->setComment(QString());
    run(command);
}

void CellToolBase::clearConditionalStyles()
{
    finishPicking();
    if (cellSelection()->activeSheet()->areaIsEmpty(*cellSelection(), Sheet::TestConditions))
        return;
    auto *const command = begin<CondtionCommand>();
    command->setConditionList({});
    run(command);
}

void CellToolBase::clearValidity()
{
    finishPicking();
    if (cellSelection()->activeSheet()->areaIsEmpty(*cellSelection(), Sheet::TestValidity))
        return;
    auto *const command = begin<ValidityCommand>();
    command->setValidity(Validity());
    run(command);
}

/// Formatted text may hold links of its own.
static bool hasLink(const Cell &cell)
{
    if (!cell.link().isEmpty())
        return true;
    if (!cell.richText())
        return false;
    for (QTextBlock block = cell.richText()->begin(); block.isValid(); block = block.next()) {
        for (auto fragment = block.begin(); !fragment.atEnd(); ++fragment) {
            if (fragment.fragment().charFormat().isAnchor())
                return true;
        }
    }
    return false;
}

void CellToolBase::clearHyperlink()
{
    finishPicking();
    const Cell cell = Cell(cellSelection()->activeSheet(), cellSelection()->cursor()).masterCell();
    if (isRestricted() || !hasLink(cell))
        return;
    canvas()->addCommand(new LinkCommand(cell, QString(), QString()));
    cellSelection()->emitModified();
}

void CellToolBase::autoFilter()
{
    run(begin<AutoFilterCommand>());
}

void CellToolBase::fillLeft()
{
    auto *const command = begin<FillManipulator>();
    command->setDirection(FillManipulator::Left);
    run(command);
}

void CellToolBase::fillRight()
{
    auto *const command = begin<FillManipulator>();
    command->setDirection(FillManipulator::Right);
    run(command);
}

void CellToolBase::fillUp()
{
    auto *const command = begin<FillManipulator>();
    command->setDirection(FillManipulator::Up);
    run(command);
}

void CellToolBase::fillDown()
{
    auto *const command = begin<FillManipulator>();
    command->setDirection(FillManipulator::Down);
    run(command);
}

void CellToolBase::sort(Qt::SortOrder order)
{
    finishPicking();
    if (cellSelection()->isSingular()) {
        VyAsk::tell(VyAsk::Error, i18n("You must select multiple cells."), canvas()->canvasWidget());
        return;
    }
    auto *const command = begin<SortManipulator>();
    const QRect range = Region::normalized(cellSelection()->lastRange());
    command->setSortRows(!cellSelection()->isRowSelected() && range.height() > 1);
    command->addCriterion(0, order, Qt::CaseInsensitive);
    run(command);
}

void CellToolBase::sortInc()
{
    sort(Qt::AscendingOrder);
}

void CellToolBase::sortDec()
{
    sort(Qt::DescendingOrder);
}

void CellToolBase::selectAll()
{
    finishPicking();
    cellSelection()->selectAll();
}

void CellToolBase::edit()
{
    if (!d->editor) {
        createEditor(false);
        return;
    }
    const bool toBar = d->externalEditor && d->editor->hasFocus();
    d->lastEditorWithFocus = toBar ? FormulaBarEditor : InCellEditor;
    QWidget *const next = toBar ? static_cast<QWidget *>(d->externalEditor) : d->editor;
    next->setFocus(Qt::OtherFocusReason);
}

void CellToolBase::spellCheck()
{
    finishPicking();
    (new SpellCheckCommand(selectedCells(*cellSelection()), canvas()))->start();
}
