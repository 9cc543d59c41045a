// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QList>
#include <QStringList>

/// The user's own series of texts, by which cells are filled and sorted.
namespace Orvanta::Abacon::CustomLists
{
/// Names of months and days, long and short.
QList<QStringList> builtIn();

QList<QStringList> load();
void save(const QList<QStringList> &lists);
}
