// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <QRectF>
#include <QVector>
#include <vector>
#include <VyXmlElement.h>

class QPainter;
class VyMarkupShape;
class VyStore;

/// Makes pictures of drawings, which books have no other way to show.
class DrawingPainter
{
public:
    /// `drawing` is one that stands whole inside a text, with styles of its own; else the shapes belong to the text itself.
    explicit DrawingPainter(VyStore &package, const VyXmlElement &drawing = VyXmlElement());
    ~DrawingPainter();

    /// Takes all shapes where they stand beside each other. Gives their size in the pixels of a page, or none if they can't be drawn.
    QSize load(QVector<VyXmlElement> shapes);
    /// The same for the first page of the drawing, with the room around its shapes.
    QSize loadPage();
    /// Of what was loaded, from the place where it is anchored; in pixels.
    QPoint topLeft() const;
    void paint(QPainter &painter) const;

private:
    struct Styles;
    QSize sizeInPixels() const;

    const std::unique_ptr<Styles> m_styles;
    const VyXmlElement m_drawing;
    std::vector<std::unique_ptr<VyMarkupShape>> m_shapes;
    QRectF m_box;
};
