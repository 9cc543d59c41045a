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
bool hidesMasterShapes(const VyXmlElement &page, const VyOdfStylesReader &styles)
{
    const VyXmlElement *style = styles.findStyle(page.attributeNS(VyXmlNS::draw, "style-name"), "drawing-page");
    return style
        && VyXml::namedItemNS(*style, VyXmlNS::style, "drawing-page-properties")
               .attributeNS(VyXmlNS::presentation, "background-objects-visible") == "false";
}
}

QString VyPAPage::name() const
{
    return m_name;
}

void VyPAPage::setMaster(VyPAPage *master)
{
    m_master = master;
    setSize(master->size());
    m_paper.setSize(master->size());
}

void VyPAPage::paintComponent(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context)
{
    if (!m_master)
        return; // only pages have paper to paint on
    m_master->m_paper.paint(painter, converter, context);
    m_paper.paint(painter, converter, context);
    if (m_showsMasterShapes)
        m_master->paint(painter, converter, context);
}

bool VyPAPage::loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    const VyOdfStylesReader &styles = context.odfLoadingContext().stylesReader();
    m_name = element.attributeNS(element.is(VyXmlNS::draw, "page") ? VyXmlNS::draw : VyXmlNS::style, "name");
    m_showsMasterShapes = !hidesMasterShapes(element, styles);
    if (const VyXmlElement *pageLayout = styles.findStyle(element.attributeNS(VyXmlNS::style, "page-layout-name"))) {
        VyPageLayout layout;
        layout.loadOdf(*pageLayout);
        setSize({layout.width, layout.height});
        m_paper.setSize(size());
    }

    for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.is(VyXmlNS::draw, "layer-set"))
            continue;
        if (VyShape *shape = VyShapeRegistry::instance()->createShapeFromOdf(child, context))
            addShape(shape);
    }
    const QSizeF paper = size();
    const bool isLoaded = m_paper.loadOdf(element, context);
    m_paper.setSize(paper);
    return isLoaded;
}

void VyPAPage::saveOdf(VyShapeSavingContext &context) const
{
    m_paper.saveOdf(context, shapes());
}
