// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyZoomMode.h"
#include "vywidgets_export.h"

#include <QObject>
#include <QSizeF>

class KActionCollection;
class VyCanvasController;
class VyZoomAction;
class VyZoomHandler;

/// Zooms a canvas as the user wants it, so that what stands at the top left stays there.
class VYWIDGETS_EXPORT VyZoomController : public QObject
{
    Q_OBJECT
public:
    /// Adds the actions "view_zoom", "view_zoom_in" and "view_zoom_out". There are no special buttons so far.
    VyZoomController(VyCanvasController *canvas, VyZoomHandler *handler, KActionCollection *actions, int specialButtons = 0,
                     QObject *parent = nullptr);

    VyZoomAction *zoomAction() const { return m_action; }

public Q_SLOTS:
    /// In points.
    void setDocumentSize(const QSizeF &size);
    void setZoom(VyZoomMode::Mode mode, qreal zoom);

Q_SIGNALS:
    /// The handler already has the new zoom.
    void zoomChanged(VyZoomMode::Mode mode, qreal zoom);

protected:
    bool eventFilter(QObject *viewport, QEvent *event) override;

private:
    void zoomIn();
    void zoomOut();
    void updateCanvas();
    qreal fittingZoom() const;

    VyCanvasController *m_canvas;
    VyZoomHandler *m_handler;
    VyZoomAction *m_action;
    VyZoomMode::Mode m_mode = VyZoomMode::Constant;
    QSizeF m_documentSize;
};
