// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QFont>
#include <QPalette>
#include <QSizeF>

class QCursor;
class QPainter;
class VyPointerEvent;

namespace Orvanta::Abacon
{
class CanvasBase;
class Region;
class Selection;
class Sheet;

/**
 * The names of the rows or columns beside a canvas, by which whole lines are selected and sized.
 *
 * A widget or an item in a scene brings the events and what is purely virtual here. Places in events are pixels of the
 * header; lines count in points of the document, which run to the left on right-to-left sheets.
 */
class ABACONCOMMON_EXPORT Header
{
public:
    virtual ~Header();

    void paint(QPainter &painter, const QRectF &exposed);
    void mousePress(VyPointerEvent *event);
    void mouseMove(VyPointerEvent *event);
    void mouseRelease(VyPointerEvent *event);
    void mouseDoubleClick(VyPointerEvent *event);
    void focusOut();
    /// Only tools for cells select lines.
    void toolChanged(const QString &toolId);

    QFont headerFont() const { return m_font; }
    void setHeaderFont(const QFont &font);
    int marker() const { return m_anchor; } ///< the line that was pressed last
    /// All selected lines get this size in points; 0 hides them.
    void equalize(double size);

    virtual QSizeF size() const = 0;
    virtual void scroll(double dx, double dy) = 0;
    virtual void update() = 0;

protected:
    /// For rows if the lines follow each other vertically.
    Header(CanvasBase *canvas, Qt::Orientation direction);

    virtual void setCursor(const QCursor &cursor) = 0;
    virtual QPalette palette() const = 0;
    /// While a line is sized: where it will end, in pixels of the canvas, and how large it will be.
    virtual void showSizeIndicator(int end, const QString &text) = 0;
    virtual void removeSizeIndicator() = 0;

    CanvasBase *canvas() const { return m_canvas; }
    bool isMousePressed() const { return m_isMousePressed; }
    bool isMirrored() const;

private:
    enum Drag {
        NoDrag,
        Selecting,
        Resizing,
    };

    Sheet *sheet() const;
    Selection *selection() const;
    bool isRows() const { return m_direction == Qt::Vertical; }
    int lastLine() const;
    double along(const QPointF &point) const { return isRows() ? point.y() : point.x(); }

    // Lines, in points
    double position(int line) const;
    double visibleSize(int line) const;
    int lineAt(double place) const;
    int borderAt(double place) const;
    double documentPlace(const QPointF &headerPoint) const;
    QRectF viewRect(int line) const;

    QRect wholeLine(int line) const;
    Region linesWith(int line) const;
    void selectLine(int line, Qt::KeyboardModifiers modifiers);
    void extendSelection(const QPointF &headerPoint);
    double sizeUpTo(const QPointF &headerPoint) const;
    void indicateSize(const QPointF &headerPoint);

    CanvasBase *const m_canvas;
    const Qt::Orientation m_direction;
    QFont m_font;
    Drag m_drag = NoDrag;
    int m_anchor = 1;
    int m_resized = 1;
    QPointF m_pressed;
    bool m_isMousePressed = false;
    bool m_isCellToolActive = true;
};

class ABACONCOMMON_EXPORT RowHeader : public Header
{
protected:
    explicit RowHeader(CanvasBase *canvas)
        : Header(canvas, Qt::Vertical) { }
};

class ABACONCOMMON_EXPORT ColumnHeader : public Header
{
protected:
    explicit ColumnHeader(CanvasBase *canvas)
        : Header(canvas, Qt::Horizontal) { }
};
}
