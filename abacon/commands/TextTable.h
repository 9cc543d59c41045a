// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QStringList>
#include <QVector>

namespace Orvanta::Abacon
{
/// Text from another program as a table: lines and tabs part the fields; one in double quotes may hold both.
ABACONCOMMON_EXPORT QVector<QStringList> readTextTable(const QString &text);
}
