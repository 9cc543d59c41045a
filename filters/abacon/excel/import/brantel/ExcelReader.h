// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Decryption.h"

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
LoadResult loadWorkbook(const QString &path, Workbook &workbook, const Unlock &unlock, const std::function<void(int)> &progress = {});
}
