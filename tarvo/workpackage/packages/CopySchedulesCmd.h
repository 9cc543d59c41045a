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
/// Replaces when the task of a package is planned by what a newer version says. It outlives both versions.
class CopySchedulesCmd : public Mondrel::NamedCommand
{
public:
    CopySchedulesCmd(const Mondrel::Project &from, Mondrel::Project &to, const QString &text = QString());

    void execute() override { load(m_new); }
    void unexecute() override { load(m_old); }

private:
    void load(const QByteArray &snapshot);

    Mondrel::Project &m_project;
    QByteArray m_old, m_new;
};
}
