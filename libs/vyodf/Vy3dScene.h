// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QByteArray>
#include <QList>
#include <QPair>
#include <QString>

class VyXmlElement;
class VyXmlWriter;

/// The camera and lights of a 3D scene, kept word for word for the next time it is saved.
class VYODF_EXPORT Vy3dScene
{
public:
    void saveOdfAttributes(VyXmlWriter &writer) const;
    void saveOdfChildren(VyXmlWriter &writer) const;

private:
    friend VYODF_EXPORT Vy3dScene *load3dScene(const VyXmlElement &element);
    Vy3dScene() = default;

    QList<QPair<QByteArray, QString>> m_attributes;
    QByteArray m_lights;
};

/// The caller owns it; null when there is nothing to keep.
VYODF_EXPORT Vy3dScene *load3dScene(const VyXmlElement &element);
