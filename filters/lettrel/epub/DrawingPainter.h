// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <QRectF>
#include <QVector>
#include <vector>

class QPainter;
class VyMarkupShape;
class VyStore;
class VyXmlElement;

/// Makes pictures of drawings, which books have no other way to show.
class DrawingPainter
{
public:
    explicit DrawingPainter(VyStore &package);
    ~DrawingPainter();

    /// Takes all shapes where they stand beside each other. Gives their size in the pixels of a page, or none if they can't be drawn.
    QSize load(QVector<VyXmlElement> shapes);
    void paint(QPainter &painter) const;

private:
    struct Styles;
    const std::unique_ptr<Styles> m_styles;
    std::vector<std::unique_ptr<VyMarkupShape>> m_shapes;
    QRectF m_box;
};
