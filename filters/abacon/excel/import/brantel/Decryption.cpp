// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Decryption.h"

#include "records/RecordTable.h"

#include <Cipher.h>
#include <QCryptographicHash>

namespace Brantel
{
namespace
{
using Hash = QCryptographicHash;

// Blocks are counted from the start of the stream, not from the first encrypted byte: byte 2500
// lies in block 2, at 452 of its key stream.
constexpr int blockSize = 1024; // each has a key of its own
constexpr quint16 plainRecords[] = {BOFRecord::id, FilepassRecord::id, UsrExclRecord::id, FileLockRecord::id,
                                    InterfaceHdrRecord::id, RRDInfoRecord::id, RRDHeadRecord::id};

QByteArray md5(const QByteArray &data)
{
    return Hash::hash(data, Hash::Md5);
}

QByteArray sha1(const QByteArray &data)
{
    return Hash::hash(data, Hash::Sha1);
}

// Little-endian on every host, since these bytes go into the hash that makes a block's key.
QByteArray number(quint32 value)
{
    QByteArray bytes(4, 0);
    qToLittleEndian(value, bytes.data());
    return bytes;
}

// UTF-16 in little-endian order with no terminating zero; another byte order would give another
// hash and so another key.
QByteArray wideText(const QString &text)
{
    QByteArray bytes(text.size() * 2, 0);
    qToLittleEndian<quint16>(text.utf16(), text.size(), bytes.data());
    return bytes;
}

/// Hands each record's bytes from `position` on to `decrypt`: their range in the file, and from where on they are encrypted.
template<class Decrypt> void decryptFrom(QByteArray &stream, int position, Decrypt decrypt)
{
    const char *const data = stream.constData();
    // Record headers stay plain, so type and size can be read here while `decrypt` changes the
    // bodies.
    while (position + 4 <= stream.size()) {
        const quint16 type = readU16(data + position);
        // A record that claims more than the stream holds ends with the stream.
        const int end = std::min(position + 4 + readU16(data + position + 2), stream.size());
        const bool isPlain = std::find(std::begin(plainRecords), std::end(plainRecords), type) != std::end(plainRecords);
        // In a body shorter than those four bytes, start lies behind end, and the loops of both
        // ciphers then do nothing.
        const int start = isPlain ? end : position + 4 + (type == BoundSheetRecord::id ? 4 : 0); // where the sheet begins is plain
        decrypt(position, start, end);
        position = end;
    }
}

// ---- A stream of keys

using KeyOfBlock = std::function<QByteArray(quint32 block)>;

/// The key stream runs over all bytes of the file, also over those that are not encrypted.
void decryptRc4(QByteArray &stream, int position, const KeyOfBlock &keyOf)
{
    // RC4 XORs its key stream with the input, so encrypting zeros yields the bare key stream. It
    // can then be indexed by position, which passes over headers and plain records without losing
    // step.
    const QByteArray zeros(blockSize, 0);
    QByteArray keys;
    int block = -1;
    char *const data = stream.data();
    decryptFrom(stream, position, [&](int, int start, int end) {
        for (int at = start; at < end; ++at) {
            // A record may run across a block's end, so this is checked at every byte; the keys
            // are made anew only when the block changes.
            if (at / blockSize != block) {
                block = at / blockSize;
                keys = Cipher::encrypted(Cipher::Rc4, zeros, keyOf(quint32(block)));
            }
            data[at] ^= keys[at % blockSize];
        }
    });
}

/// What the first programs with such passwords made of them: 40 bits.
KeyOfBlock shortKeys(const QString &password, const QByteArray &salt)
{
    // Five bytes of the first hash and the salt of 16 make 21, repeated to 336 bytes. Only five
    // bytes of their hash go on into the block keys.
    const QByteArray key = md5((md5(wideText(password)).left(5) + salt).repeated(16)).left(5);
    return [key](quint32 block) { return md5(key + number(block)); };
}

KeyOfBlock longKeys(const QString &password, const QByteArray &salt, int size)
{
    constexpr int shortest = 5, fullSize = 16;
    const QByteArray key = sha1(salt + wideText(password));
    return [key, size](quint32 block) {
        const QByteArray blockKey = sha1(key + number(block)).left(size);
        // A key of 40 bits is filled up with zeros to 16 bytes, because RC4's key schedule depends
        // on the key's length as well as its bytes.
        return size == shortest ? blockKey.leftJustified(fullSize, '\0') : blockKey;
    };
}

/// How the file proves that a password is right: a random text and its hash, encrypted together.
struct Proof {
    QByteArray encrypted;
    Hash::Algorithm hash;

