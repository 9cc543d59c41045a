// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NeededSizes.h"

#include "CellView.h"

#include <Cell.h>
#include <CellStorage.h>
#include <ConditionsStorage.h>
#include <Database.h>
#include <FusionStorage.h>
#include <Limits.h>
#include <Region.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <StyleStorage.h>

#include <QTextDocument>
#include <QtMath>

#include <algorithm>
#include <cmath>

namespace Orvanta::Abacon
{
namespace
{
constexpr double slack = 1; // points; files round sizes

/// How many letters stand one below the other; 0 where that doesn't tell how high they are together.
int lettersBelow(const Cell &cell, const Style &style)
{
    if (!style.verticalText() || style.angle() != 0 || cell.richText())
        return 0;
    const QString text = cell.displayText(style);
    const bool isPlain = std::all_of(text.cbegin(), text.cend(), [](QChar letter) { return letter >= ' ' && letter <= '~'; });
    return isPlain ? text.size() : 0;
}

/// Those lines are never wrapped.
bool isSlantedLine(const Cell &cell, const Style &style)
{
    return style.angle() != 0 && !cell.richText() && !cell.isEmpty();
}
}

NeededSizes::NeededSizes(const Sheet *sheet)
    : m_view(sheet)
    , m_styles(sheet->styleStorage())
    , m_isShownOtherwise(sheet->getHideZero() || sheet->getShowFormula())
    , m_conditional(sheet->conditionsStorage()->usedArea())
    , m_merged(sheet->fusionStorage()->usedArea())
{
    for (const auto &[place, database] : sheet->cellStorage()->databases(Region(QRect(1, 1, lastColumn, lastRow)))) {
        if (database.displayFilterButtons())
            m_filtered.append(place.toRect());
    }
}

bool NeededSizes::isByLook(const Cell &cell) const
{
    return !m_isShownOtherwise && !m_conditional.contains(cell.cellPosition()) && !m_merged.contains(cell.cellPosition());
}

bool NeededSizes::hasButton(const QPoint &cell) const
{
    return std::any_of(m_filtered.begin(), m_filtered.end(), [&](const QRect &list) {
        return list.contains(cell) && (list.top() == cell.y() || list.left() == cell.x());
    });
}

NeededSizes::Known &NeededSizes::known(std::map<Looks, Known> &all, const Cell &cell, const QPoint &step)
{
    const auto look = [&](const QPoint &place) { return Region::isValid(place) ? m_styles->look(place.x(), place.y()) : -1; };
    const QPoint place = cell.cellPosition();
    const Looks looks{look(place - step), look(place), look(place + step)};
    const auto found = all.find(looks);
    if (found != all.end())
        return found->second;
    const Style style = cell.style();
    std::unique_ptr<TextWidths> &texts = m_texts[style.font()];
    if (!texts)
        texts = std::make_unique<TextWidths>(CellFont(style.font()));
    return all.insert({looks, {style, texts.get(), {}, {}, {}}}).first->second;
}

double NeededSizes::width(const Cell &cell)
{
    if (!isByLook(cell) || hasButton(cell.cellPosition()))
        return laidOutWidth(cell);
    Known &known = this->known(m_inRows, cell, {1, 0});
    if (!CellView::isOneLine(cell, known.style) && !isSlantedLine(cell, known.style))
        return laidOutWidth(cell);
    const double text = known.texts->width(cell.displayText(known.style));
    double &widest = known.widest.insert({cell.column(), 0}).first->second;
    if (text >= 0 && text <= widest)
        return nothing;
    widest = std::max(widest, text);
    return laidOutWidth(cell);
}

double NeededSizes::height(const Cell &cell)
{
    if (!isByLook(cell))
        return laidOutHeight(cell);
    Known &known = this->known(m_inColumns, cell, {0, 1});
    if (isSlantedLine(cell, known.style)) {
        const double text = known.texts->width(cell.displayText(known.style));
        if (text < 0)
            return laidOutHeight(cell);
        if (!known.slanted)
            known.slanted = QSizeF(text, laidOutHeight(cell));
        return known.slanted->height() + (text - known.slanted->width()) * std::abs(std::sin(qDegreesToRadians(double(known.style.angle()))));
    }
    const int letters = lettersBelow(cell, known.style);
    if (letters == 0 && !CellView::isOneLine(cell, known.style))
        return laidOutHeight(cell);
    double &height = known.heights.insert({letters, nothing}).first->second;
    if (height == nothing)
        height = laidOutHeight(cell);
    return height;
}

double NeededSizes::laidOutWidth(const Cell &cell)
{
    double width = CellView::wantedSize(&m_view, cell).width();
    if (width <= 0)
        return nothing;
    for (int i = 1; i <= cell.mergedXCells(); ++i)
        width -= cell.sheet()->columnFormat(cell.column() + i)->width();
    return width + slack;
}

double NeededSizes::laidOutHeight(const Cell &cell)
{
    double height = CellView::wantedHeight(&m_view, cell);
    if (height <= 0)
        return nothing;
    for (int i = 1; i <= cell.mergedYCells(); ++i)
        height -= cell.sheet()->rowFormats()->rowHeight(cell.row() + i);
    return height;
}
}
