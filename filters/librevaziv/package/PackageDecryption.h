// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>

namespace REVAZIV
{
/// The package inside a compound file; empty when it needs another password.
QByteArray decryptedPackage(const QString &path, const QString &password);
}
