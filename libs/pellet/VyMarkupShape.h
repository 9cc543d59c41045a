// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyShape.h"

/**
 * A drawing that nobody else understands: it is kept as it was read, with the
 * styles and files it names, so that opening and saving loses nothing.
 *
 * It holds everything itself; the package it came from may be gone.
 */
class PELLET_EXPORT VyMarkupShape : public VyShape
{
public:
    VyMarkupShape();
    ~VyMarkupShape() override;

    void paint(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context) override;
    bool loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context) override;
    void saveOdf(VyShapeSavingContext &context) const override;

private:
    struct Private;
    std::unique_ptr<Private> d;
};
