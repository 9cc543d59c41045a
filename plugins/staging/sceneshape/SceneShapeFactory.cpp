// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SceneShapeFactory.h"

#include "Objects.h"

#include <algorithm>
#include <KLocalizedString>
#include <QDomDocument>
#include <VyShapeLoadingContext.h>
#include <VyXml.h>
#include <VyXmlNS.h>

namespace
{
constexpr QSizeF sizeOfNewScene(150, 150); // points

/// What objects write back, besides the attributes that all shapes share.
const QHash<QString, QStringList> &knownAttributes()
{
    // Keyed by local name, while the attributes carry their prefix, to be compared with
    // nodeName(). An attribute listed here but not saved by its class would get lost.
    static const QHash<QString, QStringList> attributes{
        {"scene", {"dr3d:transform"}},
        {"sphere", {"dr3d:transform", "dr3d:center", "dr3d:size"}},
        {"cube", {"dr3d:transform", "dr3d:min-edge", "dr3d:max-edge"}},
        {"extrude", {"dr3d:transform", "svg:d", "svg:viewBox"}},
        {"rotate", {"dr3d:transform", "svg:d", "svg:viewBox"}},
    };
    return attributes;
}

bool isKnown(const QDomAttr &attribute, const QDomElement &owner, bool topLevel)
{
    static const QStringList shared{"xml:id", "draw:id", "draw:name", "draw:layer", "draw:z-index", "draw:style-name"};
    // Refused on an inner scene, which has neither a place of its own nor a Vy3dScene to keep the
    // camera.
    static const QStringList ofTopLevel{"svg:x", "svg:y", "svg:width", "svg:height", "dr3d:vrp", "dr3d:vpn", "dr3d:vup",
                                        "dr3d:projection", "dr3d:distance", "dr3d:focal-length", "dr3d:shadow-slant",
                                        "dr3d:shade-mode", "dr3d:ambient-color", "dr3d:lighting-mode"};
    const auto additional = VyShapeLoadingContext::additionalAttributeData();
    return shared.contains(attribute.nodeName()) || knownAttributes()[owner.localName()].contains(attribute.nodeName())
        || (topLevel && ofTopLevel.contains(attribute.nodeName()))
        || std::any_of(additional.begin(), additional.end(), [&](const auto &data) {
               return data.ns == attribute.namespaceURI() && data.localName == attribute.localName();
           });
}

bool comesBackWhole(const QDomElement &object, bool topLevel)
{
    if (object.namespaceURI() != VyXmlNS::dr3d || !knownAttributes().contains(object.localName()))
        return false;
    const QDomNamedNodeMap attributes = object.attributes();
    for (int i = 0; i < attributes.count(); ++i) {
        if (!isKnown(attributes.item(i).toAttr(), object, topLevel))
            return false;
    }
    for (QDomElement child = object.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        // Lights directly in the outermost scene are left to Vy3dScene. One in an inner scene goes
        // into the recursion and fails there, as "light" is no key of knownAttributes().
        const bool isLight = topLevel && child.namespaceURI() == VyXmlNS::dr3d && child.localName() == "light";
        // Objects that are not scenes may have no child elements: a cube with a title is declined,
        // and with it the scene around it.
        if (!isLight && (object.localName() != "scene" || !comesBackWhole(child, false)))
            return false;
    }
    return true;
}
}

SceneShapeFactory::SceneShapeFactory()
    : VyShapeFactoryBase("SceneShape", i18n("3D Scene"))
{
    setToolTip(i18n("Shape that displays a simple 3D scene."));
    setIconName("draw-cuboid");
    setLoadingPriority(1);
    setXmlElements({{VyXmlNS::dr3d, {"scene"}}});
}

bool SceneShapeFactory::supports(const VyXmlElement &element, VyShapeLoadingContext &) const
{
    const bool hasSize = element.hasAttributeNS(VyXmlNS::svg, "width") && element.hasAttributeNS(VyXmlNS::svg, "height");
    // The cheap tests come first, so that a DOM tree is built only for a dr3d:scene with both
    // width and height.
    return element.is(VyXmlNS::dr3d, "scene") && hasSize && comesBackWhole(VyXml::toDom(element).documentElement(), true);
}

VyShape *SceneShapeFactory::createDefaultShape(VyDocumentResourceManager *) const
{
    // Without a parent and at top level, so it has a place on the page. It holds no Vy3dScene
    // until loadOdf is called.
    auto *scene = new SceneObject(nullptr, true);
    scene->setShapeId(id());
    scene->setSize(sizeOfNewScene);
    return scene;
}
