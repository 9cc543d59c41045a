// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DesignerItem.h"
#include "VyReportItemCheck.h"
#include "VyReportItemField.h"
#include "VyReportItemImage.h"
#include "VyReportItemLabel.h"
#include "VyReportItemText.h"

// How the library's own items show themselves in the designer. Each can be made from its element, or at a position in a scene.

class VyReportDesignerItemLabel : public DesignerItem<VyReportDesignerItemLabel, VyReportItemLabel>
{
public:
    // Also used by clone(), with a null scene and an element that buildXML() has just written.
    VyReportDesignerItemLabel(const QDomNode &element, VyReportDesigner *designer, QGraphicsScene *scene);
    // The designer must not be null here, as it is asked for the new item's name.
    VyReportDesignerItemLabel(VyReportDesigner *designer, QGraphicsScene *scene, const QPointF &position);

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;
};

// Shows the name of its data source where a report has the value.
class VyReportDesignerItemField : public DesignerItem<VyReportDesignerItemField, VyReportItemField>
{
public:
    // The rectangle follows the position and size that the model has read, without writing their
    // properties again.
    VyReportDesignerItemField(const QDomNode &element, VyReportDesigner *designer, QGraphicsScene *scene);
    VyReportDesignerItemField(VyReportDesigner *designer, QGraphicsScene *scene, const QPointF &position);

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;
};

// Painted like a field, but with "textarea" as the kind in the shown text and in the measuring of
// a new one.
class VyReportDesignerItemText : public DesignerItem<VyReportDesignerItemText, VyReportItemText>
{
public:
    VyReportDesignerItemText(const QDomNode &element, VyReportDesigner *designer, QGraphicsScene *scene);
    VyReportDesignerItemText(VyReportDesigner *designer, QGraphicsScene *scene, const QPointF &position);

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;
};

// Takes its look from the item but not its value: the designer draws it ticked.
class VyReportDesignerItemCheck : public DesignerItem<VyReportDesignerItemCheck, VyReportItemCheck>
{
public:
    VyReportDesignerItemCheck(const QDomNode &element, VyReportDesigner *designer, QGraphicsScene *scene);
    // Has no text to measure, so it starts at 15 by 15 pixels.
    VyReportDesignerItemCheck(VyReportDesigner *designer, QGraphicsScene *scene, const QPointF &position);

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;
};

// Shows its picture if it holds one inline, otherwise the name of the data source.
class VyReportDesignerItemImage : public DesignerItem<VyReportDesignerItemImage, VyReportItemImage>
{
public:
    VyReportDesignerItemImage(const QDomNode &element, VyReportDesigner *designer, QGraphicsScene *scene);
    // Starts at 100 by 100 pixels, whatever picture it gets later.
    VyReportDesignerItemImage(VyReportDesigner *designer, QGraphicsScene *scene, const QPointF &position);

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;
};
