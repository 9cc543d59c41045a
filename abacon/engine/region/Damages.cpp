// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Damages.h"

#include "Cell.h"
#include "Sheet.h"

#include <QDebug>

namespace Orvanta::Abacon
{
// Builds cell damages from a region or a single cell, and writes the damage kinds to a debug
// stream. The general output gives just the type's name, while the overloads for cells, sheets and
// selections add the region or sheet concerned. Those for cells and sheets look up the changes in
// local tables.
Damage::~Damage() = default;

CellDamage::CellDamage(Abacon::Sheet *sheet, const Region &region, Changes changes)
    : m_sheet(sheet)
    , m_region(region)
    , m_changes(changes)
{
}

CellDamage::CellDamage(const Abacon::Cell &cell, Changes changes)
    : m_sheet(cell.sheet())
    , m_changes(changes)
{
    // A cell with an invalid position leaves the region empty, though the sheet and changes are
    // still set.
    if (Region::isValid(cell.cellPosition()))
        m_region.add(cell.cellPosition(), m_sheet);
}

QDebug operator<<(QDebug stream, const Damage &damage)
{
    // Indexed by the value of type(), so the order must match that enumeration and a new type
    // needs its entry here.
    static const char *const names[] = {"NoDamage", "Document", "Workbook", "Sheet", "Range", "Cell", "Selection"};
    return stream << names[damage.type()];
}

QDebug operator<<(QDebug stream, const CellDamage &damage)
{
    static const struct {
        CellDamage::Change change;
        const char *name;
    } changes[] = {
        {CellDamage::Appearance, " Appearance"},
        {CellDamage::Binding, " Binding"},
        {CellDamage::Formula, " Formula"},
        {CellDamage::Value, " Value"},
    };
    stream << "CellDamage: " << damage.region().name(damage.sheet());
    for (const auto &entry : changes) {
        // Changes are tested bit by bit, so Formula and Value together print both names, in table
        // order.
        if (damage.changes() & entry.change)
            stream << entry.name;
    }
    return stream;
}

QDebug operator<<(QDebug stream, const SheetDamage &damage)
{
    static const struct {
        SheetDamage::Changes changes;
        const char *name;
    } words[] = {
        {SheetDamage::None, " None"},
        {SheetDamage::Content, " Content"},
        {SheetDamage::Properties, " Properties"},
        {SheetDamage::Hidden, " Hidden"},
        {SheetDamage::Shown, " Shown"},
        {SheetDamage::Name, "Name"},
        {SheetDamage::Columns, "Columns"},
        {SheetDamage::Rows, "Rows"},
    };
    stream << "SheetDamage: " << (damage.sheet() ? damage.sheet()->sheetName() : QString("NULL POINTER!"));
    for (const auto &word : words) {
        // Compared as a whole value, since a bit test could never match None.
        if (damage.changes() == word.changes)
            stream << word.name;
    }
    return stream;
}

QDebug operator<<(QDebug stream, const SelectionDamage &damage)
{
    return stream << "SelectionDamage: " << damage.region().name();
}
}
