// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "MondrelXmlLoaderBase.h"
#include "tarvoprivate_export.h"

namespace Mondrel
{
struct Package;

/// Reads documents and work packages that the planner's predecessor has written.
class TARVOPRIVATE_EXPORT MondrelXmlLoader : public MondrelXmlLoaderBase
{
    Q_OBJECT
public:
    MondrelXmlLoader(XMLLoaderObject &loader, Project *project);

    using MondrelXmlLoaderBase::load;
    bool load(const VyXmlElement &root);
    bool loadWorkpackage(const VyXmlElement &root);

    QString errorMessage() const { return m_errorMessage; } ///< "USER_CANCELED" if the user didn't want to go on.
    Package *package() const { return m_package; } ///< Passes to the caller with its project, after success.
    QString timeTag() const { return m_timeTag; }

private:
    XMLLoaderObject &m_loader;
    Project *m_project;
    QString m_errorMessage;
    Package *m_package = nullptr;
    QString m_timeTag;
};

/// Asks whether a file that may hold more than we understand is to be opened all the same.
TARVOPRIVATE_EXPORT bool mayLoseInformation(const QString &caption, const QString &text);

/// Reads "workpackage" and gives its owner to the task.
TARVOPRIVATE_EXPORT QString readPackageHeader(const VyXmlElement &header, Package &package);
TARVOPRIVATE_EXPORT void takeTaskOfProject(Package &package);
}
