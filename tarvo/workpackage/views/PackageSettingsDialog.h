// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "WorkPackageSettings.h"

#include <KDialog>

class QCheckBox;

namespace MondrelWork
{
class ModifyPackageSettingsCmd;
class WorkPackage;

/// What the planner is to take over when the package comes back.
class PackageSettingsDialog : public KDialog
{
    Q_OBJECT
public:
    explicit PackageSettingsDialog(WorkPackage *package, QWidget *parent = nullptr);

    ModifyPackageSettingsCmd *buildCommand() const; ///< Null when nothing has changed; the caller owns it.

private:
    Mondrel::WorkPackageSettings settings() const;

    WorkPackage *m_package;
    QCheckBox *m_usedEffort, *m_progress, *m_documents;
};
}
