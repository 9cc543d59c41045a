// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CanvasBase.h"
#include "Header.h"

#include <VyPointerEvent.h>
#include <VyToolProxy.h>

#include <QGraphicsSceneMouseEvent>
#include <QGraphicsWidget>
#include <QStyleOptionGraphicsItem>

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
        setFlag(QGraphicsItem::ItemClipsToShape);
        QObject::connect(canvas->toolProxy(), &VyToolProxy::toolChanged, this, [this](const QString &tool) { Lines::toolChanged(tool); });
    }

    QSizeF size() const override { return QGraphicsWidget::size(); }
    void scroll(double dx, double dy) override { QGraphicsWidget::scroll(dx, dy); }
    void update() override { QGraphicsWidget::update(); }

protected:
    void setCursor(const QCursor &cursor) override { QGraphicsWidget::setCursor(cursor); }
    QPalette palette() const override { return QGraphicsWidget::palette(); }
    void showSizeIndicator(int, const QString &) override { }
    void removeSizeIndicator() override { }

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *) override { Lines::paint(*painter, option->exposedRect); }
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
        VyPointerEvent pointer(event, event->pos());
        (this->*handler)(&pointer);
    }
};
}
