// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PackageDecryption.h"

#include <Cipher.h>
#include <memory>
#include <Ole2.h>
#include <QCryptographicHash>
#include <QtEndian>
#include <QHash>
#include <QXmlStreamReader>

namespace REVAZIV
{
namespace
{
using Hash = QCryptographicHash;

constexpr quint32 agileVersion = 0x00040004;
constexpr int sizeField = 8; // before the package itself

QByteArray decryptAes(const QByteArray &data, const QByteArray &key, const QByteArray &initialVector = QByteArray())
{
    return Cipher::decrypted(Cipher::Aes, data, key, initialVector);
}

QByteArray number(quint32 value)
{
    QByteArray bytes(4, 0);
    qToLittleEndian(value, bytes.data());
    return bytes;
}

quint32 numberAt(const QByteArray &data, int position)
{
    return position + 4 <= data.size() ? qFromLittleEndian<quint32>(data.constData() + position) : 0;
}

/// Hashing it again and again makes guessing slow.
QByteArray passwordHash(const QString &password, const QByteArray &salt, int rounds, Hash::Algorithm algorithm)
{
    const QByteArray text(reinterpret_cast<const char *>(password.utf16()), password.size() * 2);
    QByteArray hash = Hash::hash(salt + text, algorithm);
    for (int i = 0; i < rounds; ++i)
        hash = Hash::hash(number(i) + hash, algorithm);
    return hash;
}

/// The way of the first versions: numbers in a fixed order.
QByteArray decryptStandard(const QByteArray &info, const QByteArray &package, const QString &password)
{
    constexpr int headerPosition = 12, keySizeInHeader = 16, rounds = 50000, hashSize = 20;
    const int headerSize = int(qMin<quint32>(numberAt(info, 8), info.size())), keySize = int(numberAt(info, headerPosition + keySizeInHeader) / 8);
    const QByteArray verifier = info.mid(headerPosition + headerSize);
    const QByteArray salt = verifier.mid(4, 16), input = verifier.mid(20, 16), inputHash = verifier.mid(40, 32);

    const QByteArray hash = Hash::hash(passwordHash(password, salt, rounds, Hash::Sha1) + number(0), Hash::Sha1);
    QByteArray key;
    for (const char mask : {'\x36', '\x5C'}) {
        QByteArray block(64, mask);
        for (int i = 0; i < hash.size(); ++i)
            block[i] = char(block[i] ^ hash[i]);
        key += Hash::hash(block, Hash::Sha1);
    }
    key.truncate(keySize);
    const QByteArray plainInput = decryptAes(input, key);
    if (plainInput.isEmpty() || Hash::hash(plainInput, Hash::Sha1) != decryptAes(inputHash, key).left(hashSize))
        return QByteArray();
    return decryptAes(package.mid(sizeField), key);
}

/// What an element of the newer way says about one key.
struct KeyData {
    QByteArray salt;
    int keySize = 0, rounds = 0;
    Hash::Algorithm hash = Hash::Sha512;
    QByteArray verifierInput, verifierHash, key; ///< Encrypted.

    explicit KeyData(const QXmlStreamAttributes &given = {})
    {
        static const QHash<QString, Hash::Algorithm> hashes{{"SHA1", Hash::Sha1}, {"SHA256", Hash::Sha256}, {"SHA384", Hash::Sha384}, {"SHA512", Hash::Sha512}};
        constexpr int mostRounds = 10000000; // that the format allows
        const auto bytes = [&](const char *name) { return QByteArray::fromBase64(given.value(QLatin1String(name)).toLatin1()); };
        salt = bytes("saltValue");
        keySize = given.value("keyBits").toInt() / 8;
        rounds = qMin(given.value("spinCount").toInt(), mostRounds);
        hash = hashes.value(given.value("hashAlgorithm").toString(), Hash::Sha512);
        verifierInput = bytes("encryptedVerifierHashInput");
        verifierHash = bytes("encryptedVerifierHashValue");
        key = bytes("encryptedKeyValue");
    }
};

/// The newer way: the password opens a key, and that the package, in segments.
QByteArray decryptAgile(const QByteArray &description, const QByteArray &package, const QString &password)
{
    KeyData data, opener;
    QXmlStreamReader reader(description);
    while (!reader.atEnd()) {
        if (reader.readNext() != QXmlStreamReader::StartElement)
            continue;
        if (reader.name() == "keyData")
            data = KeyData(reader.attributes());
        else if (reader.name() == "encryptedKey")
            opener = KeyData(reader.attributes());
    }
    const QByteArray hash = passwordHash(password, opener.salt, opener.rounds, opener.hash);
    const auto opened = [&](const QByteArray &encrypted, const char *purpose) {
        const QByteArray key = Hash::hash(hash + QByteArray::fromHex(purpose), opener.hash).leftJustified(opener.keySize, '\x36', true);
        return decryptAes(encrypted, key, opener.salt);
    };
    const QByteArray input = opened(opener.verifierInput, "fea7d2763b4b9e79"), inputHash = opened(opener.verifierHash, "d7aa0f6d3061344e");
    if (input.isEmpty() || !inputHash.startsWith(Hash::hash(input, opener.hash)))
        return QByteArray();

    constexpr int segment = 4096;
    const QByteArray key = opened(opener.key, "146e0be7abacd0d6").left(data.keySize);
    QByteArray plain;
    for (int i = 0, position = sizeField; position < package.size(); ++i, position += segment)
        plain += decryptAes(package.mid(position, segment), key, Hash::hash(data.salt + number(i), data.hash));
    return plain;
}
}

ClosedPackage::ClosedPackage(const QString &path)
{
    Ole2::Storage storage(path);
    if (!storage.open())
        return;
    m_info = Ole2::Stream(&storage, "EncryptionInfo").readAll();
    m_package = Ole2::Stream(&storage, "EncryptedPackage").readAll();
}

bool ClosedPackage::canBeOpened() const
{
    const quint32 version = numberAt(m_info, 0), standardVersion = 0x00020000;
    const bool isKnown = version == agileVersion || (version & 0xFFFF0000) == standardVersion;
    return isKnown && m_package.size() > sizeField && numberAt(m_package, 0) <= quint32(m_package.size() - sizeField);
}

QByteArray ClosedPackage::opened(const QString &password) const
{
    const QByteArray plain = numberAt(m_info, 0) == agileVersion ? decryptAgile(m_info.mid(8), m_package, password) : decryptStandard(m_info, m_package, password);
    return plain.left(int(qMin<quint32>(numberAt(m_package, 0), plain.size()))); // the last block is filled up
}
}
