// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <functional>
#include <QString>

namespace Brantel
{
/// Finds the password with the help of whoever may know it; `opens` says whether one is right.
using Unlock = std::function<bool(const std::function<bool(const QString &password)> &opens)>;

enum class Decryption {
    NotNeeded,
    Done,
    PasswordNeeded,
};
/// Decrypts a workbook stream where it stands.
Decryption decryptWorkbook(QByteArray &stream, const Unlock &unlock);
}
