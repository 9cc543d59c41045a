// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Objects.h"

#include <QPainter>
#include <Vy3dScene.h>
#include <VyShapeSavingContext.h>
#include <VyViewConverter.h>
#include <VyXmlElement.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

namespace
{
// Loads a scene with its objects, writes it back in the same nesting and draws a mere frame for
// it. loadOdf makes one object per known child element, and each loads itself in turn, down
// through inner scenes. saveObjectOdf takes the same way for writing. The two masks here serve
// reading and writing alike, so that both sides agree on which shared attributes an object has.
constexpr int placeless = VyShape::OdfStyle | VyShape::OdfId | VyShape::OdfName | VyShape::OdfLayer | VyShape::OdfZIndex | VyShape::OdfAdditional;
constexpr int placed = placeless | VyShape::OdfPosition | VyShape::OdfSize;
}

Object3D::Object3D(SceneObject *parent)
    : m_parent(parent)
{
}

Object3D::~Object3D() = default;

bool Object3D::loadOdf(const VyXmlElement &element, VyShapeLoadingContext &)
{
    m_transform = element.attributeNS(VyXmlNS::dr3d, "transform");
    return true;
}

void Object3D::saveOdf(VyShapeSavingContext &) const
{
}

void Object3D::saveObjectOdf(VyShapeSavingContext &context) const
{
    // Must run while the start tag is open. A missing transform and an empty one both end up as no
    // attribute.
    if (!m_transform.isEmpty())
        context.xmlWriter().addAttribute("dr3d:transform", m_transform);
}

// ---- Scenes

SceneObject::SceneObject(SceneObject *parent, bool topLevel)
    : Object3D(parent)
    , m_isTopLevel(topLevel)
{
}

SceneObject::~SceneObject()
{
    // The container base is destroyed only after this body, so it is still whole while the objects
    // go.
    m_objects.clear(); // which leave the container by themselves
}

void SceneObject::paint(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &)
{
    painter.setPen(Qt::black);
    painter.setBrush(Qt::NoBrush);
    painter.drawRect(converter.documentToView(QRectF(QPointF(), size())));
}

void SceneObject::paintComponent(QPainter &, const VyViewConverter &, VyShapePaintingContext &)
{
}

void SceneObject::waitUntilReady() const
{
}

template<class Object> void SceneObject::addObject(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    std::unique_ptr<Object> object;
    // Scenes take a second constructor argument. The branch not taken is dropped at compile time;
    // with a plain if, neither kind of object would build.
    if constexpr (std::is_same_v<Object, SceneObject>)
        object = std::make_unique<SceneObject>(this, false);
    else
        object = std::make_unique<Object>(this);
    object->loadOdf(element, context);
    // Object3D is no shape, so the object has to be added here, where its full type is known. The
    // pointer stays good after the move below, which hands over ownership but leaves the object in
    // place.
    addShape(object.get());
    m_objects.push_back(std::move(object));
}

bool SceneObject::loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    loadOdfAttributes(element, context, m_isTopLevel ? placed : placeless);
    Object3D::loadOdf(element, context);
    // Camera and lights belong to the outermost scene; in inner ones m_scene stays null.
    if (m_isTopLevel)
        m_scene.reset(load3dScene(element));
    // Other elements are passed over, lights among them, since m_scene brings those back.
    for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.is(VyXmlNS::dr3d, "scene"))
            addObject<SceneObject>(child, context);
        else if (child.is(VyXmlNS::dr3d, "sphere"))
            addObject<Sphere>(child, context);
        else if (child.is(VyXmlNS::dr3d, "cube"))
            addObject<Cube>(child, context);
        else if (child.is(VyXmlNS::dr3d, "extrude"))
            addObject<Extrude>(child, context);
        else if (child.is(VyXmlNS::dr3d, "rotate"))
            addObject<Rotate>(child, context);
    }
    return true;
}

void SceneObject::saveOdf(VyShapeSavingContext &context) const
{
    // An inner scene writes nothing here; its turn comes when the outer one calls its
    // saveObjectOdf.
    if (m_isTopLevel)
        saveObjectOdf(context);
}

void SceneObject::saveObjectOdf(VyShapeSavingContext &context) const
{
    VyXmlWriter &writer = context.xmlWriter();
    writer.startElement("dr3d:scene");
    saveOdfAttributes(context, m_isTopLevel ? placed : placeless);
    Object3D::saveObjectOdf(context);
    // Also null in a new scene that was never loaded. Attributes go first, since a start tag takes
    // no more of them once a child has begun.
    if (m_scene) {
        m_scene->saveOdfAttributes(writer);
        m_scene->saveOdfChildren(writer);
    }
    for (const auto &object : m_objects)
        object->saveObjectOdf(context);
    writer.endElement();
}

// ---- What all other objects have in common

void SolidObject::paint(QPainter &, const VyViewConverter &, VyShapePaintingContext &)
{
}

bool SolidObject::loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    loadOdfAttributes(element, context, placeless);
    return Object3D::loadOdf(element, context);
}

/// Objects are written by their scene only.
void SolidObject::saveOdf(VyShapeSavingContext &) const
{
}

void SolidObject::startElement(const char *name, VyShapeSavingContext &context) const
{
    context.xmlWriter().startElement(name);
    // The same mask as in loadOdf. The transform follows, and after it whatever the caller adds.
    saveOdfAttributes(context, placeless);
    Object3D::saveObjectOdf(context);
}
