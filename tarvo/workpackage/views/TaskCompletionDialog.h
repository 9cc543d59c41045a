// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ProgressDialogs.h"

namespace MondrelWork
{
class WorkPackage;

/// The progress of a package's task; where others work on it, too, with what was planned for whom.
class TaskCompletionDialog : public Mondrel::TaskProgressDialog
{
    Q_OBJECT
public:
    explicit TaskCompletionDialog(const WorkPackage &package, QWidget *parent = nullptr);
};
}
