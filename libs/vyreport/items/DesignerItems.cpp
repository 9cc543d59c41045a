// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DesignerItems.h"

#include "OROPrimitives.h"
#include "PrimitivePainter.h"

#include <KLocalizedString>

#include <QFontDatabase>
#include <QPainter>

namespace
{
// Draws the library's items in the designer and gives new ones their first size. An item made from
// an element has its size from there; one made at a position is as large as a sample text or a
// fixed number of pixels. Label, field and text build a text box and pass it to paintBox(), while
// check and image draw in their own ways. Each paint() ends with the handles, so that they lie on
// top of the content.
constexpr QRgb invisibleBorderColor = qRgb(224, 224, 224);

/// As large as the text in the font that new items have.
QSizeF sizeOf(const QString &text)
{
    // Without a flag for word wrap, the empty rectangle does not break the text, so its full width
    // is measured.
    const QFontMetricsF metrics(QFontDatabase::systemFont(QFontDatabase::GeneralFont));
    return metrics.boundingRect(QRectF(), 0, text).size();
}

void paintBox(QPainter *painter, const QRectF &rect, OROTextBox &box)
{
    // The painter works in the item's own coordinates, so the box takes its place and size from
    // the item's rectangle.
    box.setPosition(rect.topLeft());
    box.setSize(rect.size());
    // A dashed line of weight 0 counts as invisible too and is replaced by the grey one.
    if (!box.lineStyle().isVisible())
        box.setLineStyle({1, QColor(invisibleBorderColor), Qt::SolidLine}); // one must see where an item ends
    PrimitivePainter(painter).paint(box);
}
}

// ---- Label

VyReportDesignerItemLabel::VyReportDesignerItemLabel(const QDomNode &element, VyReportDesigner *designer, QGraphicsScene *scene)
    : DesignerItem(element, designer, scene)
{
}

// The size follows the translated word and so differs between languages; the suggested name starts
// from the untranslated "label".
VyReportDesignerItemLabel::VyReportDesignerItemLabel(VyReportDesigner *designer, QGraphicsScene *scene, const QPointF &position)
    : DesignerItem(designer, scene, position, sizeOf(i18n("Label")), "label")
{
}

void VyReportDesignerItemLabel::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    paintBox(painter, rect(), *createBox({}, text()));
    drawHandles(painter);
}

// ---- Field

VyReportDesignerItemField::VyReportDesignerItemField(const QDomNode &element, VyReportDesigner *designer, QGraphicsScene *scene)
    : DesignerItem(element, designer, scene)
{
}

// Measures the text that paint() shows while the data source is empty, so a new field has room for
// it.
VyReportDesignerItemField::VyReportDesignerItemField(VyReportDesigner *designer, QGraphicsScene *scene, const QPointF &position)
    : DesignerItem(designer, scene, position, sizeOf(dataSourceAndObjectTypeName({}, "field")), "field")
{
}

void VyReportDesignerItemField::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    // There is no record to take a value from in the designer, so the text tells the data source
    // and the kind instead.
    paintBox(painter, rect(), *createBox({}, dataSourceAndObjectTypeName(itemDataSource(), "field")));
    drawHandles(painter);
}

// ---- Text

VyReportDesignerItemText::VyReportDesignerItemText(const QDomNode &element, VyReportDesigner *designer, QGraphicsScene *scene)
    : DesignerItem(element, designer, scene)
{
}

VyReportDesignerItemText::VyReportDesignerItemText(VyReportDesigner *designer, QGraphicsScene *scene, const QPointF &position)
    : DesignerItem(designer, scene, position, sizeOf(dataSourceAndObjectTypeName({}, "textarea")), "text")
{
}

void VyReportDesignerItemText::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    paintBox(painter, rect(), *createBox({}, dataSourceAndObjectTypeName(itemDataSource(), "textarea")));
    drawHandles(painter);
}

// ---- Check

VyReportDesignerItemCheck::VyReportDesignerItemCheck(const QDomNode &element, VyReportDesigner *designer, QGraphicsScene *scene)
    : DesignerItem(element, designer, scene)
{
}

// The size is in pixels, as the base class passes it to setSceneRect().
VyReportDesignerItemCheck::VyReportDesignerItemCheck(VyReportDesigner *designer, QGraphicsScene *scene, const QPointF &position)
    : DesignerItem(designer, scene, position, QSizeF(15, 15), "check")
{
}

void VyReportDesignerItemCheck::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    OROCheck check;
    check.setSize(rect().size());
    fillLook(check);
    // Shown as ticked whatever the data source, since no record decides the value here.
    check.setValue(true);
    PrimitivePainter(painter).paint(check);
    drawHandles(painter);
}

// ---- Image

VyReportDesignerItemImage::VyReportDesignerItemImage(const QDomNode &element, VyReportDesigner *designer, QGraphicsScene *scene)
    : DesignerItem(element, designer, scene)
{
}

VyReportDesignerItemImage::VyReportDesignerItemImage(VyReportDesigner *designer, QGraphicsScene *scene, const QPointF &position)
    : DesignerItem(designer, scene, position, QSizeF(100, 100), "image")
{
}

void VyReportDesignerItemImage::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    // Only an image held by the item itself can be shown without data; otherwise a text names the
    // source.
    if (hasInlineImage()) {
        const std::unique_ptr<OROImage> image = createImage(staticImage(), rect().size());
        painter->drawImage(image->place(), image->shown());
    } else {
        painter->drawText(rect(), 0, dataSourceAndObjectTypeName(itemDataSource(), "image"));
    }
    // Unlike the boxes, an image has the grey frame in either case. It is drawn after the picture,
    // which would otherwise cover it.
    painter->setPen(QColor(invisibleBorderColor));
    painter->drawRect(rect());
    drawHandles(painter);
}
