// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Cipher.h"

#include <gcrypt.h>

#include <memory>

namespace
{
// Encrypts, decrypts and derives keys with libgcrypt. Both directions share transformed(), which
// chooses algorithm and mode, opens a handle, sets key and vector and lets the library change a
// copy of the data in place. Failure is told by an empty result, which looks the same as the
// result for empty data.
constexpr int blockOfAes = 16;

void prepareLibrary()
{
    gcry_check_version(nullptr); // before all else, or the library complains
}

int algorithmFor(Cipher::Kind kind, int keySize)
{
    switch (kind) {
    case Cipher::Aes:
        // Other lengths end up at AES-256: a key of 20 bytes is then refused when it is set, and
        // the result is empty.
        return keySize == 16 ? GCRY_CIPHER_AES128 : (keySize == 24 ? GCRY_CIPHER_AES192 : GCRY_CIPHER_AES256);
    case Cipher::Blowfish:
        return GCRY_CIPHER_BLOWFISH;
    default:
        return GCRY_CIPHER_ARCFOUR;
    }
}

// The vector makes a difference for AES alone: with one the blocks are chained, without one each
// is treated by itself.
int modeFor(Cipher::Kind kind, bool hasVector)
{
    switch (kind) {
    case Cipher::Aes:
        return hasVector ? GCRY_CIPHER_MODE_CBC : GCRY_CIPHER_MODE_ECB;
    case Cipher::Blowfish:
        return GCRY_CIPHER_MODE_CFB;
    default:
        return GCRY_CIPHER_MODE_STREAM;
    }
}

/// `run` is the function of the library that does it.
template<class Run> QByteArray transformed(Cipher::Kind kind, const QByteArray &data, const QByteArray &key, const QByteArray &vector, Run run)
{
    prepareLibrary();
    const int algorithm = algorithmFor(kind, key.size());
    // An initial vector needs at least one block, 16 bytes for AES. Of a longer one the beginning
    // is used, and a shorter one gives an empty result.
    const std::size_t vectorSize = vector.isEmpty() ? 0 : gcry_cipher_get_algo_blklen(algorithm);
    gcry_cipher_hd_t opened = nullptr;
    if (std::size_t(vector.size()) < vectorSize || gcry_cipher_open(&opened, algorithm, modeFor(kind, vectorSize > 0), 0) != 0)
        return QByteArray();
    // Closes the handle on each way out from here.
    const std::unique_ptr<gcry_cipher_handle, decltype(&gcry_cipher_close)> cipher(opened, gcry_cipher_close);
    // For AES 37 bytes become 37 / 16 * 16 = 32. The data of the caller stays as it is, since
    // data() below detaches the copy.
    QByteArray result = kind == Cipher::Aes ? data.left(data.size() / blockOfAes * blockOfAes) : data;
    // The key has to be set before the vector and both before the run; the first failure skips the
    // rest. Without a separate input the library works in place.
    const bool isDone = gcry_cipher_setkey(opened, key.constData(), std::size_t(key.size())) == 0
        && (vectorSize == 0 || gcry_cipher_setiv(opened, vector.constData(), vectorSize) == 0)
        && run(opened, result.data(), std::size_t(result.size()), nullptr, 0) == 0;
    return isDone ? result : QByteArray();
}
}

QByteArray Cipher::encrypted(Kind kind, const QByteArray &data, const QByteArray &key, const QByteArray &initialVector)
{
    return transformed(kind, data, key, initialVector, gcry_cipher_encrypt);
}

QByteArray Cipher::decrypted(Kind kind, const QByteArray &data, const QByteArray &key, const QByteArray &initialVector)
{
    return transformed(kind, data, key, initialVector, gcry_cipher_decrypt);
}

QByteArray Cipher::derivedKey(const QByteArray &secret, const QByteArray &salt, int rounds, int size)
{
    prepareLibrary();
    // Needs no initial value: the library fills all of it, or it is thrown away.
    QByteArray key(size, Qt::Uninitialized);
    const bool isDone = gcry_kdf_derive(secret.constData(), std::size_t(secret.size()), GCRY_KDF_PBKDF2, GCRY_MD_SHA1, salt.constData(),
                                        std::size_t(salt.size()), static_cast<unsigned long>(rounds), std::size_t(size), key.data())
        == 0;
    return isDone ? key : QByteArray();
}

QByteArray Cipher::random(int size)
{
    prepareLibrary();
    QByteArray bytes(size, Qt::Uninitialized);
    // Returns nothing that could be checked, so there is no failure to pass on here.
    gcry_randomize(bytes.data(), std::size_t(size), GCRY_STRONG_RANDOM);
    return bytes;
}
