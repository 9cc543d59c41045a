// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <LittleEndian.h>

#include <QString>
#include <vector>

class QTextCodec;

namespace Brantel
{
enum Version {
    Biff5 = 1,
    Biff8 = 2,
};

/// One record of a workbook stream, joined with the CONTINUE records that belong to it.
struct Record {
    quint16 type = 0;
    quint32 position = 0; ///< Of its header in the stream.
    const uchar *data = nullptr;
    quint32 size = 0;
    std::vector<quint32> breaks; ///< Where in the data each CONTINUE record begins.
    Version version = Biff8;
    const QTextCodec *codec = nullptr; ///< Of texts with one byte a character.
};

/**
 * Reads a record from front to back.
 *
 * Texts know that each CONTINUE record within them starts with a new option byte. Behind the end
 * everything is zero or empty, and isGood() false.
 */
class RecordReader
{
public:
    explicit RecordReader(const Record &record, quint32 position = 0);

    bool isGood() const { return m_isGood; }
    bool atEnd() const { return m_position >= m_record->size; }
    quint32 position() const { return m_position; }
    quint32 bytesLeft() const { return atEnd() ? 0 : m_record->size - m_position; }
    void skip(quint64 bytes);
    void seek(quint32 position) { m_position = position; } ///< Forward.
    void skipToBreak(); ///< To where the next CONTINUE record begins, unless that is here, or to the end.

    quint8 u8();
    quint16 u16();
    quint32 u32();
    double f64();
    QByteArray bytes(quint32 count);

    /// `count` characters with an option byte before them; formatting runs, 4 bytes each, go to `runs`.
    QString unicodeText(quint32 count, QByteArray *runs = nullptr);
    /// The same without phonetic data or runs: only the width is given.
    QString characters(quint32 count, bool isWide);
    QString byteText(quint32 count);
    /// A text of the record's version, whose length stands before it.
    QString text8();
    QString text16(QByteArray *runs = nullptr);

private:
    bool take(quint64 bytes);

    const Record *m_record;
    quint32 m_position;
    size_t m_nextBreak = 0;
    bool m_isGood = true;
};

QString textOf(const QByteArray &bytes, const QTextCodec *codec); ///< With one byte a character; Latin-1 without a codec.
QString errorText(quint8 code); ///< "#DIV/0!" and its like; empty for codes that stand for no error.
double decodeRk(quint32 rk);
}
