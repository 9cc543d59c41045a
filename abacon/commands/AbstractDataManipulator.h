// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractRegionCommand.h"

#include <Format.h>

namespace Orvanta::Abacon
{
class Cell;
class Formula;
class Value;

/**
 * Writes contents, cell by cell, and none below merged cells. Alone, a covered cell stands for the whole merged area. Among others it
 * is left out, unless they all get something of their own: then the area is dissolved.
 */
class ABACONCOMMON_EXPORT AbstractDataManipulator : public AbstractRegionCommand
{
public:
    explicit AbstractDataManipulator(VyUndoCommand *parent = nullptr);

    /// For texts that somebody has only corrected: their words keep links and looks. New ones lead nowhere.
    void setCorrecting(bool on) { m_isCorrecting = on; }

    /// In place of a format: the cell keeps the one that it has.
    static constexpr Format::Type anyFormat = Format::Type(400);

    /// Gives the cell a value with the text that belongs to it, and no formula.
    static void write(Cell &cell, const Value &value);
    /// Gives the cell a formula that is made for it: see Formula::copiedTo().
    static void write(Cell &cell, const Formula &formula);
    /// That text.
    static QString inputFor(const Value &value, const Map *map);
    /// Shown in the ordinary way, so that its text needs no place of its own.
    static bool isPlainNumber(const Value &value);

protected:
    bool process(const Element &element) override;
    /// What a cell gets. With `*parse` the value is a text to be read as if typed.
    virtual Value newValue(const Element &element, int column, int row, bool *parse, Format::Type *formatType) = 0;
    virtual bool wantChange(const Element &element, int column, int row);
    /// Reads the text as if typed.
    virtual void enter(Cell &cell, const QString &text);
    void leadNowhere(Cell &cell) const; ///< unless it is only corrected
    /// Whether no text has to be read, and no new value depends on one that is written before it.
    virtual bool isIndependent() const { return false; }
    /// Whether each cell gets something else, so that none can be left out.
    virtual bool hasManyContents() const { return true; }

private:
    bool processAtOnce(const Element &element);
    void setFormatType(Cell &cell, Format::Type type);
    void replace(Cell &cell, const Value &value) const;

    bool m_isCorrecting = false;
};
}
