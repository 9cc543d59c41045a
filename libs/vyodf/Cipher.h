// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QByteArray>

/// What documents with a password are encrypted with. All results are empty for keys of a wrong length.
namespace Cipher
{
enum Kind {
    Aes, ///< Whole blocks of 16 bytes; a rest is left out. Chained if there is an initial vector.
    Blowfish,
    Rc4, ///< Encrypts as it decrypts, and zeros to the key stream itself.
};

VYODF_EXPORT QByteArray encrypted(Kind kind, const QByteArray &data, const QByteArray &key, const QByteArray &initialVector = {});
VYODF_EXPORT QByteArray decrypted(Kind kind, const QByteArray &data, const QByteArray &key, const QByteArray &initialVector = {});
/// PBKDF2 with HMAC-SHA1.
VYODF_EXPORT QByteArray derivedKey(const QByteArray &secret, const QByteArray &salt, int rounds, int size);
VYODF_EXPORT QByteArray random(int size);
}
