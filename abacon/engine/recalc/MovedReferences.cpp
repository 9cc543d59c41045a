// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MovedReferences.h"

#include "Limits.h"
#include "MovableText.h"
#include "Sheet.h"

using namespace Orvanta::Abacon;

MovedReferences::Distances MovedReferences::distances(const Formula &formula) const
{
    Distances moved;
    if (m_moved.isEmpty())
        return moved;
    const Formula::Labels labels = formula.references(formula.text());
    const std::vector<MovableText::Corner> &corners = formula.text().corners();
    const Sheet *const sheet = m_moved.from();
    for (std::size_t i = 0; i < labels.size(); ++i) {
        const int named = corners[i].sheet;
        const bool isThere = named < 0 ? formula.sheet() == sheet : formula.text().sheets().at(named).compare(sheet->sheetName(), Qt::CaseInsensitive) == 0;
        const CellLabel &first = labels[i];
        const CellLabel &last = i + 1 < labels.size() && corners[i + 1].endsRange ? labels[++i] : first;
        const QRect cells(QPoint(first.column ? first.column : 1, first.row ? first.row : 1), QPoint(last.column ? last.column : lastColumn, last.row ? last.row : lastRow));
        moved.push_back(isThere ? m_moved.distanceOf(cells) : std::nullopt);
    }
    return moved;
}

Formula MovedReferences::at(const Cell &place, const Formula &formula, bool isAlike)
{
    const QPoint distance = place.cellPosition() - formula.cell().cellPosition();
    const bool isMovable = isAlike && formula.isMovable();
    const Distances moved = isMovable ? distances(formula) : Distances();
    const auto known = m_known.constFind(formula.program());
    const bool isKnown = isMovable && known != m_known.constEnd() && known->sheet == formula.sheet() && known->distance == distance && known->moved == moved;
    if (isKnown && known->result.fits(place))
        return formula.changedLike(known->former, known->result, place);
    Formula result(place.sheet(), place);
    result.setExpression(m_edit(formula, place));
    if (isMovable)
        m_known.insert(formula.program(), {formula, result, formula.sheet(), distance, moved});
    return result;
}
