// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QWidget>

namespace Orvanta::Abacon
{
class Canvas;

/// Where the headers meet: selects all cells, and at the second click what was selected before.
class SelectAllButton : public QWidget
{
public:
    SelectAllButton(QWidget *parent, Canvas *canvas);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    Canvas *const m_canvas;
    bool m_isCellToolActive = true;
    bool m_isPressed = false;
};
}
