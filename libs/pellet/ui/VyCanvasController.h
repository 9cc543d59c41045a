// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <memory>
#include <QAbstractScrollArea>

class VyCanvasBase;

/**
 * The scroll area around a canvas.
 *
 * The canvas fills the viewport and never moves: the scroll bars only say, in
 * pixels, which part of the document it shows.
 */
class PELLETUI_EXPORT VyCanvasController : public QAbstractScrollArea
{
    Q_OBJECT
public:
    enum CanvasMode {
        Centered = 0, ///< A document smaller than the viewport stands in its middle.
        Spreadsheet = 4 ///< The document begins at the top left, always.
    };

    explicit VyCanvasController(QWidget *parent = nullptr);
    ~VyCanvasController() override;

    VyCanvasBase *canvas() const;
    void setCanvas(VyCanvasBase *canvas);
    void setCanvasMode(CanvasMode mode);

    /// Where in the viewport the document begins; negative once it is scrolled.
    int canvasOffsetX() const;
    int canvasOffsetY() const;
    /// The rectangle is in pixels from the document's beginning. What is hidden of it comes into view
    /// by the shortest way if `smooth`, else to the middle.
    void ensureVisible(const QRectF &viewRect, bool smooth = false);

public Q_SLOTS:
    void updateCanvasOffsetX();
    void updateCanvasOffsetY();
    void updateDocumentSize(const QSize &viewSize);

Q_SIGNALS:
    /// The pixel of the document that the canvas shows at its top left.
    void moveDocumentOffset(const QPoint &offset);

protected:
    void resizeEvent(QResizeEvent *event) override;
    void scrollContentsBy(int dx, int dy) override;

private:
    friend class VyCanvasBase;
    void forgetCanvas();
    void updateScrollBars();
    void updateOffset();

    struct Private;
    std::unique_ptr<Private> d;
};
