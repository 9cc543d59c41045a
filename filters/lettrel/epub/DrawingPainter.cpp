// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingPainter.h"

#include <algorithm>
#include <QPainter>
#include <VyMarkupShape.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfReadStore.h>
#include <VyShapeLoadingContext.h>
#include <VyShapePaintingContext.h>
#include <VyViewConverter.h>
#include <VyXmlElement.h>
#include <VyXmlNS.h>

namespace
{
constexpr double pixelsPerPoint = 96 / 72.0;
constexpr double largestSide = 2000; // in points; no page is larger
}

struct DrawingPainter::Styles {
    explicit Styles(VyStore &package)
        : package(&package)
    {
        QString message;
        this->package.loadAndParse(message); // what could not be read has told so already
    }

    VyOdfReadStore package;
    VyOdfLoadingContext odf{package.styles(), package.store()};
    VyShapeLoadingContext context{odf, nullptr};
};

DrawingPainter::DrawingPainter(VyStore &package)
    : m_styles(std::make_unique<Styles>(package))
{
}

DrawingPainter::~DrawingPainter() = default;

QSize DrawingPainter::load(QVector<VyXmlElement> shapes)
{
    const auto layer = [](const VyXmlElement &shape) { return shape.attributeNS(VyXmlNS::draw, "z-index").toInt(); };
    std::stable_sort(shapes.begin(), shapes.end(), [&](const VyXmlElement &a, const VyXmlElement &b) { return layer(a) < layer(b); });
    m_shapes.clear();
    m_box = QRectF();
    for (const VyXmlElement &element : qAsConst(shapes)) {
        auto shape = std::make_unique<VyMarkupShape>();
        if (!shape->loadOdf(element, m_styles->context))
            continue;
        const double overhang = shape->overhang() + 1;
        m_box |= QRectF(shape->position(), shape->size()).adjusted(-overhang, -overhang, overhang, overhang);
        m_shapes.push_back(std::move(shape));
    }
    const bool isPicture = !m_box.isEmpty() && qMax(m_box.width(), m_box.height()) < largestSide;
    return isPicture ? (m_box.size() * pixelsPerPoint).toSize().expandedTo(QSize(1, 1)) : QSize();
}

void DrawingPainter::paint(QPainter &painter) const
{
    painter.setRenderHint(QPainter::Antialiasing);
    for (const auto &shape : m_shapes) {
        painter.save();
        painter.translate((shape->position() - m_box.topLeft()) * pixelsPerPoint);
        VyShapePaintingContext context;
        shape->paint(painter, VyViewConverter(pixelsPerPoint, pixelsPerPoint), context);
        painter.restore();
    }
}
