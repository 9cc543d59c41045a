// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <TestCompoundFile.h>

#include <QByteArray>
#include <QVector>
#include <QtEndian>

#include <cstring>

/// Builds small XLS files for tests, record by record.
namespace TestWorkbook
{
/// The body of a record.
class Bytes : public QByteArray
{
public:
    Bytes() = default;
    Bytes(const QByteArray &bytes)
        : QByteArray(bytes) { }
    Bytes &u8(int value)
    {
        append(char(value));
        return *this;
    }
    Bytes &u16(int value) { return u8(value).u8(value >> 8); }
    Bytes &u32(quint32 value) { return u16(int(value & 0xFFFF)).u16(int(value >> 16)); }
    Bytes &f64(double value)
    {
        quint64 bits;
        std::memcpy(&bits, &value, sizeof bits);
        return u32(quint32(bits)).u32(quint32(bits >> 32));
    }
    Bytes &text(const char *text)
    {
        append(text);
        return *this;
    } ///< One byte a character.
    Bytes &cell(int row, int column, int format = 0) { return u16(row).u16(column).u16(format); }
};

inline QByteArray record(int type, const QByteArray &body = QByteArray())
{
    return Bytes().u16(type).u16(body.size()) + body;
}

inline QByteArray begin(int kind)
{
    return record(0x0809, Bytes().u16(0x0600).u16(kind).u32(0).u32(0).u32(0));
}

const QByteArray end = record(0x000A);

struct Sheet {
    const char *name;
    QByteArray records;
    int kind = 0; // 1 is a macro, 2 a chart
};

/// `globals` are the records that all sheets share.
inline QByteArray stream(const QByteArray &globals, const QVector<Sheet> &sheets)
{
    int position = begin(5).size() + globals.size() + end.size();
    for (const Sheet &sheet : sheets)
        position += 4 + 8 + int(std::strlen(sheet.name));
    QByteArray names, contents;
    for (const Sheet &sheet : sheets) {
        names += record(0x0085, Bytes().u32(quint32(position + contents.size())).u8(0).u8(sheet.kind).u8(int(std::strlen(sheet.name))).u8(0).text(sheet.name));
        contents += begin(sheet.kind == 0 ? 0x10 : (sheet.kind == 1 ? 0x40 : 0x20)) + sheet.records + end;
    }
    return begin(5) + names + globals + end + contents;
}

/// A compound file with this one stream.
inline QByteArray compound(const QByteArray &stream, const QString &name = "Workbook")
{
    return testCompoundFile({{name, stream}});
}
}
