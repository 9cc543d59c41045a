// SPDX-License-Identifier: LGPL-2.0-or-later
#include "KeptGraphicStyle.h"

#include "Dom.h"
#include "VyShapeLoadingContext.h"

#include <QSet>
#include <VyGenStyle.h>
#include <VyXmlElement.h>

// Keeps the graphic style that a loaded shape names and writes back what the shape does not set on
// its own. Loading puts the style name on a throwaway group element, so that KeptParts::keep()
// copies the style and its parents as it does for other markup. Saving climbs from that style to
// its ancestors; the first value found for a property wins.
void KeptGraphicStyle::load(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    m_parts = KeptParts::of(context);
    m_name = element.attributeNS(VyXmlNS::draw, "style-name");
    QDomDocument document;
    QDomElement reference = document.createElementNS(VyXmlNS::draw, "draw:g");
    reference.setAttributeNS(VyXmlNS::draw, "draw:style-name", m_name);
    m_parts->keep(reference, context.odfLoadingContext());
}

void KeptGraphicStyle::save(VyGenStyle &style, VyShapeSavingContext &context) const
{
    QSet<QString> visited; // a damaged file may name a style as its own ancestor
    for (QString name = m_name; !name.isEmpty() && !visited.contains(name);) {
        visited.insert(name);
        // A style that the document writes itself can serve as parent and brings its own
        // ancestors, so the climb ends here.
        if (m_parts->stays({"graphic", name})) {
            style.setParentName(name);
            return;
        }
        // A copy, because KeptParts::save() changes names and links inside the element it gets.
        const QDomElement kept = m_parts->style({"graphic", name}).cloneNode().toElement();
        name = Dom::attribute(kept, "style:parent-style-name");
        for (QDomElement group = kept.firstChildElement(); !group.isNull(); group = group.nextSiblingElement()) {
            if (Dom::name(group) != "style:graphic-properties")
                continue;
            m_parts->save(group, context);
            const QDomNamedNodeMap properties = group.attributes();
            for (int i = 0; i < properties.count(); ++i) {
                const QDomAttr property = properties.item(i).toAttr();
                const QByteArray propertyName = Dom::name(property).toUtf8();
                if (style.property(propertyName.constData()).isEmpty())
                    style.addProperty(propertyName.constData(), property.value());
            }
        }
    }
}
