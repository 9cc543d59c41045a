// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "EditingDialog.h"

class QListWidget;

namespace Mondrel
{
/// A person, a machine or a team with its members.
class MONDRELUI_EXPORT ResourceDialog : public EditingDialog
{
    Q_OBJECT
public:
    ResourceDialog(Project &project, Resource *resource, QWidget *parent = nullptr);

    MacroCommand *buildCommand() override;

private:
    Resource *m_resource;
    PropertyForm *m_form;
    QListWidget *m_members;
    const QStringList m_formerMembers;
};
}
