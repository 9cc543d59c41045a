// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CommentFrame.h"

#include "Cell.h"
#include "CellsReadAhead.h"
#include "Sheet.h"

#include <VyXmlElement.h>

#include <algorithm>
#include <cmath>

namespace Orvanta::Abacon
{
static bool isMirrored(const Cell &cell)
{
    return cell.sheet()->layoutDirection() == Qt::RightToLeft;
}

/// In files all cells begin at whole hundredths of a millimetre: on the way from one to another a box keeps its distance to the last digit.
static double inFile(double position)
{
    constexpr double steps = 2540 / 72.0;
    return std::round(position * steps) / steps;
}

/// On sheets from right to left files count to the left, below 0.
static QPointF corner(const Cell &cell)
{
    const double x = inFile(cell.sheet()->columnPosition(cell.column() + 1));
    return QPointF(isMirrored(cell) ? -x : x, inFile(cell.sheet()->rowPosition(cell.row())));
}

std::shared_ptr<const CommentFrame> CommentFrame::load(const VyXmlElement &annotation, const QString &text, const Cell &cell, VyShapeLoadingContext &context)
{
    const bool isPlain = annotation.attributeAnyNS("display").isNull() && annotation.attributeAnyNS("style-name").isNull()
        && countPlainParagraphs(annotation) >= 0;
    const auto frame = std::make_shared<CommentFrame>();
    if (isPlain || !frame->loadOdf(annotation, context))
        return nullptr;
    frame->m_text = text;
    frame->m_corner = corner(cell);
    return frame;
}

void CommentFrame::save(const QString &text, const Cell &cell, VyShapeSavingContext &context) const
{
    const QPointF way = corner(cell) - m_corner;
    if (text == m_text && way.isNull())
        return saveOdf(context);
    CommentFrame present;
    present.copyFrom(*this);
    const QPointF place = position() + way;
    const double x = isMirrored(cell) ? std::min(place.x(), -size().width()) : std::max(place.x(), 0.0);
    present.setPosition({x, std::max(place.y(), 0.0)}); // still on the sheet
    if (text != m_text)
        present.setText(text);
    present.saveOdf(context);
}
}
