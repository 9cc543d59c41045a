// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymainui_export.h"

class QString;
class QWidget;
class VyComponentData;
class VyDocument;

class VYMAINUI_EXPORT VyTemplateCreateDia
{
public:
    /// Asks for a name and keeps the document as a template among those of the resource type.
    static void createTemplate(const QString &resourceType, const QString &extension, const VyComponentData &component,
                               VyDocument *document, QWidget *parent);
};
