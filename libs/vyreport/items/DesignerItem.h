// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Set.h"
#include "VyReportDesigner.h"
#include "VyReportDesignerItemRectBase.h"

#include <QDomDocument>
#include <QFontMetricsF>

/// An item of a report that is also a rectangle in the designer. `Self` is the class that derives from it.
template<class Self, class Model> class DesignerItem : public Model, public VyReportDesignerItemRectBase
{
public:
    using VyReportDesignerItemBase::buildXML;
    void buildXML(QDomDocument &document, QDomElement &parent) override
    {
        QDomElement element = document.createElement(Model::typeName());
        Model::write(element);
        element.setAttribute("report:z-index", zValue());
        parent.appendChild(element);
    }

    VyReportDesignerItemBase *clone() override
    {
        QDomDocument document;
        QDomElement parent = document.createElement("clone");
        buildXML(document, parent);
        return new Self(parent.firstChild(), designer(), nullptr);
    }

protected:
    DesignerItem(const QDomNode &element, VyReportDesigner *designer, QGraphicsScene *scene)
        : Model(element)
        , VyReportDesignerItemRectBase(designer)
    {
        init(this, scene);
        setSceneRect(Model::position().toScene(), Model::size().toScene(), DontUpdateProperty);
    }

    /// A new one, of this size in pixels.
    DesignerItem(VyReportDesigner *designer, QGraphicsScene *scene, const QPointF &position, const QSizeF &size, const QString &name)
        : VyReportDesignerItemRectBase(designer)
    {
        Model::setEntityName(designer->suggestEntityName(name));
        init(this, scene);
        setSceneRect(position, size);
    }
};
