// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

class QDomElement;
class VyXmlElement;

namespace Mondrel
{
/// What the receiver of a work package may bring back.
struct MONDRELKERNEL_EXPORT WorkPackageSettings {
    bool usedEffort = true;
    bool progress = true;
    bool documents = true;

    bool operator==(const WorkPackageSettings &other) const;
    bool operator!=(const WorkPackageSettings &other) const { return !(*this == other); }

    void saveXML(QDomElement &workpackage) const; ///< Appends "settings".
    bool loadXML(const VyXmlElement &settings); ///< What isn't there is off.
};
}
