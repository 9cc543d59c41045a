// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>

namespace Brantel
{
/**
 * Decrypts a workbook stream that was protected against writing only: such files
 * are encrypted with a password that everybody knows.
 */
enum class Decryption {
    NotNeeded,
    Done,
    PasswordNeeded,
};
Decryption decryptWorkbook(QByteArray &stream);
}
