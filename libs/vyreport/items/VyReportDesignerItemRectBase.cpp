// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportDesignerItemRectBase.h"

#include "ReportScene.h"
#include "Set.h"
#include "VyReportDesigner.h"
#include "VyReportItemBase.h"

#include <QCursor>
#include <QGraphicsSceneMouseEvent>
#include <QPainter>

namespace
{
/// Which edges a handle moves: -1 the left or upper one, 1 the right or lower one, 0 none.
struct Handle {
    int horizontal;
    int vertical;
    Qt::CursorShape cursor;
};
// clang-format off
constexpr Handle handles[] = {
    {-1, -1, Qt::SizeFDiagCursor}, {0, -1, Qt::SizeVerCursor}, {1, -1, Qt::SizeBDiagCursor}, {1, 0, Qt::SizeHorCursor},
    {1, 1, Qt::SizeFDiagCursor},   {0, 1, Qt::SizeVerCursor},  {-1, 1, Qt::SizeBDiagCursor}, {-1, 0, Qt::SizeHorCursor},
};
// clang-format on
constexpr int handleCount = sizeof handles / sizeof *handles;
// handleBegin() counts on this size: its 2 is half of it, rounded down, to center a handle.
constexpr qreal handleExtent = 5;
constexpr QRgb handleColor = qRgb(128, 128, 255);

/// Where a handle begins between two edges.
qreal handleBegin(int edge, qreal first, qreal last)
{
    // Between 0 and 100 the handles begin at 0, 48 and 96, so the last one reaches just past the
    // edge.
    return edge < 0 ? first : (edge > 0 ? last - handleExtent + 1 : (first + last) / 2 - 2);
}
}

VyReportDesignerItemRectBase::VyReportDesignerItemRectBase(VyReportDesigner *designer)
    : VyReportDesignerItemBase(designer)
{
    setAcceptHoverEvents(true);
    setFlag(ItemIsSelectable);
}

// To be called by the derived class once its item is complete: name, stacking order and properties
// are read here, and most other methods use m_item unchecked. It doesn't place the box;
// setSceneRect() or a change of a property does.
void VyReportDesignerItemRectBase::init(VyReportItemBase *item, QGraphicsScene *scene)
{
    m_item = item;
    if (scene)
        scene->addItem(this);
    setZValue(item->zIndex());
    watchName(item);
    QObject::connect(item->propertySet(), &VyProperty::Set::propertyChanged, item,
                     [this](VyProperty::Set &, VyProperty::Property &property) { takePropertiesOver(property.name()); });
}

// The property holds the new value already, so it is copied into the position or size without
// being set again.
void VyReportDesignerItemRectBase::takePropertiesOver(const QByteArray &changed)
{
    if (changed == "Position")
        m_item->position().setUnitPos(m_item->position().property()->value().toPointF(), DontUpdateProperty);
    else if (changed == "Size")
        m_item->size().setUnitSize(m_item->size().property()->value().toSizeF(), DontUpdateProperty);
    // Runs for other properties too, as setSceneRect() ends with a repaint that shows new colors
    // or texts.
    setSceneRect(m_item->position().toScene(), m_item->size().toScene(), DontUpdateProperty);
}

QRectF VyReportDesignerItemRectBase::sceneRect() const
{
    return {m_item->position().toScene(), m_item->size().toScene()};
}

QRectF VyReportDesignerItemRectBase::pointRect() const
{
    // Empty until init() has set the item.
    return m_item ? QRectF(m_item->position().toPoint(), m_item->size().toPoint()) : QRectF();
}

void VyReportDesignerItemRectBase::setSceneRect(const QRectF &rect, UpdatePropertyFlag flag)
{
    setSceneRect(rect.topLeft(), rect.size(), flag);
}

void VyReportDesignerItemRectBase::setSceneRect(const QPointF &position, const QSizeF &size, UpdatePropertyFlag flag)
{
    // The place is kept in pos() alone and the rectangle begins at (0, 0), so painting and handles
    // work in the item's own coordinates.
    setPos(position);
    setRect(QRectF(QPointF(), size));
    // Changing the properties leads back here through takePropertiesOver(), whose
    // DontUpdateProperty ends the circle. The position signals while the item still has its old
    // size, and the size set after it corrects the rectangle.
    if (flag == UpdateProperty) {
        m_item->position().setScenePos(position);
        m_item->size().setSceneSize(size);
    }
    update();
}

void VyReportDesignerItemRectBase::move(const QPointF &offset)
{
    setSceneRect(insideScene(pos() + offset), rect().size());
}

