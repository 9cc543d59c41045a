// SPDX-License-Identifier: LGPL-2.0-or-later
// How the cell tool shows what is selected.
#include "CellToolBasePrivate.h"
#include "ReadableColors.h"
#include "SheetView.h"

#include <Cell.h>
#include <Sheet.h>
#include <Style.h>

#include <VyCanvasBase.h>
#include <VyViewConverter.h>

#include <QGuiApplication>
#include <QPainter>
#include <QPainterPath>
#include <QPalette>
#include <QSet>

using namespace Orvanta::Abacon;

namespace
{
/// Cells as they lie on the screen: on right-to-left sheets column A is at the right.
QRectF shownRect(const Selection &selection, const QRect &cells, const QRectF &paintRect)
{
    const QRectF rect = selection.activeSheet()->cellCoordinatesToDocument(cells);
    if (selection.activeSheet()->layoutDirection() != Qt::RightToLeft)
        return rect;
    return QRectF(paintRect.width() - rect.right(), rect.top(), rect.width(), rect.height());
}
}

QPalette CellToolBase::palette() const
{
    const SheetView *const view = sheetView(cellSelection()->activeSheet());
    return view ? view->palette() : QGuiApplication::palette();
}

void CellToolBase::paintSelection(QPainter &painter, const QRectF &paintRect)
{
    const Selection &selection = *cellSelection();
    if (!selection.activeSheet() || selection.referenceSelection() || d->field)
        return;
    const VyViewConverter *const converter = canvas()->viewConverter();
    const double px = converter->viewToDocumentX(1);
    const double py = converter->viewToDocumentY(1);
    const bool isRightToLeft = selection.activeSheet()->layoutDirection() == Qt::RightToLeft;
    const QPalette palette = this->palette();
    const QColor background = selection.cursorCell().effectiveStyle().backgroundColor();
    const bool isLost = background.isValid() && !isReadable(palette.text().color(), background);
    const QPen pen(isLost ? palette.base() : palette.text(), 2 * px, Qt::SolidLine, Qt::SquareCap, Qt::BevelJoin);
    QColor fill = QGuiApplication::palette().highlight().color();
    fill.setAlpha(127);

    painter.save();
    painter.setRenderHint(QPainter::Antialiasing, false);
    const QRectF cursor = shownRect(selection, selection.withMerged(QRect(selection.cursor(), selection.cursor())), paintRect);
    // Far outside lines would take long to paint, and some paint devices lose them.
    const QRectF reach = paintRect.adjusted(-4 * px, -4 * py, 4 * px, 4 * py);
    const Region &marked = selection.references();
    for (const Region::Element &element : marked) {
        const QRectF whole = shownRect(selection, selection.shownArea(element), paintRect);
        const QRectF rect = whole & reach;
        if (rect.isEmpty())
            continue;
        const bool isCurrent = element.rect() == marked.lastRange();
        QPainterPath area;
        area.addRect(rect);
        if (isCurrent) {
            QPainterPath hole;
            hole.addRect(cursor & reach);
            area -= hole;
        }
        painter.fillPath(area, fill);

        const QPointF handle = isRightToLeft ? whole.bottomLeft() : whole.bottomRight();
        const bool showsHandle = isCurrent && reach.contains(handle);
        painter.setPen(pen);
        painter.setBrush(Qt::NoBrush);
        painter.drawRect(rect);
        if (showsHandle) {
            painter.fillRect(QRectF(handle.x() - 3 * px, handle.y() - 3 * py, 7 * px, 7 * py), palette.base());
            painter.fillRect(QRectF(handle.x() - 2 * px, handle.y() - 2 * py, 5 * px, 5 * py), palette.text());
        }
    }
    painter.restore();
}

void CellToolBase::paintReferenceSelection(QPainter &painter, const QRectF &paintRect)
{
    const Selection &selection = *cellSelection();
    if (!selection.activeSheet() || !selection.referenceSelection())
        return;
    const VyViewConverter *const converter = canvas()->viewConverter();
    const double px = converter->viewToDocumentX(1);
    const double py = converter->viewToDocumentY(1);
    const bool isRightToLeft = selection.activeSheet()->layoutDirection() == Qt::RightToLeft;
    painter.save();
    int index = 0;
    QSet<QString> names;
    for (const Region::Element &element : selection.references()) {
        const QString name = element.name();
        if (names.contains(name))
            continue;
        names.insert(name);
        const QColor color = readableOn(palette().color(QPalette::Base), selection.colors().at(index++ % selection.colors().size()));
        if (element.sheet() != selection.activeSheet())
            continue;
        const QRectF rect = shownRect(selection, selection.shownArea(element), paintRect).adjusted(px, py, -px, -py);
        painter.setBrush(Qt::NoBrush);
        painter.setPen(QPen(color, px));
        painter.drawRect(rect);
        const QPointF corner = isRightToLeft ? rect.bottomLeft() : rect.bottomRight();
        painter.setPen(QPen(Qt::white, px));
        painter.setBrush(color);
        painter.drawRect(QRectF(corner.x() - 3 * px, corner.y() - 3 * py, 6 * px, 6 * py));
    }
    painter.restore();
}
