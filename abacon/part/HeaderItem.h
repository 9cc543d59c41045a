// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CanvasBase.h"
#include "Header.h"
#include "SizeIndicator.h"

#include <VyPointerEvent.h>
#include <VyToolProxy.h>

#include <QGraphicsScene>
#include <QGraphicsSceneMouseEvent>
#include <QGraphicsView>
#include <QGraphicsWidget>
#include <QStyleOptionGraphicsItem>

#include <memory>

namespace Orvanta::Abacon
{
/// A header as an item in the scene of its canvas. Whoever shows it gives it its place.
template<class Lines>
class HeaderItem : public QGraphicsWidget, public Lines
{
public:
    explicit HeaderItem(CanvasBase *canvas)
        : Lines(canvas)
    {
        setAcceptHoverEvents(true);
        // Whatever Header paints past the edge of the item is cut off there, so that names can't
        // run over neighbouring items.
        setFlag(QGraphicsItem::ItemClipsToShape);
        // Header is no QObject, so a lambda passes the signal on. With the item as context the
        // connection ends together with it.
        QObject::connect(canvas->toolProxy(), &VyToolProxy::toolChanged, this, [this](const QString &tool) { Lines::toolChanged(tool); });
    }

    // Both bases declare this name. The qualified call reaches that of QGraphicsWidget; a plain
    // one would call this override again without end.
    QSizeF size() const override { return QGraphicsWidget::size(); }
    void scroll(double dx, double dy) override { QGraphicsWidget::scroll(dx, dy); }
    void update() override { QGraphicsWidget::update(); }

protected:
    void setCursor(const QCursor &cursor) override { QGraphicsWidget::setCursor(cursor); }
    QPalette palette() const override { return QGraphicsWidget::palette(); }
    /// Over the first view of the scene; a label would be no part of a picture of it.
    void showSizeIndicator(int end, const QString &text) override
    {
        // CanvasBase is cast across to the graphics item that the same object may also be. If it
        // isn't one, there is nothing to map from, and no size is shown.
        const auto *const cells = dynamic_cast<const QGraphicsItem *>(Lines::canvas());
        if (!cells || !scene() || scene()->views().isEmpty())
            return;
        const QGraphicsView *const view = scene()->views().first();
        if (!m_indicator)
            m_indicator = std::make_unique<SizeIndicator>(view->viewport());
        constexpr bool isRow = std::is_same_v<Lines, RowHeader>;
        // Only one coordinate is used, so both get the same value. With an end of 120 in a view
        // scrolled by 30 at scale 1, and the canvas at the origin of the scene, the place is 90.
        const QPoint place = view->mapFromScene(cells->mapToScene(QPointF(end, end)));
        m_indicator->show(isRow ? Qt::Vertical : Qt::Horizontal, isRow ? place.y() : place.x(), text);
    }
    // Destroyed rather than hidden, so that the next drag looks up the first view anew.
    void removeSizeIndicator() override { m_indicator.reset(); }

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *) override { Lines::paint(*painter, option->exposedRect); }
    // The base class isn't called: by default it ignores the press on an item that can be neither
    // moved nor selected, and then no moves or release would follow.
    void mousePressEvent(QGraphicsSceneMouseEvent *event) override { handOn(event, &Header::mousePress); }
    void mouseMoveEvent(QGraphicsSceneMouseEvent *event) override { handOn(event, &Header::mouseMove); }
    void mouseReleaseEvent(QGraphicsSceneMouseEvent *event) override { handOn(event, &Header::mouseRelease); }
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent *event) override { handOn(event, &Header::mouseDoubleClick); }
    void focusOutEvent(QFocusEvent *event) override
    {
        Lines::focusOut();
        QGraphicsWidget::focusOutEvent(event);
    }

private:
    void handOn(QGraphicsSceneMouseEvent *event, void (Header::*handler)(VyPointerEvent *))
    {
        // The position is that within the item, as Header expects it. The wrapper lives for this
        // call only, so a handler must not keep its address.
        VyPointerEvent pointer(event, event->pos());
        (this->*handler)(&pointer);
    }

    std::unique_ptr<SizeIndicator> m_indicator;
};
}
