// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "SheetView.h"
#include "TextWidths.h"

#include <Style.h>

#include <QRect>

#include <array>
#include <map>
#include <memory>
#include <optional>

namespace Orvanta::Abacon
{
class Cell;
class StyleStorage;

/**
 * How large columns and rows have to be for what their cells show, hidden or not.
 *
 * In a list of a million cells most look like others. What these need follows from one of them that was laid out, as long as
 * nobody changes the sheet.
 */
class NeededSizes
{
public:
    static constexpr double nothing = -1; ///< the cell asks for no room

    explicit NeededSizes(const Sheet *sheet);

    /// Also nothing if another cell of the column, about which it was asked before, needs more.
    double width(const Cell &cell);
    double height(const Cell &cell);

private:
    /// The looks of a cell, in the middle, and of its neighbours: of two borders that touch, the heavier one takes its room.
    using Looks = std::array<int, 3>;
    struct Known {
        Style style;
        TextWidths *texts;
        std::map<int, double> widest; ///< text by column
        std::map<int, double> heights; ///< by the number of letters below each other; 0: a single line
        std::optional<QSizeF> slanted; ///< how wide the text of a cell is, and how high that cell
    };

    Known &known(std::map<Looks, Known> &all, const Cell &cell, const QPoint &step);
    double laidOutWidth(const Cell &cell);
    double laidOutHeight(const Cell &cell);
    bool isByLook(const Cell &cell) const;
    bool hasButton(const QPoint &cell) const;

    SheetView m_view;
    const StyleStorage *const m_styles;
    const bool m_isShownOtherwise; ///< formulas in place of results, or no zeros
    const QRect m_conditional;
    const QRect m_merged;
    QVector<QRect> m_filtered; ///< lists with buttons in their first row or column
    std::map<QFont, std::unique_ptr<TextWidths>> m_texts;
    std::map<Looks, Known> m_inRows;
    std::map<Looks, Known> m_inColumns;
};
}
