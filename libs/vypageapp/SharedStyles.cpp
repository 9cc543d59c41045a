// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SharedStyles.h"

#include "VyPAPage.h"

#include <algorithm>
#include <MarkupBuffer.h>
#include <QDomDocument>
#include <VyGenStyles.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfStylesReader.h>
#include <VyShapeLoadingContext.h>
#include <VyShapeSavingContext.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

namespace
{
/// Of groups that of their first shape: programs keep them on one layer.
QString layerOf(const QDomElement &drawing)
{
    QDomElement element = drawing;
    while (!element.isNull() && !element.hasAttributeNS(VyXmlNS::draw, "layer"))
        element = element.firstChildElement();
    return element.attributeNS(VyXmlNS::draw, "layer");
}
}

SharedStyles::SharedStyles() = default;
SharedStyles::~SharedStyles() = default;

void SharedStyles::load(const VyXmlDocument &styles, VyStore *store, VyDocumentResourceManager *resources)
{
    const VyXmlElement root = styles.documentElement();
    // Only these: automatic styles of the pages may have the same names.
    VyOdfStylesReader reader;
    reader.createStyleMap(styles, true);
    VyOdfLoadingContext odfContext(reader, store);
    VyShapeLoadingContext context(odfContext, resources);
    context.setCommonStylesStay(true);

    addFonts(root);
    const VyXmlElement common = VyXml::namedItemNS(root, VyXmlNS::office, "styles");
    for (VyXmlElement style = common.firstChildElement(); !style.isNull(); style = style.nextSiblingElement()) {
        if (style.hasAttributeNS(VyXmlNS::orvanta, "shape"))
            continue; // these shapes write their styles themselves
        m_common.push_back(std::make_unique<VyMarkupShape>());
        m_common.back()->loadOdf(style, context);
    }
    const VyXmlElement masters = VyXml::namedItemNS(root, VyXmlNS::office, "master-styles");
    for (VyXmlElement part = masters.firstChildElement(); !part.isNull(); part = part.nextSiblingElement()) {
        if (part.is(VyXmlNS::draw, "layer-set"))
            readLayers(part);
        if (part.is(VyXmlNS::style, "master-page"))
            m_masters.push_back(std::make_unique<VyPAPage>());
        else
            m_masters.push_back(std::make_unique<VyMarkupShape>());
        m_masters.back()->loadOdf(part, context);
    }
}

void SharedStyles::addFonts(const VyXmlElement &content)
{
    const VyXmlElement fonts = VyXml::namedItemNS(content, VyXmlNS::office, "font-face-decls");
    for (VyXmlElement font = fonts.firstChildElement(); !font.isNull(); font = font.nextSiblingElement()) {
        const QString name = font.attributeNS(VyXmlNS::style, "name");
        const bool isKnown = std::any_of(m_fonts.begin(), m_fonts.end(), [&](const auto &known) { return known.first == name; });
        if (!isKnown)
            m_fonts.emplace_back(name, VyXml::toXml(font));
    }
}

void SharedStyles::readLayers(const VyXmlElement &layers)
{
    for (VyXmlElement layer = layers.firstChildElement(); !layer.isNull(); layer = layer.nextSiblingElement()) {
        const QString name = layer.attributeNS(VyXmlNS::draw, "name"), display = layer.attributeNS(VyXmlNS::draw, "display");
        if (display == "none" || display == "printer")
            m_unseenLayers.insert(name);
        if (display == "none" || display == "screen")
            m_unprintedLayers.insert(name);
        if (layer.attributeNS(VyXmlNS::draw, "protected") == "true")
            m_lockedLayers.insert(name);
    }
}

VyPAPage *SharedStyles::master(const QString &name) const
{
    VyPAPage *found = nullptr;
    for (const auto &part : m_masters) {
        auto *master = dynamic_cast<VyPAPage *>(part.get());
        if (master && (!found || master->name() == name))
            found = master;
    }
    return found;
}

static bool liesOn(const QSet<QString> &layers, const VyShape *shape)
{
    const auto *drawing = layers.isEmpty() ? nullptr : dynamic_cast<const VyMarkupShape *>(shape);
    return drawing && layers.contains(layerOf(drawing->markup().documentElement()));
}

bool SharedStyles::isHidden(const VyShape *shape, bool onPaper) const
{
    return liesOn(onPaper ? m_unprintedLayers : m_unseenLayers, shape);
}

bool SharedStyles::isLocked(const VyShape *shape) const
{
    return liesOn(m_lockedLayers, shape);
}

// ---- Saving

QByteArray SharedStyles::markup(const Parts &parts, VyShapeSavingContext &document)
{
    MarkupBuffer markup;
    VyShapeSavingContext context(*markup.writer(), document);
    for (const auto &part : parts)
        part->saveOdf(context);
    return markup.bytes();
}

void SharedStyles::save(VyShapeSavingContext &document) const
{
    VyGenStyles &styles = document.mainStyles();
    for (const auto &font : m_fonts)
        styles.insertRawOdfStyles(VyGenStyles::FontFaceDecls, font.second);
    styles.insertRawOdfStyles(VyGenStyles::DocumentStyles, markup(m_common, document));
    styles.insertRawOdfStyles(VyGenStyles::MasterStyles, markup(m_masters, document));
}
