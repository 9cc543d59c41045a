// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>

namespace REVAZIV
{
/**
 * The package inside a compound file that was protected against changes only: such files are encrypted
 * with a password that everybody knows. Empty when it needs another one.
 */
QByteArray decryptedPackage(const QString &path);
}
