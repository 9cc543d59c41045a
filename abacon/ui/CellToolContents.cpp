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
#include <Map.h>
#include <Sheet.h>

#include <VyAsk.h>
#include <VyCanvasBase.h>

#include <KLocalizedString>

#include <QTextDocument>
#include <QTextBlock>

using namespace Orvanta::Abacon;

void CellToolBase::clearAll()
{
    run(std::make_unique<DeleteCommand>());
}

void CellToolBase::clearContents()
{
    if (holdsNothing(Sheet::TestText))
        return;
    auto command = std::make_unique<DataManipulator>();
    command->setParsing(true);
    command->setValue(Value(QString()));
    run(std::move(command), i18nc("(qtundo-format)", "Clear Text"));
}

/// What is being typed is no content yet.
bool CellToolBase::holdsNothing(int type) const
{
    const Region marked = cellSelection()->marked();
    return marked.firstSheet()->areaIsEmpty(marked, Sheet::TestType(type));
}

void CellToolBase::deleteSelection()
{
    clearContents();
}

void CellToolBase::clearComment()
{
    auto command = std::make_unique<CommentCommand>();
    command->setComment(QString());
    if (!holdsNothing(Sheet::TestComment))
        run(std::move(command));
}

void CellToolBase::clearConditionalStyles()
{
    auto command = std::make_unique<CondtionCommand>();
    command->setConditionList({});
    if (!holdsNothing(Sheet::TestConditions))
        run(std::move(command));
}

void CellToolBase::clearValidity()
{
    auto command = std::make_unique<ValidityCommand>();
    command->setValidity(Validity());
    if (!holdsNothing(Sheet::TestValidity))
        run(std::move(command));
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
    const Cell cell = cellSelection()->cursorCell();
    if (isRestricted() || !hasLink(cell))
        return;
    carryOut(std::make_unique<LinkCommand>(cell, QString(), QString()), cell.sheet()->map());
    cellSelection()->emitModified();
}

void CellToolBase::autoFilter()
{
    run(std::make_unique<AutoFilterCommand>());
}

void CellToolBase::fillLeft()
{
    auto command = std::make_unique<FillManipulator>();
    command->setDirection(FillManipulator::Left);
    run(std::move(command));
}

void CellToolBase::fillRight()
{
    auto command = std::make_unique<FillManipulator>();
    command->setDirection(FillManipulator::Right);
    run(std::move(command));
}

void CellToolBase::fillUp()
{
    auto command = std::make_unique<FillManipulator>();
    command->setDirection(FillManipulator::Up);
    run(std::move(command));
}

void CellToolBase::fillDown()
{
    auto command = std::make_unique<FillManipulator>();
    command->setDirection(FillManipulator::Down);
    run(std::move(command));
}

void CellToolBase::sort(Qt::SortOrder order)
{
    const Region marked = cellSelection()->marked();
    if (marked.isSingular()) {
        VyAsk::tell(VyAsk::Error, i18n("You must select multiple cells."), canvas()->canvasWidget());
        return;
    }
    auto command = std::make_unique<SortManipulator>();
    const QRect range = Region::normalized(marked.lastRange());
    command->setSortRows(!marked.isRowSelected() && range.height() > 1);
    command->addCriterion(0, order, Qt::CaseInsensitive);
    run(std::move(command));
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
    enterFormula();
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
    enterFormula();
    (new SpellCheckCommand(cellSelection()->marked(), canvas()))->start();
}
