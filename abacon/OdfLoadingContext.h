// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyXmlElement.h>

#include <QHash>
#include <QString>

class VyOdfLoadingContext;
class VyShapeLoadingContext;

namespace Orvanta::Abacon
{
/// What the readers of sheets and cells share while a file is loaded.
class OdfLoadingContext
{
public:
    explicit OdfLoadingContext(VyOdfLoadingContext &context) : odfContext(context) {}

    VyOdfLoadingContext &odfContext;
    VyShapeLoadingContext *shapeContext = nullptr;
    QHash<QString, VyXmlElement> validationElements; // by name
};
}
