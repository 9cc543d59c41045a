// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractRegionCommand.h"

#include <Format.h>

namespace Orvanta::Abacon
{
class Cell;
class Formula;
class Value;

/// Writes contents, cell by cell. Covered cells of a merged area write to its master, unless that lies in the range, too.
class ABACONCOMMON_EXPORT AbstractDataManipulator : public AbstractRegionCommand
{
public:
    explicit AbstractDataManipulator(VyUndoCommand *parent = nullptr);

    /// In place of a format: the cell keeps the one that it has.
    static constexpr Format::Type anyFormat = Format::Type(400);

    /// Gives the cell a value with the text that belongs to it, and no formula.
    static void write(Cell &cell, const Value &value);
    /// Gives the cell a formula that is made for it: see Formula::copiedTo().
    static void write(Cell &cell, const Formula &formula);
    /// That text.
    static QString inputFor(const Value &value, const Map *map);

protected:
    bool process(Element *element) override;
    /// What a cell gets. With `*parse` the value is a text to be read as if typed.
    virtual Value newValue(Element *element, int column, int row, bool *parse, Format::Type *formatType) = 0;
    virtual bool wantChange(Element *element, int column, int row);
    /// Reads the text as if typed.
    virtual void enter(Cell &cell, const QString &text);
    /// Whether no text has to be read, and no new value depends on one that is written before it.
    virtual bool isIndependent() const { return false; }

private:
    bool processAtOnce(Element *element);
    void setFormatType(Cell &cell, Format::Type type);
};
}
