// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Decryption.h"
#include "Record.h"

namespace Ole2
{
class Storage;
}

namespace Brantel
{
class Workbook;

enum class LoadResult {
    Ok,
    Unreadable,
    TooOld,
    PasswordNeeded,
};

/// All records of a workbook, decrypted.
struct WorkbookStream {
    QByteArray bytes;
    Version version = Biff8;
    bool isCut = false;
};
LoadResult readStream(Ole2::Storage &storage, const Unlock &unlock, WorkbookStream &stream);

/// Reads a file into an empty workbook; `progress` hears how many percent are done.
LoadResult loadWorkbook(const QString &path, Workbook &workbook, const Unlock &unlock, const std::function<void(int)> &progress = {});
}
