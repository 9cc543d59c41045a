// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoscripting_export.h"

#include <QVariant>
#include <QWidget>

class QTreeView;

namespace Scripting
{
class Module;
}

/// The project's schedules that have results, for a script's own dialogs.
class TARVOSCRIPTING_EXPORT ScriptingScheduleListView : public QWidget
{
    Q_OBJECT
public:
    ScriptingScheduleListView(Scripting::Module *module, QWidget *parent);

public Q_SLOTS:
    QVariant currentSchedule(); ///< The id of the chosen one, or -1.

private:
    QTreeView *m_schedules;
};
