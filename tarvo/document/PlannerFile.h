// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoprivate_export.h"

#include <QString>

class VyStore;
class VyXmlDocument;
class VyXmlElement;

namespace Mondrel
{
class Project;
class XMLLoaderObject;

/// How the planner's files are understood, whichever program reads them.
namespace PlannerFile
{
enum Kind {
    Plan,
    ReturnedPackage, ///< The planner takes it back.
    SentPackage, ///< The receiver's program opens it.
};
enum Format {
    Unknown,
    Current,
    Former, ///< That of the planner's predecessor
};

/// False after an error, whose text is HTML.
TARVOPRIVATE_EXPORT bool readEntry(VyStore &store, const QString &entry, VyXmlDocument &document, QString *error);

/**
 * Which format the root says it has.
 *
 * If the file may hold more than we understand, the user is asked. `Unknown` comes with an error, which is
 * "USER_CANCELED" if the user didn't want to go on.
 */
TARVOPRIVATE_EXPORT Format formatOf(const VyXmlElement &root, Kind kind, QString *error);

/// What was dropped stands in the context's warnings.
TARVOPRIVATE_EXPORT bool loadProject(const VyXmlElement &root, Format format, Project &project, XMLLoaderObject &context);

/// Once for a file that was opened.
TARVOPRIVATE_EXPORT void tellWarnings(const XMLLoaderObject &context);
}
}
