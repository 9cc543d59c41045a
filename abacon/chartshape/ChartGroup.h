// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ChartShape.h"

#include <map>
#include <VyShapeObserver.h>

/// Drawings grouped with charts, which show their cells there as well.
class ABACONCHARTS_EXPORT ChartGroup : public VyMarkupShape, private VyShapeObserver
{
public:
    /// The frames with a chart in and below an element.
    static QList<VyXmlElement> chartFrames(const VyXmlElement &element, VyShapeLoadingContext &context);

    bool loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context) override;
    void saveOdf(VyShapeSavingContext &context) const override;
    void changeSheet(const Orvanta::Abacon::Sheet *from, Orvanta::Abacon::Sheet *to); ///< As a chart does.

protected:
    bool paintObject(QPainter &painter, const QString &link, const QRectF &rect) const override;

private:
    void shapeUpdated(const VyShape *shape) override;
    void shapeDying(VyShape *shape) override;

    std::map<QString, std::unique_ptr<ChartShape>> m_charts; // by link
};