    bool accepts(const KeyOfBlock &keyOf) const
    {
        constexpr int textSize = 16;
        // Text and hash share one run of the key stream of block 0, so they have to be decrypted
        // in one piece.
        const QByteArray plain = Cipher::decrypted(Cipher::Rc4, encrypted, keyOf(0));
        return Hash::hash(plain.left(textSize), hash) == plain.mid(textSize);
    }
};

Decryption decryptWithKeys(QByteArray &stream, int position, const QByteArray &body, const Unlock &unlock)
{
    const int version = body.size() >= 4 ? readU16(body.constData() + 2) : 0;
    std::function<KeyOfBlock(const QString &)> keysFrom;
    Proof proof{{}, Hash::Md5};
    if (version == 1 && body.size() >= 54) {
        keysFrom = [salt = body.mid(6, 16)](const QString &password) { return shortKeys(password, salt); };
        proof.encrypted = body.mid(22, 32);
    } else if (version >= 2 && version <= 4 && body.size() >= 14) {
        constexpr int header = 14, keySize = 16, usualBits = 40;
        // The limit keeps the sum below from overflowing; a start behind the body's end just
        // leaves the verifier empty.
        const quint32 headerSize = std::min(readU32(body.constData() + 10), quint32(body.size()));
        const QByteArray verifier = body.mid(header + int(headerSize));
        const quint32 bits = headerSize >= keySize + 4 && body.size() >= header + keySize + 4 ? readU32(body.constData() + header + keySize) : 0;
        // Zero bits count as 40, which gives 5 bytes; more than 128 are cut to 16 bytes.
        const int size = int(std::min<quint32>(bits == 0 ? usualBits : bits, 128)) / 8;
        keysFrom = [salt = verifier.mid(4, 16), size](const QString &password) { return longKeys(password, salt, size); };
        proof = {verifier.mid(20, 16) + verifier.mid(40, 20), Hash::Sha1};
    }
    KeyOfBlock keyOf;
    const auto opens = [&](const QString &password) {
        // Keeps the keys of the last password tried, with which the stream is then decrypted:
        // `unlock` has to stop at the one that opens.
        keyOf = keysFrom(password);
        return proof.accepts(keyOf);
    };
    // For an unknown kind of encryption nobody is asked, as no password could be checked.
    if (!keysFrom || !unlock(opens))
        return Decryption::PasswordNeeded;
    decryptRc4(stream, position, keyOf);
    return Decryption::Done;
}

// ---- The oldest way: sixteen bytes over and over. Their key and a checksum of the password stand in the file.

/// Whatever the password has beyond these letters is ignored, and so are the upper halves of most.
QByteArray narrowText(const QString &password)
{
    constexpr int longest = 15;
    QByteArray text;
    for (const QChar letter : password.left(longest))
        text += char(letter.cell() ? letter.cell() : letter.row());
    return text;
}

quint16 checksumOf(const QByteArray &password)
{
    // The length stands in front and so comes last in the backward loop. For "A" the sum goes from
    // 0x41 to 0x82 ^ 0x01 = 0x83, and the result is 0xCEC8.
    QByteArray bytes = char(password.size()) + password;
    quint16 sum = 0;
    for (auto byte = bytes.crbegin(); byte != bytes.crend(); ++byte)
        sum = quint16(((sum >> 14 & 1) | (sum << 1 & 0x7FFF)) ^ quint8(*byte));
    return sum ^ 0xCE4B;
}

void decryptXor(QByteArray &stream, int position, quint16 key, const QByteArray &password)
{
    const auto rotated = [](quint8 byte, int right) { return quint8(byte >> right | byte << (8 - right)); };
    constexpr int size = 16;
    QByteArray mask = (password + QByteArray("\xBB\xFF\xFF\xBA\xFF\xFF\xB9\x80\x00\xBE\x0F\x00\xBF\x0F\x00", size - 1)).left(size);
    // Only an empty password needs this, as the filler has just 15 bytes.
    mask = mask.leftJustified(size, '\0');
    for (int i = 0; i < size; ++i)
        mask[i] = char(rotated(quint8(mask[i]) ^ (i % 2 ? key >> 8 : key & 0xFF), 1));
    char *const data = stream.data();
    decryptFrom(stream, position, [&](int at, int start, int end) {
        // The first byte of a body meets the mask at end % 16: a record at 100 with 10 bytes ends
        // at 114 and begins with mask byte 2.
        const int offset = end - at - 4; // where the mask begins depends on where the record ends
        for (int i = start; i < end; ++i)
            data[i] = char(rotated(quint8(data[i]) ^ quint8(mask[(i + offset) % size]), 5));
    });
}
}

Decryption decryptWorkbook(QByteArray &stream, const Unlock &unlock)
{
    int position = 0;
    quint16 type = 0, size = 0;
    while (position + 4 <= stream.size()) {
        type = readU16(stream.constData() + position);
        size = readU16(stream.constData() + position + 2);
        if (type == FilepassRecord::id || type == EOFRecord::id)
            break;
        position += 4 + size;
    }
    // If the records run out first, `type` is left over from the last one, but then the position
    // fails the second test.
    if (type != FilepassRecord::id || position + 4 > stream.size())
        return Decryption::NotNeeded;

    const QByteArray body = stream.mid(position + 4, size);
    // What stands up to here is plain. The stream changes only once a password has opened it.
    const int next = position + 4 + size;
    // The first version has no field for the kind.
    const int keyOffset = body.size() == 6 && readU16(body.constData()) == 0 ? 2 : 0;
    if (body.size() != keyOffset + 4)
        return decryptWithKeys(stream, next, body, unlock);

    const quint16 key = readU16(body.constData() + keyOffset), checksum = readU16(body.constData() + keyOffset + 2);
    QByteArray right;
    // `right` holds the narrowed form of the last password tried, which the mask is built from.
    const auto opens = [&](const QString &password) { return checksumOf(right = narrowText(password)) == checksum; };
    if (!unlock(opens))
        return Decryption::PasswordNeeded;
    decryptXor(stream, next, key, right);
    return Decryption::Done;
}
}
