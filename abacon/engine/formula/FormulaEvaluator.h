// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FormulaPrivate.h"
#include "FormulaSources.h"
#include "Map.h"
#include "Region.h"
#include "ValueCalc.h"

#include <memory>
#include <optional>
#include <QHash>
#include <QSize>
#include <vector>

namespace Orvanta::Abacon
{
class Function;
struct FuncExtra;
class Sheet;
class ValueConverter;

/**
 * Runs a compiled formula.
 *
 * An ordinary cell shows one value, so a range that meets an operator or a parameter for one value stands for its
 * cell in the formula's row or column. In array formulas, and in arguments of functions that ask for it, it stands
 * for all its cells and everything is calculated element by element.
 */
class FormulaEvaluator
{
public:
    using CellValues = QHash<Cell, Value>;

    /// Single cells that have a value in `values` are not read.
    explicit FormulaEvaluator(const Formula &formula, const CellIndirection *indirections = nullptr, const CellValues *values = nullptr);

    /// Another cell with the same formula.
    void moveTo(const Formula &formula);
    const void *program() const { return m_formula.program(); }
    /// To be called when what it reads may have changed: it reads a range that comes again only once.
    void forgetRanges() { m_readRanges.clear(); }

    Value result();
    /// See Formula::evalCondition().
    Value conditionResult();
    /// The cells that it has read and no reference names, but only the calculation finds out: OFFSET, INDIRECT.
    const QVector<SheetRange> &foundSources() const { return *m_foundSources; }
    /// foundSources() are then all cells that it reads. Those may be fewer than it names.
    void noteAllSources() { m_notesAll = true; }

    /// Goes through the formula without calculating it.
    FormulaSources sources();
    std::optional<QVector<SourceColumns>> sourceColumns();

private:
    /// For what a name in the outer formula stands for.
    FormulaEvaluator(const Formula &formula, FormulaEvaluator &outer);

    struct Reference {
        Region region;
        bool isRead = true; // the cells of a range are read only when all are needed
        QVector<Region> places{}; // of each element, where a function answered several references
        bool isFound = false; // nobody could tell from the formula which one this would be
    };
    struct Operand {
        Value value;
        std::shared_ptr<Reference> reference{}; // null for most

        Operand() = default;
        Operand(const Value &value)
            : value(value) { }
        Operand(const Value &value, Reference &&reference)
            : value(value), reference(std::make_shared<Reference>(std::move(reference))) { }
        Region region() const { return reference ? reference->region : Region(); }
        Region takeRegion() { return reference && reference.use_count() == 1 ? std::move(reference->region) : region(); }
        bool isFound() const { return reference && reference->isFound; }
    };
    struct Call {
        QSharedPointer<Function> function; // null when unknown
        bool isArray; // stands itself where arrays are calculated
        bool isWhole; // its result is taken whole
        QSize checkedCells{}; // the range in which SUMIF looks
        QVector<int> sourcesBefore{}; // each of its arguments, if they are noted
    };

    Operand operand();
    void findNeededReferences();
    bool choosesWhatItFinds() const;
    void run(const Opcode &code);
    void pushCell(const Opcode &code);
    bool addToUnion(const Cell &cell);
    void pushRange(const Opcode &code);
    void pushArray(int columns, int rows);
    void openCall(const Opcode &code);
    void callFunction(int count);
    void combineRegions(Opcode::Type type);

    Cell cellOf(const Opcode &code) const;
    Region rangeRegion(const Opcode &code) const;
    QPoint place(int constant) const;
    Sheet *otherSheet(const QString &name) const;
    Region otherRegion(const QString &text) const;
    Region nameRegion(const QString &name) const;
    Formula namedFormula(const QString &name) const;
    bool mayFollowName();
    Operand namedOperand(const QString &name);
    Region ownCell(const Region &region) const;
    Value cellValue(const Cell &cell) const;
    Value rangeValue(Sheet *sheet, QRect rect) const;
    Value readValues(Sheet *sheet, const QRect &rect) const;
    Value wholeValue(const Region &region) const;
    Value valueOf(const Operand &operand, bool whole) const;
    void forgetUnread(const QVector<int> &sourcesBefore, const FuncExtra &read);
    void noteSources(const Operand &operand, bool whole, QVector<SheetRange> *sources) const;
    Operand takeOperand();
    Value takeValue(bool whole);

    void addCell(const Opcode &code, FormulaSources &sources);
    void addRange(const Opcode &code, FormulaSources &sources);
    QRect readCells(const Opcode &code, const QRect &rect);
    bool readsOnlyPlace(const Opcode &code) const;
    bool isArrayFormula() const;
    bool calculatesArrays(const Opcode &code) const;
    bool takesWhole(int argument) const;
    const Opcode *takerOf(const Opcode &code) const;
    bool isCombined(const Opcode &code) const;
    bool isArgument(const Opcode &code) const;

    template<typename Operation> void applyToOne(const Opcode &code, Operation operation);
    template<typename Operation> void applyToTwo(const Opcode &code, Operation operation);
    bool isReadable(const Value &value) const;
    void calculate(const Opcode &code, ValueCalc::ArrayFunction function);
    void compare(const Opcode &code);
    void concatenate(const Opcode &code);

    Formula m_formula;
    const Formula::Private &m_program;
    QPoint m_offset; // from the cell for which it is written
    const CellIndirection *const m_indirections;
    const CellValues *const m_values;
    const std::unique_ptr<Map> m_ownMap; // for a formula without a sheet
    Map *const m_map;
    ValueCalc *const m_calc;
    ValueConverter *const m_converter;
    mutable std::optional<bool> m_isArrayFormula; // once somebody has asked
    std::vector<bool> m_needsReference; // for each code that reads a cell, whether more than its value counts
    bool m_isCondition = false;
    bool m_notesAll = false; // that it reads, not only what no reference names
    bool m_notesArguments = false; // in which one it has found them
    int m_nameDepth = 0; // of names that stand for formulas with names
    int m_ownFollowedNames = 0;
    int *const m_followedNames = &m_ownFollowedNames; // in the formula of the cell and all that its names stand for
    QVector<SheetRange> m_ownFoundSources;
    QVector<SheetRange> *const m_foundSources = &m_ownFoundSources;
    std::vector<Operand> m_stack;
    bool m_isInUnion = false; ///< the last cell, without being on the stack
    QVector<Call> m_calls;
    QHash<quint32, QSharedPointer<Function>> m_functions; // by the constant that names them
    mutable QPair<QString, Sheet *> m_otherSheet{}; // the one that was named last, with its name as it is written
    mutable QHash<QString, Region> m_otherRegions; // as they are written, with names of sheets
    mutable std::vector<std::pair<SheetRange, Value>> m_readRanges; // the last ones
};

inline QPoint FormulaEvaluator::place(int constant) const
{
    const auto line = [&](int index, int distance) {
        const int line = int(m_program.constants.at(index).asInteger());
        return line < 0 ? -line : line + distance;
    };
    return QPoint(line(constant, m_offset.x()), line(constant + 1, m_offset.y()));
}

/// Null if it isn't there.
inline Cell FormulaEvaluator::cellOf(const Opcode &code) const
{
    const Value &name = m_program.constants.at(code.index);
    const bool isElsewhere = name.isString();
    Sheet *const sheet = isElsewhere ? otherSheet(name.asString()) : m_formula.sheet();
    const QPoint position = place(int(code.index) + isElsewhere);
    return sheet && Region::isValid(position) ? Cell(sheet, position) : Cell();
}
}
