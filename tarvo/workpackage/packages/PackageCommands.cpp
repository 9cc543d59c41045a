// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PackageCommands.h"

#include "part.h"
#include "workpackage.h"

namespace MondrelWork
{
PackageRemoveCmd::PackageRemoveCmd(Part &part, WorkPackage *package, const QString &text)
    : NamedCommand(text)
    , m_part(part)
    , m_package(package)
{
}

PackageRemoveCmd::~PackageRemoveCmd()
{
    // m_mine says who owns the package: the part until execute() has run and after unexecute(),
    // this command in between. Only in between may it be deleted here.
    if (!m_mine)
        return;
    if (!m_part.isPathOfOther(m_package->filePath(), m_package)) // it may have been opened anew
        m_package->removeFile();
    delete m_package;
}

void PackageRemoveCmd::execute()
{
    // A second execute() without an undo between changes nothing.
    if (m_mine)
        return;
    m_part.removeWorkPackage(m_package);
    m_mine = true;
}

void PackageRemoveCmd::unexecute()
{
    m_part.addWorkPackage(m_package);
    m_mine = false;
}

ModifyPackageSettingsCmd::ModifyPackageSettingsCmd(WorkPackage *package, const Mondrel::WorkPackageSettings &settings, const QString &text)
    : NamedCommand(text)
    , m_package(package)
    , m_new(settings)
    , m_old(package->settings())
{
}

void ModifyPackageSettingsCmd::execute()
{
    // setSettings marks the package as modified if the settings differ.
    // Part::saveModifiedWorkPackages() relies on that mark to write it after the command.
    m_package->setSettings(m_new);
}

void ModifyPackageSettingsCmd::unexecute()
{
    m_package->setSettings(m_old);
}
}
