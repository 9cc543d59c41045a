// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AdjustColumnRowManipulator.h"

#include <Cell.h>
#include <CellStorage.h>
#include <Damages.h>
#include <Map.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <Style.h>
#include <Value.h>
#include <ValueStorage.h>

#include <KLocalizedString>

#include <QFontMetricsF>
#include <QImage>
#include <QPen>
#include <QtMath>

#include <algorithm>
#include <limits>

using namespace Orvanta::Abacon;

namespace
{
/// Fonts measured on it have their sizes in points.
const QImage &pointDevice()
{
    static const QImage device = [] {
        QImage image(1, 1, QImage::Format_ARGB32);
        image.setDotsPerMeterX(qRound(72 / 0.0254));
        image.setDotsPerMeterY(qRound(72 / 0.0254));
        return image;
    }();
    return device;
}

QFontMetricsF metricsOf(const Style &style)
{
    return QFontMetricsF(style.font(), const_cast<QImage *>(&pointDevice()));
}

bool isWrapped(const Style &style)
{
    return style.wrapText() && !style.verticalText() && style.angle() == 0;
}

/// The text as one block, whatever the width of its column.
QSizeF textSize(const QString &text, const Style &style)
{
    const QFontMetricsF metrics = metricsOf(style);
    const double lineHeight = metrics.ascent() + metrics.descent();
    if (style.verticalText() && style.angle() == 0) {
        double width = 0;
        for (const QChar c : text)
            width = std::max(width, metrics.horizontalAdvance(c));
        return {width, lineHeight * text.size()};
    }
    const QSizeF size = metrics.size(0, text);
    if (style.angle() != 0) {
        const double angle = qDegreesToRadians(double(style.angle()));
        return {std::cos(angle) * size.width() + std::abs(std::sin(angle) * lineHeight),
                std::cos(angle) * lineHeight + std::abs(std::sin(angle) * size.width())};
    }
    const double underline = style.valign() == Style::Bottom && style.underline() ? metrics.underlinePos() + 1 : 0;
    return {size.width(), (lineHeight + underline) * (text.count('\n') + 1)};
}

double penWidths(const QPen &one, const QPen &other)
{
    const auto width = [](const QPen &pen) { return pen.style() == Qt::NoPen ? 0 : pen.width(); };
    return width(one) + width(other);
}

/// Nothing where the cell asks for no width.
double neededWidth(const Cell &cell)
{
    const Style style = cell.effectiveStyle();
    if (isWrapped(style))
        return -1;
    double width = textSize(cell.displayText(), style).width();
    if (width <= 0)
        return -1;
    const bool isLeft = style.halign() == Style::Left
        || (style.halign() == Style::HAlignUndefined && !cell.value().isNumber() && !cell.isDate() && !cell.isTime());
    if (isLeft)
        width += cell.style().indentation();
    width += penWidths(style.leftBorderPen(), style.rightBorderPen());
    for (int i = 1; i <= cell.mergedXCells(); ++i)
        width -= cell.sheet()->columnFormat(cell.column() + i)->width();
    return width == 0 ? -1 : width + 4;
}

double neededHeight(const Cell &cell)
{
    const Style style = cell.effectiveStyle();
    const QString text = cell.displayText();
    double height = 0;
    if (isWrapped(style)) {
        const double available = cell.width() - 2 - penWidths(style.leftBorderPen(), style.rightBorderPen()) / 2 - style.indentation();
        const QRectF bounds(0, 0, std::max(available, 1.0), std::numeric_limits<int>::max() / 2);
        const QFontMetricsF metrics = metricsOf(style);
        const int lines = qRound(metrics.boundingRect(bounds, Qt::TextWrapAnywhere | Qt::TextWordWrap, text).height() / metrics.lineSpacing());
        height = std::max(lines, 1) * (metrics.ascent() + metrics.descent());
    } else {
        height = textSize(text, style).height();
    }
    if (height <= 0)
        return -1;
    return height + penWidths(style.topBorderPen(), style.bottomBorderPen()) + 1;
}
}

AdjustColumnRowManipulator::AdjustColumnRowManipulator(VyUndoCommand *parent)
    : AbstractRegionCommand(parent)
{
}

bool AdjustColumnRowManipulator::preProcessing()
{
    if (m_fitColumns && m_fitRows)
        setText(i18n("Adjust Columns/Rows"));
    else
        setText(m_fitColumns ? i18n("Adjust Columns") : i18n("Adjust Rows"));
    return m_fitColumns || m_fitRows;
}

/// Only cells that show something count, so only stored ones are visited.
template<typename Visit>
void AdjustColumnRowManipulator::visitCells(const Visit &visit) const
{
    const ValueStorage *const values = sheet()->valueStorage();
    for (const QRect &rect : rects()) {
        const auto held = values->subStorage(QVector<QRect>{rect});
        for (int i = 0; i < held.count(); ++i) {
            const Cell cell(sheet(), held.col(i), held.row(i));
            if (!cell.isPartOfMerged())
                visit(cell);
        }
    }
}

bool AdjustColumnRowManipulator::mainProcessing()
{
    sheet()->recordLines();
    if (m_fitColumns)
        fitColumns();
    if (m_fitRows)
        fitRows(); // wrapped texts lie in the new widths
    SheetDamage::Changes changes = SheetDamage::Content;
    if (m_fitColumns)
        changes |= SheetDamage::Columns;
    if (m_fitRows)
        changes |= SheetDamage::Rows;
    sheet()->map()->addDamage(new SheetDamage(sheet(), changes));
    return true;
}

void AdjustColumnRowManipulator::fitColumns()
{
    Sizes widths;
    visitCells([&](const Cell &cell) {
        double &width = widths.insert(cell.column(), widths.value(cell.column(), -1)).value();
        width = std::max(width, neededWidth(cell));
    });
    for (auto column = widths.cbegin(); column != widths.cend(); ++column) {
        if (column.value() == -1)
            continue;
        ColumnFormat *const format = sheet()->nonDefaultColumnFormat(column.key());
        const double behind = sheet()->columnPosition(column.key() + 1);
        const double before = format->visibleWidth();
        format->setWidth(std::max(column.value(), 2.0));
        sheet()->adjustCellAnchoredShapesX(behind, std::numeric_limits<double>::max(), format->visibleWidth() - before);
    }
}

void AdjustColumnRowManipulator::fitRows()
{
    Sizes heights;
    visitCells([&](const Cell &cell) {
        double &height = heights.insert(cell.row(), heights.value(cell.row(), -1)).value();
        height = std::max(height, neededHeight(cell));
    });
    RowFormatStorage *const rows = sheet()->rowFormats();
    const double defaultHeight = sheet()->map()->defaultRowFormat()->height();
    for (auto row = heights.cbegin(); row != heights.cend(); ++row) {
        if (row.value() == -1)
            continue;
        const double height = m_followText ? std::max(row.value(), defaultHeight) : row.value();
        const double before = rows->rowHeight(row.key());
        if (height == before)
            continue;
        const double behind = sheet()->rowPosition(row.key() + 1);
        rows->setRowHeight(row.key(), row.key(), height);
        if (m_followText)
            rows->setOptimalHeight(row.key(), row.key(), true);
        if (!rows->isHiddenOrFiltered(row.key()))
            sheet()->adjustCellAnchoredShapesY(behind, std::numeric_limits<double>::max(), height - before);
    }
}
