// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Canvas.h"
#include "Header.h"
#include "SizeIndicator.h"
#include "View.h"

#include <VyPointerEvent.h>
#include <VyToolProxy.h>

#include <QApplication>
#include <QCursor>
#include <QMouseEvent>
#include <QPainter>
#include <QWidget>

namespace Orvanta::Abacon
{
/// A header as a widget beside the canvas of a view.
template<class Lines>
class HeaderWidget : public QWidget, public Lines
{
public:
    HeaderWidget(QWidget *parent, Canvas *canvas)
        : QWidget(parent)
        , Lines(canvas)
        , m_canvas(canvas)
        , m_indicator(canvas)
    {
        // Without tracking, Qt sends moves only while a button is held, and Header would not learn
        // of a pointer that merely passes over.
        setMouseTracking(true);
        QObject::connect(canvas->toolProxy(), &VyToolProxy::toolChanged, this, [this](const QString &tool) { Lines::toolChanged(tool); });
        QObject::connect(canvas->view(), &VyView::autoScroll, this, [this](const QPoint &distance) { followPointer(distance); });
    }

    QSizeF size() const override { return QWidget::size(); }
    // Widgets scroll by whole pixels. The fraction is dropped towards zero: 2.7 becomes 2, and
    // -2.7 becomes -2.
    void scroll(double dx, double dy) override { QWidget::scroll(int(dx), int(dy)); }
    void update() override { QWidget::update(); }

protected:
    void setCursor(const QCursor &cursor) override { QWidget::setCursor(cursor); }
    QPalette palette() const override { return QWidget::palette(); }
    // The indicator is made for the canvas, and the end comes in pixels of the canvas, so nothing
    // has to be mapped.
    void showSizeIndicator(int end, const QString &text) override { m_indicator.show(orientation(), end, text); }
    void removeSizeIndicator() override { m_indicator.hide(); }

    void paintEvent(QPaintEvent *event) override
    {
        QPainter painter(this);
        Lines::paint(painter, event->rect());
    }
    void mousePressEvent(QMouseEvent *event) override { handOn(event, &Header::mousePress); }
    void mouseMoveEvent(QMouseEvent *event) override { handOn(event, &Header::mouseMove); }
    void mouseReleaseEvent(QMouseEvent *event) override { handOn(event, &Header::mouseRelease); }
    void mouseDoubleClickEvent(QMouseEvent *event) override { handOn(event, &Header::mouseDoubleClick); }
    void focusOutEvent(QFocusEvent *event) override
    {
        Lines::focusOut();
        QWidget::focusOutEvent(event);
    }
    // Turning the wheel over the header acts as it does over the canvas. The event is handled
    // before this returns and stays with its sender.
    void wheelEvent(QWheelEvent *event) override { QApplication::sendEvent(m_canvas, event); }

private:
    /// Held outside, the pointer doesn't move; what it selects goes on all the same.
    void followPointer(const QPoint &distance)
    {
        // Scrolling across the header changes none of its lines: a distance of (12, 0) means
        // nothing to rows. Without a pressed button there is no drag to carry on.
        if (!Lines::isMousePressed() || (orientation() == Qt::Vertical ? distance.y() : distance.x()) == 0)
            return;
        // A move at the unchanged place of the pointer is enough, since other lines have scrolled
        // under it. As in a real move, no button caused the event, and the left one counts as
        // held. The distance itself isn't added, or the scrolling would count twice.
        QMouseEvent move(QEvent::MouseMove, mapFromGlobal(QCursor::pos()), Qt::NoButton, Qt::LeftButton, QApplication::keyboardModifiers());
        mouseMoveEvent(&move);
    }

    // Known at compile time from the base class; what isn't a RowHeader counts as columns.
    static constexpr Qt::Orientation orientation() { return std::is_same_v<Lines, RowHeader> ? Qt::Vertical : Qt::Horizontal; }

    void handOn(QMouseEvent *event, void (Header::*handler)(VyPointerEvent *))
    {
        // The position is relative to this widget and keeps its fractions, which pos() would
        // round.
        VyPointerEvent pointer(event, event->localPos());
        (this->*handler)(&pointer);
    }

    Canvas *const m_canvas;
    SizeIndicator m_indicator;
};

using RowHeaderWidget = HeaderWidget<RowHeader>;
using ColumnHeaderWidget = HeaderWidget<ColumnHeader>;
}
