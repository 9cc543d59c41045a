// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>

namespace REVAZIV
{
/// Whole blocks of 16 bytes; a rest is left out. Without an initial vector each block stands for itself. Nothing if the key
/// doesn't have 16, 24 or 32 bytes.
QByteArray decryptAes(const QByteArray &data, const QByteArray &key, const QByteArray &initialVector = QByteArray());
}
