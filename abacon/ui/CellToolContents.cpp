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

void CellToolBase::clearAll() { run(std::make_unique<DeleteCommand>()); }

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

void CellToolBase::deleteSelection() { clearContents(); }

void CellToolBase::clearComment()
{
    if (!holdsNothing(Sheet::TestComment))
        run(with<CommentCommand>(&CommentCommand::setComment, QString()));
}

void CellToolBase::clearConditionalStyles()
{
    if (!holdsNothing(Sheet::TestConditions))
        run(with<CondtionCommand>(&CondtionCommand::setConditionList, ConditionalList()));
}

void CellToolBase::clearValidity()
{
    if (!holdsNothing(Sheet::TestValidity))
        run(with<ValidityCommand>(&ValidityCommand::setValidity, Validity()));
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

void CellToolBase::autoFilter() { run(std::make_unique<AutoFilterCommand>()); }
void CellToolBase::fillLeft() { run(with<FillManipulator>(&FillManipulator::setDirection, FillManipulator::Left)); }
void CellToolBase::fillRight() { run(with<FillManipulator>(&FillManipulator::setDirection, FillManipulator::Right)); }
void CellToolBase::fillUp() { run(with<FillManipulator>(&FillManipulator::setDirection, FillManipulator::Up)); }
void CellToolBase::fillDown() { run(with<FillManipulator>(&FillManipulator::setDirection, FillManipulator::Down)); }

/// The range with the filled columns on both sides.
static QRect withNeighbours(const Sheet *sheet, QRect range)
{
    const auto isFilled = [&](int column) {
        return column >= 1 && column <= lastColumn && !sheet->areaIsEmpty(Region(QRect(column, range.top(), 1, range.height())));
    };
    while (isFilled(range.left() - 1))
        range.setLeft(range.left() - 1);
    while (isFilled(range.right() + 1))
        range.setRight(range.right() + 1);
    return range;
}

void CellToolBase::sort(Qt::SortOrder order)
{
    enterAll();
    const Region marked = cellSelection()->marked();
    if (marked.isSingular()) {
        VyAsk::tell(VyAsk::Error, i18n("You must select multiple cells."), canvas()->canvasWidget());
        return;
    }
    Sheet *const sheet = marked.firstSheet();
    const QRect key = Region::normalized(marked.lastRange());
    const bool sortsRows = (marked.isAllSelected() || !marked.isRowSelected()) && key.height() > 1;
    const QRect records = key.width() == 1 ? withNeighbours(sheet, key) : key;
    QRect range = key;
    if (records != key) {
        VyAsk::Question question{VyAsk::YesNoCancel, i18n("The cells beside the selected column are filled, too. Sort them along with it?"), i18n("Sort")};
        question.parent = canvas()->canvasWidget();
        const VyAsk::Button answer = VyAsk::ask(question).button;
        if (answer == VyAsk::Cancel)
            return;
        range = answer == VyAsk::Yes ? records : key;
    }
    auto command = std::make_unique<SortManipulator>();
    command->setSortRows(sortsRows);
    command->setSkipFirst(SortManipulator::hasHeader(sheet, range, sortsRows));
    command->addCriterion(sortsRows ? key.left() - range.left() : 0, order, Qt::CaseInsensitive);
    carryOut(std::move(command), range == key ? marked : Region(range, sheet));
    cellSelection()->emitModified();
}

void CellToolBase::sortInc() { sort(Qt::AscendingOrder); }
void CellToolBase::sortDec() { sort(Qt::DescendingOrder); }

void CellToolBase::selectAll()
{
    enterFormula();
    cellSelection()->selectAll();
}

void CellToolBase::edit()
{
    if (!d->field) {
        createEditor(false);
        return;
    }
    const bool toBar = d->externalEditor && d->field->hasFocus();
    d->lastEditorWithFocus = toBar ? FormulaBarEditor : InCellEditor;
    QWidget *const next = toBar ? static_cast<QWidget *>(d->externalEditor) : d->field;
    next->setFocus(Qt::OtherFocusReason);
}

void CellToolBase::spellCheck()
{
    enterFormula();
    (new SpellCheckCommand(cellSelection()->marked(), canvas()))->start();
}
