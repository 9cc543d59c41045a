// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PageMarkup.h"

#include "Dom.h"

#include <VyXml.h>

namespace
{
// Names the placeholder element in the tree and, as "<shapes/>", the text that halves() splits at,
// so both must stay one constant.
constexpr const char *mark = "shapes";

// The layer set shares the namespace of the shapes but belongs to the page, so it is left in
// place.
bool isShape(const QDomElement &child)
{
    return (child.namespaceURI() == VyXmlNS::draw && child.localName() != "layer-set") || child.namespaceURI() == VyXmlNS::dr3d;
}

/// Animations and notes end a page.
bool isBehindShapes(const QDomElement &child)
{
    return child.namespaceURI() == VyXmlNS::presentation || child.namespaceURI() == VyXmlNS::anim;
}
}

bool PageMarkup::isPage(const QDomElement &element)
{
    const QString name = Dom::name(element);
    return name == QLatin1String("draw:page") || name == QLatin1String("style:master-page");
}

void PageMarkup::takeOutShapes(QDomElement page)
{
    QDomElement child = page.firstChildElement();
    // Without any shape, the mark still goes before animations and notes; it is appended if they
    // are missing too.
    while (!child.isNull() && child.nodeName() != mark && !isShape(child) && !isBehindShapes(child))
        child = child.nextSiblingElement();
    // A page that has its mark already stays as it is.
    if (child.nodeName() == mark)
        return;
    const QDomElement place = page.ownerDocument().createElement(mark);
    if (child.isNull())
        page.appendChild(place);
    else
        page.insertBefore(place, child);

    while (!child.isNull()) {
        // Fetched first, since a removed element has no sibling any more.
        const QDomElement next = child.nextSiblingElement();
        if (isShape(child))
            page.removeChild(child);
        child = next;
    }
}

PageMarkup::Halves PageMarkup::halves(const QDomElement &page)
{
    // Needs a page that takeOutShapes() has been through.
    const QByteArray markup = VyXml::toXml(page);
    const QByteArray place = QByteArray("<") + mark + "/>";
    const int at = markup.indexOf(place);
    return {markup.left(at), markup.mid(at + place.size())};
}
