// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RecordKinds.h"

#include "../RecordStream.h"
#include "FieldLister.h"
#include "RecordOutputStream.h"

#include <QBuffer>
#include <QHash>

namespace Brantel
{
namespace
{
// Gives every kind the same signature, so that RecordKind can hold a plain pointer to it.
template<class Kind> QString listed(const Record &record)
{
    return listing(read<Kind>(record));
}

/// A record with its header, and what it had to go on in.
template<class Kind> QByteArray written(const Kind &kind, const QTextCodec *codec, bool invertsReserved)
{
    QBuffer file;
    file.open(QIODevice::WriteOnly);
    RecordOutputStream out(&file);
    out.setCodec(codec);
    if (invertsReserved)
        out.invertReserved();
    out.writeRecord(kind);
    return file.data();
}

template<class Kind> bool isRewritten(const Record &record)
{
    // Reads the record, writes it and compares the result with the original.
    const Kind kind = read<Kind>(record);
    const QByteArray usual = written(kind, record.codec, false);
    RecordStream stream(usual, record.version);
    if (!stream.next(quint32(usual.size())))
        return false;
    // Must be set before the record is read below, or its one-byte texts could be decoded
    // differently from those of the original.
    stream.record().codec = record.codec;
    // Programs may break long texts elsewhere.
    if (!record.breaks.empty())
        return listing(read<Kind>(stream.record())) == listing(kind);
    // The two outputs differ just in the reserved bits, which gives a mask of what to ignore. If
    // they are 0x01 and 0xF9, the mask is 0xF8: an original of 0x81 passes, 0x05 doesn't.
    const QByteArray inverted = written(kind, record.codec, true);
    constexpr quint32 header = 4;
    // The output may be longer, as fields missing in a short record are written too, but not
    // shorter.
    if (record.size + header > quint32(usual.size()))
        return false;
    for (quint32 i = 0; i < record.size; ++i) {
        const uchar reserved = uchar(usual[i + header] ^ inverted[i + header]);
        if ((record.data[i] ^ uchar(usual[i + header])) & ~reserved)
            return false;
    }
    return true;
}
}

const RecordKind *recordKind(quint16 type)
{
    // Filled once, on the first call, and not changed afterwards, so the pointers handed out stay
    // valid until the program ends. If two kinds shared an id, the later one would replace the
    // earlier.
    static const QHash<quint16, RecordKind> kinds = [] {
        QHash<quint16, RecordKind> kinds;
        forEachKind([&kinds](const auto &record) {
            using Kind = std::decay_t<decltype(record)>;
            kinds.insert(Kind::id, {Kind::id, Kind::name(), listed<Kind>, isRewritten<Kind>});
        });
        return kinds;
    }();
    const auto kind = kinds.constFind(type);
    return kind == kinds.cend() ? nullptr : &*kind;
}
}
