// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "records/RecordOutputStream.h"

#include <TestCompoundFile.h>

#include <QBuffer>
#include <QByteArray>
#include <QVector>
#include <QtEndian>

#include <cstring>

/// Builds small XLS files for tests, record by record.
namespace TestWorkbook
{
/// Bytes of what is no record, or a damaged one.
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
};

inline QByteArray record(int type, const QByteArray &body = QByteArray())
{
    return Bytes().u16(type).u16(body.size()) + body;
}

/// A record as it stands in a file, with what it has to go on in.
template<class Kind> QByteArray written(const Kind &record)
{
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    Brantel::RecordOutputStream(&file).writeRecord(record);
    return file.data();
}

/// The same; `fill` sets the fields that are not as usual.
template<class Kind, class Fill> QByteArray written(Fill fill, Brantel::Version version = Brantel::Biff8)
{
    Kind record;
    record.version = version;
    fill(record);
    return written(record);
}

inline QByteArray begin(int kind, Brantel::Version version = Brantel::Biff8)
{
    return written<Brantel::BOFRecord>([&](auto &start) {
        start.rawVersion = version == Brantel::Biff8 ? 0x0600 : 0x0500;
        start.type = quint32(kind);
    });
}

const QByteArray end = written(Brantel::EOFRecord());

struct Sheet {
    const char *name;
    QByteArray records;
    int kind = 0; // 1 is a macro, 2 a chart
};

/// `globals` are the records that all sheets share.
inline QByteArray stream(const QByteArray &globals, const QVector<Sheet> &sheets, Brantel::Version version = Brantel::Biff8)
{
    const auto nameOf = [version](const Sheet &sheet, int position) {
        const auto fill = [&](Brantel::BoundSheetRecord &stored) {
            stored.bofPosition = quint32(position);
            stored.sheetType = quint32(sheet.kind);
            stored.sheetName = QString(sheet.name);
        };
        return written<Brantel::BoundSheetRecord>(fill, version);
    };
    int position = begin(5).size() + globals.size() + end.size();
    for (const Sheet &sheet : sheets)
        position += nameOf(sheet, 0).size();
    QByteArray names, contents;
    for (const Sheet &sheet : sheets) {
        names += nameOf(sheet, position + contents.size());
        contents += begin(sheet.kind == 0 ? 0x10 : (sheet.kind == 1 ? 0x40 : 0x20)) + sheet.records + end;
    }
    return begin(5, version) + names + globals + end + contents;
}

/// A compound file with this one stream.
inline QByteArray compound(const QByteArray &stream, const QString &name = "Workbook")
{
    return testCompoundFile({{name, stream}});
}
}
