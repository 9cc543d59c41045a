// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QGraphicsView>
#include <QRubberBand>

class ReportScene;
class VyReportDesigner;

/// Shows a scene in its full size. While the designer has an item to insert, the mouse draws its place, or Return puts it into the corner.
class VYREPORT_EXPORT ReportSceneView : public QGraphicsView
{
    Q_OBJECT
public:
    ReportSceneView(VyReportDesigner *designer, ReportScene *scene, QWidget *parent);

    VyReportDesigner *designer() const { return m_designer; }
    QSize sizeHint() const override;

    /// Where the mouse was pressed last.
    QPoint pressedPosition() const { return m_pressedPosition; }

public Q_SLOTS:
    void resizeContents(const QSize &size);

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    VyReportDesigner *m_designer;
    QPoint m_pressedPosition;
    QRubberBand m_place;
};
