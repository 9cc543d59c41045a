// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <functional>
#include <QString>

namespace Brantel
{
class Workbook;

enum class LoadResult {
    Ok,
    Unreadable,
    TooOld,
    PasswordNeeded,
};

/// Reads a file into an empty workbook; `progress` hears how many percent are done.
LoadResult loadWorkbook(const QString &path, Workbook &workbook, const std::function<void(int)> &progress = {});
}
