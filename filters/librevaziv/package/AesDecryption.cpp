// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AesDecryption.h"

#include <gcrypt.h>

// Decrypts a copy of the data in place with libgcrypt, in CBC mode if there is an initial vector
// and in ECB mode otherwise. Padding stays in the result.
QByteArray REVAZIV::decryptAes(const QByteArray &data, const QByteArray &key, const QByteArray &initialVector)
{
    constexpr int blockSize = 16;
    // A key of a wrong size also ends up at AES256, where setting it fails.
    const int algorithm = key.size() == 16 ? GCRY_CIPHER_AES128 : (key.size() == 24 ? GCRY_CIPHER_AES192 : GCRY_CIPHER_AES256);
    const bool isChained = !initialVector.isEmpty();
    QByteArray plain = data.left(data.size() / blockSize * blockSize);

    gcry_check_version(nullptr); // before all else, or the library complains
    gcry_cipher_hd_t cipher = nullptr;
    if (gcry_cipher_open(&cipher, algorithm, isChained ? GCRY_CIPHER_MODE_CBC : GCRY_CIPHER_MODE_ECB, 0) != 0)
        return QByteArray();
    // The chain stops at the first failure; key and vector must be set before decrypting. The
    // handle is closed either way.
    const bool isDone = gcry_cipher_setkey(cipher, key.constData(), std::size_t(key.size())) == 0
        && (!isChained || (initialVector.size() >= blockSize && gcry_cipher_setiv(cipher, initialVector.constData(), blockSize) == 0))
        && gcry_cipher_decrypt(cipher, plain.data(), std::size_t(plain.size()), nullptr, 0) == 0;
    gcry_cipher_close(cipher);
    return isDone ? plain : QByteArray();
}
