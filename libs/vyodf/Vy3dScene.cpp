// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Vy3dScene.h"

#include "VyXml.h"
#include "VyXmlNS.h"
#include "VyXmlWriter.h"

void Vy3dScene::saveOdfAttributes(VyXmlWriter &writer) const
{
    for (const auto &[name, value] : m_attributes)
        writer.addAttribute(name, value);
}

void Vy3dScene::saveOdfChildren(VyXmlWriter &writer) const
{
    writer.addCompleteElement(m_lights);
}

Vy3dScene *load3dScene(const VyXmlElement &element)
{
    // The transformation belongs to the shape, which writes it itself.
    // clang-format off
    static constexpr const char *names[] = {
        "vrp", "vpn", "vup", "projection", "distance", "focal-length", "shadow-slant", "shade-mode", "ambient-color", "lighting-mode",
    };
    // clang-format on
    Vy3dScene scene;
    for (const char *name : names) {
        const QString value = element.attributeNS(VyXmlNS::dr3d, name);
        if (!value.isNull())
            scene.m_attributes << qMakePair(QByteArray("dr3d:") + name, value);
    }
    for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.is(VyXmlNS::dr3d, "light"))
            scene.m_lights += VyXml::toXml(child);
    }
    return scene.m_attributes.isEmpty() && scene.m_lights.isEmpty() ? nullptr : new Vy3dScene(scene);
}
