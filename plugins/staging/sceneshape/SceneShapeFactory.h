// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyShapeFactoryBase.h>

class SceneShapeFactory : public VyShapeFactoryBase
{
    Q_OBJECT
public:
    SceneShapeFactory();

    /// Only scenes that come back whole; pellet keeps all others as they are.
    bool supports(const VyXmlElement &element, VyShapeLoadingContext &context) const override;
    VyShape *createDefaultShape(VyDocumentResourceManager *documentResources = nullptr) const override;
};
