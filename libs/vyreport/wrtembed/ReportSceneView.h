// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QGraphicsView>

class ReportScene;
class VyReportDesigner;

/// Shows a scene in its full size. New items arise where the mouse is released on it.
class VYREPORT_EXPORT ReportSceneView : public QGraphicsView
{
    Q_OBJECT
public:
    ReportSceneView(VyReportDesigner *designer, ReportScene *scene, QWidget *parent);

    VyReportDesigner *designer() const { return m_designer; }
    QSize sizeHint() const override;

public Q_SLOTS:
    void resizeContents(const QSize &size);

protected:
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    VyReportDesigner *m_designer;
};
