// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AesDecryption.h"

#include <algorithm>

namespace REVAZIV
{
namespace
{
constexpr int blockSize = 16, wordSize = 4;

/// Of two bytes as polynomials, modulo x^8 + x^4 + x^3 + x + 1.
uchar product(uchar a, uchar b)
{
    uchar result = 0;
    for (; b; b >>= 1) {
        result ^= b & 1 ? a : 0;
        a = uchar(a << 1 ^ (a & 0x80 ? 0x1B : 0));
    }
    return result;
}

struct Tables {
    uchar substitute[256], restore[256];
    uchar times9[256], times11[256], times13[256], times14[256];

    Tables()
    {
        uchar power = 1, inverse = 1; // 3 and its inverse run through all bytes but 0
        do {
            power = product(power, 3);
            inverse = product(inverse, 0xF6);
            uchar mixed = inverse;
            for (int i = 1; i <= 4; ++i)
                mixed ^= uchar(inverse << i | inverse >> (8 - i));
            substitute[power] = mixed ^ 0x63;
        } while (power != 1);
        substitute[0] = 0x63;
        for (int i = 0; i < 256; ++i) {
            restore[substitute[i]] = uchar(i);
            times9[i] = product(uchar(i), 9);
            times11[i] = product(uchar(i), 11);
            times13[i] = product(uchar(i), 13);
            times14[i] = product(uchar(i), 14);
        }
    }
};

const Tables &tables()
{
    static const Tables all;
    return all;
}

void add(uchar *block, const char *other)
{
    for (int i = 0; i < blockSize; ++i)
        block[i] ^= uchar(other[i]);
}
}

AesDecryption::AesDecryption(const QByteArray &key)
{
    const int keyWords = key.size() / wordSize, rounds = keyWords + 6;
    if (key.size() != 16 && key.size() != 24 && key.size() != 32)
        return;
    const uchar *const substitute = tables().substitute;
    m_roundKeys = key;
    uchar roundConstant = 1;
    for (int word = keyWords; word < (rounds + 1) * blockSize / wordSize; ++word) {
        uchar last[wordSize];
        std::copy_n(m_roundKeys.constEnd() - wordSize, wordSize, last);
        const bool isFirst = word % keyWords == 0;
        if (isFirst)
            std::rotate(last, last + 1, last + wordSize);
        if (isFirst || (keyWords > 6 && word % keyWords == 4))
            std::transform(last, last + wordSize, last, [&](uchar byte) { return substitute[byte]; });
        if (isFirst) {
            last[0] ^= roundConstant;
            roundConstant = product(roundConstant, 2);
        }
        for (int i = 0; i < wordSize; ++i)
            m_roundKeys += char(uchar(m_roundKeys[(word - keyWords) * wordSize + i]) ^ last[i]);
    }
}

void AesDecryption::decryptBlock(uchar *block) const
{
    const Tables &t = tables();
    int round = m_roundKeys.size() / blockSize - 1;
    add(block, m_roundKeys.constData() + round * blockSize);
    while (--round >= 0) {
        uchar moved[blockSize]; // each row by its number, to the right
        for (int i = 0; i < blockSize; ++i)
            moved[(i + i % wordSize * wordSize) % blockSize] = t.restore[block[i]];
        add(moved, m_roundKeys.constData() + round * blockSize);
        for (int i = 0; i < blockSize; ++i) {
            const uchar *const column = moved + i / wordSize * wordSize;
            const auto next = [&](int distance) { return column[(i + distance) % wordSize]; };
            block[i] = round == 0 ? moved[i] : uchar(t.times14[next(0)] ^ t.times11[next(1)] ^ t.times13[next(2)] ^ t.times9[next(3)]);
        }
    }
}

QByteArray AesDecryption::decrypted(const QByteArray &data, const QByteArray &initialVector) const
{
    const bool isChained = !initialVector.isEmpty();
    if (m_roundKeys.isEmpty() || (isChained && initialVector.size() < blockSize))
        return QByteArray();
    QByteArray plain = data.left(data.size() / blockSize * blockSize);
    for (int position = 0; position < plain.size(); position += blockSize) {
        uchar *const block = reinterpret_cast<uchar *>(plain.data()) + position;
        decryptBlock(block);
        if (isChained)
            add(block, position == 0 ? initialVector.constData() : data.constData() + position - blockSize);
    }
    return plain;
}
}
