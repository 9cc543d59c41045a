// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Objects.h"

#include <VyGenStyle.h>
#include <VyOdfLoadingContext.h>
#include <VyShapeLoadingContext.h>
#include <VyShapeSavingContext.h>
#include <VyStyleStack.h>
#include <VyUnit.h>
#include <VyXmlElement.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

namespace
{
// Reads and writes the solid objects: geometry as attributes of the element, looks as properties
// of its style. Each loadOdf takes the attributes of its own class and then hands on to
// SolidObject for the shared ones. In loadStyle the base class goes first, while saveStyle adds
// its own properties before it passes the style to the base. Fields keep their initial value when
// a style lacks the property, and some are then left out again on saving.
Vector3D vector(const VyXmlElement &element, const char *attribute, const char *otherwise)
{
    return Vector3D::fromText(element.attributeNS(VyXmlNS::dr3d, attribute, otherwise));
}

// Gives an empty string when the style lacks the property, which the callers rely on.
QString styleProperty(VyShapeLoadingContext &context, const char *name)
{
    return context.odfLoadingContext().styleStack().property(VyXmlNS::dr3d, name);
}

// Text that is no plain number leaves the value as it was: "90" sets an end angle of 90, "90deg"
// leaves it at 360.
void readNumber(VyShapeLoadingContext &context, const char *name, double &number)
{
    bool isNumber = false;
    const double value = styleProperty(context, name).toDouble(&isNumber);
    if (isNumber)
        number = value;
}

// Takes whole numbers only: "12.5" fails in toInt, and the field stays at -1.
void readNumber(VyShapeLoadingContext &context, const char *name, int &number)
{
    bool isNumber = false;
    const int value = styleProperty(context, name).toInt(&isNumber);
    if (isNumber)
        number = value;
}

void readFlag(VyShapeLoadingContext &context, const char *name, bool &flag)
{
    const QString value = styleProperty(context, name);
    // A missing property keeps the default, but any text other than "true" turns the flag off.
    if (!value.isEmpty())
        flag = value == "true";
}
}

bool Sphere::loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    // The last argument replaces a missing attribute, so a loaded sphere has both values and saves
    // them explicitly.
    m_center = vector(element, "center", "(0 0 0)");
    m_size = vector(element, "size", "(5000.0 5000.0 5000.0)");
    return SolidObject::loadOdf(element, context);
}

void Sphere::saveObjectOdf(VyShapeSavingContext &context) const
{
    // Leaves the element open, with the shared attributes and the transform in it; the calls below
    // add to it and end it.
    startElement("dr3d:sphere", context);
    context.xmlWriter().addAttribute("dr3d:center", m_center.toText());
    context.xmlWriter().addAttribute("dr3d:size", m_size.toText());
    context.xmlWriter().endElement();
}

bool Cube::loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    // Without attributes the cube reaches from -2500 to 2500 on each axis, the same 5000 as the
    // default size of a sphere.
    m_minEdge = vector(element, "min-edge", "(-2500.0 -2500.0 -2500.0)");
    m_maxEdge = vector(element, "max-edge", "(2500.0 2500.0 2500.0)");
    return SolidObject::loadOdf(element, context);
}

void Cube::saveObjectOdf(VyShapeSavingContext &context) const
{
    startElement("dr3d:cube", context);
    context.xmlWriter().addAttribute("dr3d:min-edge", m_minEdge.toText());
    context.xmlWriter().addAttribute("dr3d:max-edge", m_maxEdge.toText());
    context.xmlWriter().endElement();
}

// ---- Outlines that are moved or turned

bool SweptObject::loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    m_path = element.attributeNS(VyXmlNS::svg, "d");
    m_viewBox = element.attributeNS(VyXmlNS::svg, "viewBox");
    return SolidObject::loadOdf(element, context);
}

void SweptObject::saveOutline(const char *name, VyShapeSavingContext &context) const
{
    // Makes one complete element without children. How the outline is swept is not written here,
    // as that belongs to the style.
    startElement(name, context);
    context.xmlWriter().addAttribute("svg:d", m_path);
    context.xmlWriter().addAttribute("svg:viewBox", m_viewBox);
    context.xmlWriter().endElement();
}

void SweptObject::loadStyle(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    SolidObject::loadStyle(element, context);
    readFlag(context, "close-front", m_closeFront);
    readFlag(context, "close-back", m_closeBack);
    readNumber(context, "back-scale", m_backScale);
}

QString SweptObject::saveStyle(VyGenStyle &style, VyShapeSavingContext &context) const
{
    // Both flags are written even when true, so a style that said nothing of them comes back with
    // them spelt out.
    style.addProperty("dr3d:close-front", m_closeFront);
    style.addProperty("dr3d:close-back", m_closeBack);
    if (m_backScale != 1)
        style.addProperty("dr3d:back-scale", QString::number(m_backScale));
    return SolidObject::saveStyle(style, context);
}

void Extrude::loadStyle(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    SweptObject::loadStyle(element, context);
    const QString depth = styleProperty(context, "depth");
    // Converted to points: 2cm becomes about 56.69. Without the property the field stays empty,
    // which is not the same as a depth of 0.
    if (!depth.isEmpty())
        m_depth = VyUnit::parseValue(depth);
}

QString Extrude::saveStyle(VyGenStyle &style, VyShapeSavingContext &context) const
{
    // A depth that was not given must stay out, or it would override the default of the program
    // that reads the file.
    if (m_depth)
        style.addPropertyPt("dr3d:depth", *m_depth);
    return SweptObject::saveStyle(style, context);
}

void Extrude::saveObjectOdf(VyShapeSavingContext &context) const
{
    saveOutline("dr3d:extrude", context);
}

void Rotate::loadStyle(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    SweptObject::loadStyle(element, context);
    readNumber(context, "horizontal-segments", m_horizontalSegments);
    readNumber(context, "vertical-segments", m_verticalSegments);
    readNumber(context, "end-angle", m_endAngle);
}

QString Rotate::saveStyle(VyGenStyle &style, VyShapeSavingContext &context) const
{
    if (m_horizontalSegments != -1)
        style.addProperty("dr3d:horizontal-segments", m_horizontalSegments);
    if (m_verticalSegments != -1)
        style.addProperty("dr3d:vertical-segments", m_verticalSegments);
    // A full turn is left out, even where the source style named it.
    if (m_endAngle != 360)
        style.addProperty("dr3d:end-angle", QString::number(m_endAngle));
    return SweptObject::saveStyle(style, context);
}

void Rotate::saveObjectOdf(VyShapeSavingContext &context) const
{
    saveOutline("dr3d:rotate", context);
}
