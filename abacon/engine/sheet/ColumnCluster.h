// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "RowColumnFormat.h"

#include <memory>
#include <vector>

namespace Orvanta::Abacon
{
/// The columns of a sheet that have a format of their own. Lookups take constant time.
class ABACONODF_EXPORT ColumnCluster
{
public:
    ColumnFormat *lookup(int column) const
    {
        return column > 0 && column < int(m_formats.size()) ? m_formats[column].get() : nullptr;
    }
    /// The nearest one behind the column; null when there is none.
    ColumnFormat *next(int column) const;
    int last() const; // the last column with a format; 0 when there is none
    /// Where the column begins if those without a format have this width.
    double position(int column, double otherWidth) const;
    /// To be called when a format in here has changed.
    void widthsChanged() const { m_positions.clear(); }

    /// Takes the format; it replaces the one at its column.
    void insertElement(ColumnFormat *format);
    void removeElement(int column);

    // The formats behind move along; what is pushed off the sheet is gone. New columns are as wide as those in whose place they come.
    void insertColumns(int column, int count);
    void removeColumns(int column, int count);

private:
    void renumber(int firstColumn);

    std::vector<std::unique_ptr<ColumnFormat>> m_formats; // by column; no longer than needed

    // Of the columns up to the first one behind all formats. Painting asks for them thousands of times.
    mutable std::vector<double> m_positions;
    mutable double m_otherWidth = 0;
};
}
