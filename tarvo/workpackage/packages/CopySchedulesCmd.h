// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "NamedCommand.h"

#include <QByteArray>

namespace Mondrel
{
class Project;
}

namespace MondrelWork
{
/// Replaces what is planned of a package's task by what a newer version says: what it is, who shares it, and when. It outlives both versions.
class CopySchedulesCmd : public Mondrel::NamedCommand
{
public:
    CopySchedulesCmd(const Mondrel::Project &from, Mondrel::Project &to, const QString &text = QString());

    bool changesSomething() const;

    void execute() override { load(m_new); }
    void unexecute() override { load(m_old); }

private:
    void load(const QByteArray &snapshot);

    Mondrel::Project &m_project;
    QByteArray m_old, m_new;
};
}
