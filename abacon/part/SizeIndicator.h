// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QPointer>
#include <QWidget>
#include <Qt>

class QLabel;
class QRubberBand;
class QString;

namespace Orvanta::Abacon
{
/// While a row or column is sized: a line over the canvas where it will end, and a label with its size.
class SizeIndicator
{
public:
    explicit SizeIndicator(QWidget *canvas)
        : m_canvas(canvas) { }
    ~SizeIndicator() { hide(); }

    /// `end` in pixels of the canvas.
    void show(Qt::Orientation direction, int end, const QString &text);
    void hide();

private:
    const QPointer<QWidget> m_canvas;
    QPointer<QRubberBand> m_line; // both are the canvas's children
    QPointer<QLabel> m_label;
};
}
