// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <VyView.h>
#include <VyZoomHandler.h>

// Ties one document to its canvas, its scrolling and its zoom.
class DrawingCanvas;
class DrawingDocument;
class VyCanvasController;

class DrawingView : public VyView
{
    Q_OBJECT
public:
    DrawingView(VyPart *part, DrawingDocument *document, QWidget *parent);
    ~DrawingView() override;

    QWidget *canvas() const override;
    VyPrintJob *createPrintJob() override;
    void updateReadWrite(bool readWrite) override;
    VyZoomController *zoomController() const override;

private:
    DrawingDocument *m_document;
    // Has to stand before the canvas, which gets its address: so it is there first and destroyed
    // last.
    VyZoomHandler m_zoomHandler;
    std::unique_ptr<DrawingCanvas> m_canvas;
    // A child of the view, like the zoom controller.
    VyCanvasController *m_controller;
    VyZoomController *m_zoomController;
};
