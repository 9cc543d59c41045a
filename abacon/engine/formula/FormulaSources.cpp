// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FormulaSources.h"

#include "FormulaEvaluator.h"
#include "Function.h"
#include "MovableText.h"
#include "OdfFormula.h"
#include "Sheet.h"

#include <algorithm>

namespace Orvanta::Abacon
{
FormulaSources FormulaEvaluator::sources()
{
    FormulaSources sources;
    if (!m_formula.isValid()) {
        sources.dependsOnSheets = true; // for all that anybody knows
        return sources;
    }
    sources.ranges.reserve(m_program.codes.size() / 2);
    for (const Opcode &code : m_program.codes) {
        if (code.type == Opcode::Ref) {
            openCall(code);
            if (const auto &function = m_calls.last().function) {
                sources.isVolatile |= function->isVolatile();
                sources.dependsOnPlaces |= function->tellsPlaces();
                sources.dependsOnShownRows |= function->leavesOutRows();
                sources.readsUnnamedCells |= function->readsUnnamedCells();
                sources.changesByItself |= function->changesByItself();
            }
        } else if (code.type == Opcode::Function) {
            m_calls.removeLast();
        } else if (code.type == Opcode::Cell) {
            addCell(code, sources);
        } else if (code.type == Opcode::Range) {
            addRange(code, sources);
        } else if (code.type == Opcode::Span) { // what lies between is known only when it is calculated
            sources.isVolatile = sources.readsUnnamedCells = true;
        }
    }
    return sources;
}

std::optional<QVector<SourceColumns>> FormulaEvaluator::sourceColumns()
{
    QVector<SourceColumns> sources;
    if (!m_formula.isValid() || !m_formula.isMovable())
        return std::nullopt;
    const int row = m_formula.cell().row();
    for (const Opcode &code : m_program.codes) {
        if (code.type == Opcode::Ref) {
            openCall(code);
            const auto &function = m_calls.last().function;
            if (!function || function->isVolatile() || function->tellsPlaces() || function->leavesOutRows() || function->readsBeside() || function->readsUnnamedCells() || function->changesByItself())
                return std::nullopt;
        } else if (code.type == Opcode::Function) {
            m_calls.removeLast();
        } else if (code.type == Opcode::Span) {
            return std::nullopt;
        } else if (code.type == Opcode::Cell) {
            const Cell cell = cellOf(code);
            if (cell.isNull())
                return std::nullopt;
            const bool isFixed = m_program.constants.at(code.index + m_program.constants.at(code.index).isString() + 1).asInteger() < 0;
            const int line = isFixed ? cell.row() : cell.row() - row;
            sources.append({cell.sheet(), cell.column(), cell.column(), line, line, isFixed, isFixed});
        } else if (code.type == Opcode::Range) {
            const QString text = m_program.constants.at(code.index).asString();
            const bool isOther = text.contains('!');
            const bool isWhole = calculatesArrays(code) || (takesWhole(code.argument) && isArgument(code));
            const Region region = text.contains(':') && isWhole ? rangeRegion(code) : Region();
            if (!region.isValid() || !region.firstSheet() || !region.isContiguous())
                return std::nullopt;
            const QRect rect = region.firstRange();
            const Region written = isOther ? Region(text, m_map, m_formula.sheet()) : Region();
            const auto isFixed = [&](int corner) {
                if (!isOther)
                    return m_program.constants.at(code.index + 2 * corner + 2).asInteger() < 0;
                const Region::Element &cells = *written.begin();
                return cells.isColumn() || (corner == 0 ? cells.isTopFixed() : cells.isBottomFixed());
            };
            const bool topFixed = isFixed(0), bottomFixed = isFixed(1);
            sources.append({region.firstSheet(), rect.left(), rect.right(), topFixed ? rect.top() : rect.top() - row,
                            bottomFixed ? rect.bottom() : rect.bottom() - row, topFixed, bottomFixed});
        }
    }
    return sources;
}

void FormulaEvaluator::addCell(const Opcode &code, FormulaSources &sources)
{
    if (readsOnlyPlace(code))
        return;
    const Cell cell = cellOf(code);
    if (!cell.isNull())
        sources.ranges.append({cell.sheet(), readCells(code, QRect(cell.cellPosition(), cell.cellPosition()))});
    else if (m_program.constants.at(code.index).isString())
        sources.dependsOnSheets = true;
}

void FormulaEvaluator::addRange(const Opcode &code, FormulaSources &sources)
{
    const QString text = m_program.constants.at(code.index).asString();
    const bool isName = !text.contains(':');
    if (isName)
        sources.names.append(text.mid(text.lastIndexOf('!') + 1));
    if (readsOnlyPlace(code))
        return;

    Region region = rangeRegion(code);
    if (isName && !region.isValid() && mayFollowName()) {
        const FormulaSources more = FormulaEvaluator(namedFormula(text), *this).sources();
        sources.ranges += more.ranges;
        sources.names += more.names;
        sources.dependsOnSheets |= more.dependsOnSheets;
        sources.dependsOnPlaces |= more.dependsOnPlaces;
        sources.dependsOnShownRows |= more.dependsOnShownRows;
        sources.isVolatile |= more.isVolatile;
        sources.readsUnnamedCells |= more.readsUnnamedCells;
        sources.changesByItself |= more.changesByItself;
    }
    sources.dependsOnSheets |= !region.isContiguous() && (text.contains('!') || region.isValid()); // a name may stand for several sheets
    if (!region.isValid() || !region.firstSheet())
        return;
    if (!calculatesArrays(code) && !(takesWhole(code.argument) && isArgument(code))) {
        if (!isCombined(code)) // else only what two ranges have in common comes from there
            region = ownCell(region);
        sources.dependsOnPlaces = true;
    }
    for (const Region::Element &element : qAsConst(region))
        sources.ranges.append({element.sheet(), readCells(code, element.rect())});
}

/// The code that takes what this one puts on the stack; null if that is the result.
const Opcode *FormulaEvaluator::takerOf(const Opcode &code) const
{
    int above = 0; // what lies on it
    for (const Opcode *next = &code + 1; next != m_program.codes.constEnd(); ++next) {
        int taken = 2;
        switch (next->type) {
        case Opcode::Nop:
        case Opcode::Ref:
            continue;
        case Opcode::Load:
        case Opcode::Literal:
        case Opcode::Cell:
        case Opcode::Range:
            ++above;
            continue;
        case Opcode::Function:
            taken = int(next->index);
            break;
        case Opcode::Array:
            taken = int(m_program.constants.at(next->index).asInteger() * m_program.constants.at(next->index + 1).asInteger());
            break;
        case Opcode::Neg:
        case Opcode::Not:
            taken = 1;
            break;
        default:
            break;
        }
        if (above < taken)
            return next;
        above -= taken - 1;
    }
    return nullptr;
}

/// Whether an operator makes another reference of it.
bool FormulaEvaluator::isCombined(const Opcode &code) const
{
    const Opcode *const taker = takerOf(code);
    return taker && (taker->type == Opcode::Union || taker->type == Opcode::Intersect || taker->type == Opcode::Span);
}

/// Whether what a code puts on the stack goes to a function as it is, and not to an operator.
bool FormulaEvaluator::isArgument(const Opcode &code) const
{
    const Opcode *const taker = takerOf(code);
    return !taker || taker->type == Opcode::Function || isCombined(code);
}

QRect FormulaEvaluator::readCells(const Opcode &code, const QRect &rect)
{
    if (m_calls.isEmpty() || !m_calls.last().function || !m_calls.last().function->readsBeside())
        return rect;
    QSize &checkedCells = m_calls.last().checkedCells;
    if (code.argument == 0)
        checkedCells = rect.size();
    return code.argument == 2 && !checkedCells.isEmpty() ? QRect(rect.topLeft(), checkedCells) & QRect(1, 1, lastColumn, lastRow) : rect;
}

bool FormulaEvaluator::readsOnlyPlace(const Opcode &code) const
{
    return !m_calls.isEmpty() && m_calls.last().function && m_calls.last().function->takesPlace(code.argument);
}

FormulaSources Formula::sources() const
{
    if (!d->isOdf || d->isShared)
        return FormulaEvaluator(*this).sources();
    const MovableText text = textInFile();
    if (text.hasOnlyCells() && text.isMovable()) {
        FormulaSources sources;
        sources.ranges.reserve(int(text.corners().size()));
        for (const CellLabel &corner : references(text))
            sources.ranges.append({m_sheet, QRect(corner.column, corner.row, 1, 1)});
        return sources;
    }
    // After loading all formulas are asked, and few will be calculated: only those shall keep their program.
    Formula passing(*this);
    passing.d.detach();
    const FormulaSources sources = FormulaEvaluator(passing).sources();
    if (passing.d->valid && d->inFile == Private::UnknownInFile)
        d->inFile = Private::ValidInFile;
    return sources;
}

std::optional<QVector<SourceColumns>> Formula::sourceColumns() const
{
    return FormulaEvaluator(*this).sourceColumns();
}

bool Formula::isVolatile() const
{
    if (d->isOdf && !Odf::mayBeVolatile(d->expression.text()))
        return false;
    // What only reads cells and ranges needs no look at functions and names.
    const auto mayBeVolatile = [this](const Opcode &code) {
        return code.type == Opcode::Ref || code.type == Opcode::Span || (code.type == Opcode::Range && !d->constants.at(code.index).asString().contains(':'));
    };
    return isValid() && std::any_of(d->codes.begin(), d->codes.end(), mayBeVolatile) && sources().isVolatile;
}

bool Formula::lacksOtherDocument() const
{
    return isValid() && d->readsOtherDocuments && sources().dependsOnSheets;
}
}
