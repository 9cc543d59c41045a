// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Decryption.h"

#include "Record.h"

#include <numeric>
#include <QCryptographicHash>

namespace Brantel
{
namespace
{
constexpr int blockSize = 1024; // each has a key of its own
constexpr quint16 filePass = 0x002F, boundSheet = 0x0085, endOfRecords = 0x000A;
constexpr quint16 plainRecords[] = {0x0809, filePass, 0x0194, 0x0195, 0x00E1, 0x0196, 0x0138};
constexpr const char *knownPasswords[] = {"VelvetSweatshop", "Quibbleformatic"};

QByteArray md5(const QByteArray &data)
{
    return QCryptographicHash::hash(data, QCryptographicHash::Md5);
}

class Rc4
{
public:
    explicit Rc4(const QByteArray &key)
    {
        std::iota(std::begin(m_state), std::end(m_state), 0);
        quint8 j = 0;
        for (int i = 0; i < 256; ++i) {
            j += m_state[i] + quint8(key[i % key.size()]);
            std::swap(m_state[i], m_state[j]);
        }
    }

    char next()
    {
        m_j += m_state[++m_i];
        std::swap(m_state[m_i], m_state[m_j]);
        return char(m_state[quint8(m_state[m_i] + m_state[m_j])]);
    }

    QByteArray decrypted(QByteArray data)
    {
        for (char &byte : data)
            byte ^= next();
        return data;
    }

private:
    quint8 m_state[256];
    quint8 m_i = 0, m_j = 0;
};

QByteArray keyFor(const char *password, const QByteArray &salt)
{
    QByteArray text;
    for (const char *c = password; *c; ++c)
        text.append(*c).append('\0');
    return md5((md5(text).left(5) + salt).repeated(16)).left(5);
}

QByteArray blockKey(const QByteArray &key, quint32 block)
{
    char number[4];
    qToLittleEndian(block, number);
    return md5(key + QByteArray(number, 4));
}

/// The key stream runs over all bytes of the file, also over those that are not encrypted.
class KeyStream
{
public:
    KeyStream(const QByteArray &key, int position)
        : m_key(key)
        , m_rc4(blockKey(key, position / blockSize))
        , m_position(position)
    {
        for (int i = 0; i < position % blockSize; ++i)
            m_rc4.next();
    }

    char next()
    {
        const char byte = m_rc4.next();
        if (++m_position % blockSize == 0)
            m_rc4 = Rc4(blockKey(m_key, m_position / blockSize));
        return byte;
    }

private:
    const QByteArray m_key;
    Rc4 m_rc4;
    int m_position;
};

/// Hands each record's bytes from `position` on to `decrypt`: their range in the file, and from where on they are encrypted.
template<class Decrypt> void decryptFrom(QByteArray &stream, int position, Decrypt decrypt)
{
    const char *const data = stream.constData();
    while (position + 4 <= stream.size()) {
        const quint16 type = readU16(data + position);
        const int end = std::min(position + 4 + readU16(data + position + 2), stream.size());
        const bool isPlain = std::find(std::begin(plainRecords), std::end(plainRecords), type) != std::end(plainRecords);
        const int start = isPlain ? end : position + 4 + (type == boundSheet ? 4 : 0); // where the sheet begins is plain
        decrypt(position, start, end);
        position = end;
    }
}

void decryptRc4(QByteArray &stream, int position, const QByteArray &key)
{
    KeyStream keyStream(key, position);
    char *const data = stream.data();
    decryptFrom(stream, position, [&](int at, int start, int end) {
        for (; at < end; ++at) {
            const char byte = keyStream.next();
            if (at >= start)
                data[at] ^= byte;
        }
    });
}

/// The older way: sixteen bytes over and over. Its key and a checksum of the password stand in the file.
constexpr quint16 knownPasswordChecksum = 0x9A0A;

void decryptXor(QByteArray &stream, int position, quint16 key)
{
    const auto rotated = [](quint8 byte, int right) { return quint8(byte >> right | byte << (8 - right)); };
    QByteArray mask = QByteArray(knownPasswords[0]) + '\xBB';
    for (int i = 0; i < mask.size(); ++i)
        mask[i] = char(rotated(quint8(mask[i]) ^ (i % 2 ? key >> 8 : key & 0xFF), 1));
    char *const data = stream.data();
    decryptFrom(stream, position, [&](int at, int start, int end) {
        const int offset = end - at - 4; // where the mask begins depends on where the record ends
        for (int i = start; i < end; ++i)
            data[i] = char(rotated(quint8(data[i]) ^ quint8(mask[(i + offset) % mask.size()]), 5));
    });
}
}

Decryption decryptWorkbook(QByteArray &stream)
{
    int position = 0;
    quint16 type = 0, size = 0;
    while (position + 4 <= stream.size()) {
        type = readU16(stream.constData() + position);
        size = readU16(stream.constData() + position + 2);
        if (type == filePass || type == endOfRecords)
            break;
        position += 4 + size;
    }
    if (type != filePass || position + 4 > stream.size())
        return Decryption::NotNeeded;

    const QByteArray body = stream.mid(position + 4, size);
    const int next = position + 4 + size;
    // The first version has no field for the kind.
    const int keyOffset = body.size() == 6 && readU16(body.constData()) == 0 ? 2 : 0;
    if (body.size() == keyOffset + 4 && readU16(body.constData() + keyOffset + 2) == knownPasswordChecksum) {
        decryptXor(stream, next, readU16(body.constData() + keyOffset));
        return Decryption::Done;
    }
    const bool isKnown = body.size() >= 54 && readU16(body.constData()) == 1 && readU16(body.constData() + 2) == 1;
    if (!isKnown)
        return Decryption::PasswordNeeded;
    const QByteArray salt = body.mid(6, 16);
    for (const char *password : knownPasswords) {
        const QByteArray key = keyFor(password, salt);
        const QByteArray verifier = Rc4(blockKey(key, 0)).decrypted(body.mid(22, 32));
        if (md5(verifier.left(16)) == verifier.mid(16)) {
            decryptRc4(stream, next, key);
            return Decryption::Done;
        }
    }
    return Decryption::PasswordNeeded;
}
}
