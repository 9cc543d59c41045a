// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

namespace Brantel
{
/// A number format as the reader's system shows it: files leave it to that system what stands between day and month, and
/// how long dates and times are written.
QString localFormat(const QString &code);

/// The same of one that files only name by its number; empty where the American one is right, too.
QString localBuiltInFormat(int number);
}