/// Where it was drawn with no extent, it keeps its own.
void VyReportDesignerItemRectBase::span(const QPointF &from, const QPointF &to)
{
    // The mouse may have been drawn up or to the left: from (80, 40) to (20, 40) gives a box at
    // (20, 40) that is 60 wide and keeps its height.
    const QRectF drawn = QRectF(from, to).normalized();
    setSceneRect(drawn.topLeft(), {drawn.width() > 0 ? drawn.width() : rect().width(), drawn.height() > 0 ? drawn.height() : rect().height()});
}

void VyReportDesignerItemRectBase::select()
{
    // Fields may have come or gone since; items without data have no such property.
    m_item->propertySet()->property("item-data-source").setListData(designer()->fieldKeys(), designer()->fieldNames());
    designer()->changeSet(m_item->propertySet());
    setSelected(true);
}

QPointF VyReportDesignerItemRectBase::insideScene(const QPointF &position) const
{
    if (!scene())
        return position;
    // The room for the upper left corner: in a scene 400 wide, a box of 100 may begin at 300 at
    // most. For a box larger than the scene this is negative, and qMax() then holds it at 0, as
    // qBound() needs a lower limit that isn't above the upper one.
    const QSizeF room = scene()->sceneRect().size() - rect().size();
    return {qBound(0.0, position.x(), qMax(0.0, room.width())), qBound(0.0, position.y(), qMax(0.0, room.height()))};
}

// ---- The mouse

QRectF VyReportDesignerItemRectBase::handleRect(int handle) const
{
    const QRectF r = rect();
    return {handleBegin(handles[handle].horizontal, r.left(), r.right()), handleBegin(handles[handle].vertical, r.top(), r.bottom()),
            handleExtent, handleExtent};
}

int VyReportDesignerItemRectBase::handleAt(const QPointF &point) const
{
    // Where the handles of a small box overlap, the first in the table wins, beginning with the
    // upper left corner.
    for (int handle = 0; handle < handleCount; ++handle) {
        if (handleRect(handle).contains(point))
            return handle;
    }
    return -1;
}

// Meant for the end of a derived class's painting, as the handles would otherwise be covered. It
// leaves its own pen and brush set.
void VyReportDesignerItemRectBase::drawHandles(QPainter *painter)
{
    if (!isSelected())
        return;
    QPen pen{QColor(handleColor)};
    pen.setStyle(Qt::DotLine);
    // A cosmetic pen keeps its width however far the view is zoomed.
    pen.setCosmetic(true);
    painter->setPen(pen);
    painter->setBrush(Qt::NoBrush);
    painter->drawRect(rect());
    for (int handle = 0; handle < handleCount; ++handle)
        painter->fillRect(handleRect(handle), QColor(handleColor));
}

void VyReportDesignerItemRectBase::hoverMoveEvent(QGraphicsSceneHoverEvent *event)
{
    const int handle = isSelected() ? handleAt(event->pos()) : -1;
    if (handle < 0)
        unsetCursor();
    else
        setCursor(handles[handle].cursor);
}

void VyReportDesignerItemRectBase::mousePressEvent(QGraphicsSceneMouseEvent *event)
{
    // Asked before select(), so pressing an unselected box moves it and never resizes it.
    m_grabbedHandle = isSelected() ? handleAt(event->pos()) : -1;
    // The fixed point for the whole drag, from which each move is counted.
    m_pressedPosition = pos();
    select();
    event->accept();
}

void VyReportDesignerItemRectBase::mouseMoveEvent(QGraphicsSceneMouseEvent *event)
{
    const auto reportScene = qobject_cast<ReportScene *>(scene());
    if (!reportScene)
        return;
    if (m_grabbedHandle < 0) {
        // Counts from where the drag began, not from the last event, so rounding to the grid can't
        // add up. A box pressed at x = 100 with the mouse going from 130 to 152 is wanted at 122.
        const QPointF wanted = m_pressedPosition + event->scenePos() - event->buttonDownScenePos(Qt::LeftButton);
        // The limits come after the grid, so at the border a box may lie off it. Subtracting pos()
        // turns the place into the offset that the whole selection moves by.
        reportScene->moveSelected(insideScene(reportScene->gridPoint(wanted)) - pos());
        return;
    }
    const Handle &handle = handles[m_grabbedHandle];
    const QPointF point = reportScene->gridPoint(event->scenePos());
    // Moving one edge leaves the opposite one in place: with the left edge going from 20 to 30, a
    // width of 60 becomes 50.
    QRectF changed(pos(), rect().size());
    if (handle.horizontal)
        handle.horizontal < 0 ? changed.setLeft(point.x()) : changed.setRight(point.x());
    if (handle.vertical)
        handle.vertical < 0 ? changed.setTop(point.y()) : changed.setBottom(point.y());
    // An edge dragged past its opposite would make the size negative; such a move is ignored, and
    // the box keeps its last rectangle.
    if (changed.width() >= 0 && changed.height() >= 0)
        setSceneRect(changed);
}
