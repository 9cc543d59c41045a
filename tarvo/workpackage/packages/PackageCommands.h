// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "NamedCommand.h"
#include "WorkPackageSettings.h"

namespace MondrelWork
{
class Part;
class WorkPackage;

/// Takes a package out of the document; once that can't be undone any more, the package goes with its file.
class PackageRemoveCmd : public Mondrel::NamedCommand
{
public:
    PackageRemoveCmd(Part &part, WorkPackage *package, const QString &text = QString());
    ~PackageRemoveCmd() override;

    void execute() override;
    void unexecute() override;

private:
    Part &m_part;
    WorkPackage *m_package;
    bool m_mine = false;
};

class ModifyPackageSettingsCmd : public Mondrel::NamedCommand
{
public:
    ModifyPackageSettingsCmd(WorkPackage *package, const Mondrel::WorkPackageSettings &settings, const QString &text = QString());

    void execute() override;
    void unexecute() override;

private:
    WorkPackage *m_package;
    Mondrel::WorkPackageSettings m_new, m_old;
};
}
