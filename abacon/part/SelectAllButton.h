// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QGraphicsWidget>
#include <QWidget>

class QPalette;

namespace Orvanta::Abacon
{
class CanvasBase;

/// Where the headers meet: selects all cells, and at the second click what was selected before.
class ABACONCOMMON_EXPORT SelectAll
{
public:
    explicit SelectAll(CanvasBase *canvas)
        : m_canvas(canvas) { }

    void toolChanged(const QString &tool); ///< only tools for cells select any
    void paint(QPainter &painter, const QRectF &rect, const QPalette &palette) const;
    void press(Qt::MouseButton button);
    void release(bool isInside);

private:
    CanvasBase *const m_canvas;
    bool m_isCellToolActive = true;
    bool m_isPressed = false;
};

/// As a widget beside the canvas of a view
class SelectAllButton : public QWidget
{
public:
    SelectAllButton(QWidget *parent, CanvasBase *canvas);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    SelectAll m_all;
};

/// As an item in the scene of its canvas. Whoever shows it gives it its place.
class ABACONCOMMON_EXPORT SelectAllButtonItem : public QGraphicsWidget
{
public:
    SelectAllButtonItem(QGraphicsItem *parent, CanvasBase *canvas);

protected:
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;
    void mousePressEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent *event) override;

private:
    SelectAll m_all;
};
}
