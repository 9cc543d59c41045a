// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyShapeFactoryBase.h"

#include <KPluginMetaData>

class VyDeferredShapeFactoryBase;

/// Stands for a shape whose library is loaded only when the first one is made.
class DeferredShapeFactory : public VyShapeFactoryBase
{
    Q_OBJECT
public:
    explicit DeferredShapeFactory(const KPluginMetaData &plugin);

    bool supports(const VyXmlElement &element, VyShapeLoadingContext &context) const override;
    VyShape *createDefaultShape(VyDocumentResourceManager *documentResources = nullptr) const override;

private:
    KPluginMetaData m_plugin;
    mutable VyDeferredShapeFactoryBase *m_factory = nullptr;
};
