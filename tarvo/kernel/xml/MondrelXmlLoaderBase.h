// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QObject>

class VyXmlElement;

namespace Mondrel
{
class Project;
class XMLLoaderObject;

/// Reads projects of the former format, in which schedule managers are elements named "mondrel".
class MONDRELKERNEL_EXPORT MondrelXmlLoaderBase : public QObject
{
    Q_OBJECT
public:
    bool load(Project *project, const VyXmlElement &element, XMLLoaderObject &context);
};
}
