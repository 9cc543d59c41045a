// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "WorkPackageSettings.h"
#include "tarvoprivate_export.h"

#include <QString>

#include <optional>

class QDomElement;
class VyXmlElement;

namespace Mondrel
{
/// The element "workpackage" of a package: whose it is, when it was written, and what of it counts.
struct TARVOPRIVATE_EXPORT PackageHeader {
    QString owner, ownerId;
    QString timeTag;
    std::optional<WorkPackageSettings> settings; ///< Only the receiver's program writes them.

    /// With the present time.
    static PackageHeader forOwner(const QString &name, const QString &id);
    /// From the root of the package.
    static PackageHeader read(const VyXmlElement &root);
    void write(QDomElement &root) const;
};
}
