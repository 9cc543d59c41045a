// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportSceneView.h"

#include "ReportScene.h"
#include "VyReportDesigner.h"

ReportSceneView::ReportSceneView(VyReportDesigner *designer, ReportScene *scene, QWidget *parent)
    : QGraphicsView(scene, parent)
    , m_designer(designer)
{
    viewport()->setMouseTracking(true);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    setCacheMode(CacheBackground);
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

void ReportSceneView::mouseReleaseEvent(QMouseEvent *event)
{
    m_designer->sectionMouseReleaseEvent(this, event);
    QGraphicsView::mouseReleaseEvent(event);
}
