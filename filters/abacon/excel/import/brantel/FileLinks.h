// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

namespace Brantel
{
/// The path as links have it: relative, or with the drive or server as a file's address.
QString linkToFile(int parentLevels, QString path);

/// The address of a workbook that formulas refer to; empty when it is none. `stored` has signs for drives and folders,
/// relative paths begin in `folder`.
QString addressOfWorkbook(const QString &stored, const QString &folder);
}
