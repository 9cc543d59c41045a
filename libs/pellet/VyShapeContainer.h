// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyShape.h"

/// A shape that holds others. It deletes those it still has when it dies.
class PELLET_EXPORT VyShapeContainer : public VyShape
{
public:
    VyShapeContainer();
    ~VyShapeContainer() override;

    void addShape(VyShape *shape); ///< On top of the others.
    void insertShape(int place, VyShape *shape); ///< Place 0 is under all others.
    void removeShape(VyShape *shape);
    int shapeCount() const;
    QList<VyShape *> shapes() const;
    virtual int pageNumber() const; ///< Of the page that it is or stands on; 0 if there is none.

    void paint(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context) override;
    /// Paints what the container itself shows, behind its shapes.
    virtual void paintComponent(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context) = 0;

private:
    QList<VyShape *> m_shapes;
};
