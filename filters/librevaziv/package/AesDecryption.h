// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>

namespace REVAZIV
{
/// Written out here because loading a library of ciphers would take longer than converting a small document.
class AesDecryption
{
public:
    explicit AesDecryption(const QByteArray &key); ///< 16, 24 or 32 bytes; with any other number nothing can be decrypted.

    /// Whole blocks of 16 bytes; a rest is left out. Without an initial vector each block stands for itself.
    QByteArray decrypted(const QByteArray &data, const QByteArray &initialVector = QByteArray()) const;

private:
    void decryptBlock(uchar *block) const;

    QByteArray m_roundKeys; ///< Empty: there is no key.
};
}
