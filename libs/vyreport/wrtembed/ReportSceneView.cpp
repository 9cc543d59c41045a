// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportSceneView.h"

#include "ReportScene.h"
#include "VyReportDesigner.h"

#include <QKeyEvent>
#include <QMouseEvent>

// Shows a scene without scroll bars and directs the input by whether the designer is inserting an
// item. If it is not, events take the normal way through QGraphicsView to the scene. If it is, a
// press is just remembered, dragging shows the rubber band, and the release goes to the designer,
// which finds the other corner in pressedPosition().
ReportSceneView::ReportSceneView(VyReportDesigner *designer, ReportScene *scene, QWidget *parent)
    : QGraphicsView(scene, parent)
    , m_designer(designer)
    , m_place(QRubberBand::Rectangle, viewport())
{
    viewport()->setMouseTracking(true);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setDragMode(RubberBandDrag);
    setFrameStyle(QFrame::NoFrame);
}

QSize ReportSceneView::sizeHint() const
{
    return {int(scene()->width()), int(scene()->height())};
}

void ReportSceneView::resizeContents(const QSize &size)
{
    setFixedSize(size);
}

void ReportSceneView::keyPressEvent(QKeyEvent *event)
{
    if (!m_designer->isInserting() || (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter))
        return QGraphicsView::keyPressEvent(event);
    // Press and release both at (0, 0) make a click in the corner; the place of an earlier press
    // must not be left here.
    m_pressedPosition = {};
    QMouseEvent click(QEvent::MouseButtonRelease, m_pressedPosition, Qt::LeftButton, {}, {});
    m_designer->sectionMouseReleaseEvent(this, &click);
}

void ReportSceneView::mousePressEvent(QMouseEvent *event)
{
    m_pressedPosition = event->pos();
    if (!m_designer->isInserting()) // else what lies there would be moved
        QGraphicsView::mousePressEvent(event);
}

void ReportSceneView::mouseMoveEvent(QMouseEvent *event)
{
    if (!m_designer->isInserting()) {
        QGraphicsView::mouseMoveEvent(event);
    } else if (event->buttons() & Qt::LeftButton) {
        // Normalized, since the mouse may go up or left from where it was pressed.
        m_place.setGeometry(QRect(m_pressedPosition, event->pos()).normalized());
        m_place.show();
    }
}

void ReportSceneView::mouseReleaseEvent(QMouseEvent *event)
{
    m_place.hide();
    if (m_designer->isInserting())
        m_designer->sectionMouseReleaseEvent(this, event);
    else
        QGraphicsView::mouseReleaseEvent(event);
}
