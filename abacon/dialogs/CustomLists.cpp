// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CustomLists.h"

#include "AutoFillCommand.h"

#include <KConfigGroup>
#include <KSharedConfig>

using namespace Orvanta::Abacon;

namespace
{
const QString separator = "\\"; // before the first list and behind each
}

QList<QStringList> CustomLists::builtIn()
{
    QList<QStringList> lists{AutoFillCommand::monthNames(), AutoFillCommand::shortMonthNames(), AutoFillCommand::dayNames(), AutoFillCommand::shortDayNames()};
    for (const QStringList &local : AutoFillCommand::localNames()) {
        if (!lists.contains(local))
            lists.append(local);
    }
    return lists;
}

QList<QStringList> CustomLists::load()
{
    return AutoFillCommand::customLists();
}

void CustomLists::save(const QList<QStringList> &lists)
{
    QStringList stored{separator};
    for (const QStringList &list : lists) {
        if (!list.isEmpty())
            stored += list + QStringList(separator);
    }
    KSharedConfig::openConfig()->group("Parameters").writeEntry("Other list", stored);
    AutoFillCommand::forgetCustomLists();
}
