// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPAPage.h"

#include <VyOdfLoadingContext.h>
#include <VyOdfStylesReader.h>
#include <VyPageLayout.h>
#include <VyShapeLoadingContext.h>
#include <VyShapeRegistry.h>
#include <VyXml.h>
#include <VyXmlNS.h>

namespace
{
// Builds a page or a master from its element and paints it in layers. Loading divides the work:
// children that the shape registry accepts become shapes, while m_paper reads the whole element,
// to paint the background and write the markup back. Painting puts the master's paper lowest, then
// the page's own, then the master's shapes; the page's shapes are left to the caller. Size is held
// by both the container and m_paper, so changes go through setPaperSize().
bool hidesMasterShapes(const VyXmlElement &page, const VyOdfStylesReader &styles)
{
    const VyXmlElement *style = styles.findStyle(page.attributeNS(VyXmlNS::draw, "style-name"), "drawing-page");
    return style
        && VyXml::namedItemNS(*style, VyXmlNS::style, "drawing-page-properties")
               .attributeNS(VyXmlNS::presentation, "background-objects-visible")
        == "false";
}
}

VyPAPage::VyPAPage()
{
    const VyPageLayout usual;
    setPaperSize({usual.width, usual.height});
}

void VyPAPage::setPaperSize(const QSizeF &size)
{
    setSize(size);
    m_paper.setSize(size);
}

QString VyPAPage::name() const
{
    return m_name;
}

void VyPAPage::setMaster(VyPAPage *master)
{
    // The size is copied once, so the master must be loaded before this call.
    m_master = master;
    setPaperSize(master->size());
}

void VyPAPage::setNumber(int number)
{
    m_number = number;
}

int VyPAPage::pageNumber() const
{
    return m_number;
}

void VyPAPage::paintComponent(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context)
{
    if (m_isMaster)
        return; // its pages paint its background, under their own
    if (m_master)
        m_master->m_paper.paint(painter, converter, context);
    m_paper.paint(painter, converter, context);
    if (m_master && m_showsMasterShapes) {
        // Pages share their master, so it gets the number of this page right before it paints.
        m_master->setNumber(m_number);
        m_master->paint(painter, converter, context);
    }
}

bool VyPAPage::loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    const VyOdfStylesReader &styles = context.odfLoadingContext().stylesReader();
    m_isMaster = element.is(VyXmlNS::style, "master-page");
    m_name = element.attributeNS(m_isMaster ? VyXmlNS::style : VyXmlNS::draw, "name");
    m_showsMasterShapes = !hidesMasterShapes(element, styles);
    // Without a known layout the size stays as it was.
    if (const VyXmlElement *pageLayout = styles.findStyle(element.attributeNS(VyXmlNS::style, "page-layout-name"))) {
        VyPageLayout layout;
        layout.loadOdf(*pageLayout);
        setPaperSize({layout.width, layout.height});
    }

    QList<VyShape *> shapes;
    for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.is(VyXmlNS::draw, "layer-set"))
            continue;
        // A child that gives no shape is skipped here and remains in m_paper.
        if (VyShape *shape = VyShapeRegistry::instance()->createShapeFromOdf(child, context))
            VyShape::insertByZIndex(shape, shapes);
    }
    // Added after sorting, because the order of adding now decides what lies on top.
    for (VyShape *shape : qAsConst(shapes)) {
        shape->setZIndex(-1); // from now on their order says it
        addShape(shape);
    }
    const bool isLoaded = m_paper.loadOdf(element, context);
    setPaperSize(size()); // which the markup itself doesn't say
    return isLoaded;
}

void VyPAPage::saveOdf(VyShapeSavingContext &context) const
{
    saveOdf(context, shapes());
}

void VyPAPage::saveOdf(VyShapeSavingContext &context, const QList<VyShape *> &shapes) const
{
    m_paper.saveOdf(context, shapes);
}
