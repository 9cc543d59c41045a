// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "records/OfficeArt.h"

#include "LittleEndianInputStream.h"

/// Makes records for tests, byte by byte, and reads them.
namespace TestRecords
{
// The lowest byte comes first: le(0xF00B, 2) gives 0B F0. Negative values keep their sign bits
// when shifted, so le(-1) gives four bytes FF.
inline QByteArray le(qint64 value, int bytes = 4)
{
    QByteArray result;
    for (int i = 0; i < bytes; ++i)
        result += char(value >> 8 * i);
    return result;
}

// The version takes the low four bits of the first two bytes, the instance the twelve above:
// version 3 and instance 2 make 0x23. The length counts the body without these eight bytes, so
// nested records are built from the inside out.
inline QByteArray record(int version, int instance, int type, const QByteArray &body)
{
    return le(version | instance << 4, 2) + le(type, 2) + le(body.size()) + body;
}

inline QByteArray container(int type, const QByteArray &body)
{
    return record(0xF, 0, type, body);
}

// Drawings

struct Property {
    // With complex data, `value` is ignored: the entry then holds the size of the data.
    int id;
    qint64 value = 0;
    QByteArray complex = QByteArray();
};

// All entries come first, then the complex data in the same order, because an entry tells only the
// size of its data and not the place. Ten bytes of data give an entry with bit 0x8000 set and the
// value 10. The instance is the number of entries.
inline QByteArray properties(const QList<Property> &list, int type = 0xF00B)
{
    QByteArray entries, complex;
    for (const Property &property : list) {
        const bool isComplex = !property.complex.isEmpty();
        entries += le(property.id | (isComplex ? 0x8000 : 0), 2) + le(isComplex ? property.complex.size() : property.value);
        complex += property.complex;
    }
    return record(3, list.size(), type, entries + complex);
}

enum ShapeFlag {
    FlipH = 0x40,
    FlipV = 0x80,
};

// The shape type has no field in the body: it is stored as the record's instance. Flags may be
// joined with |.
inline QByteArray shapeRecord(int type, int id = 1025, int flags = 0)
{
    return record(2, type, 0xF00A, le(id) + le(flags));
}

inline QByteArray childAnchor(int left, int top, int right, int bottom)
{
    return record(0, 0, 0xF00F, le(left) + le(top) + le(right) + le(bottom));
}

inline QByteArray shape(const QByteArray &records)
{
    return container(0xF004, records);
}

// The group's own shape must come first, with its coordinates from 0 to 1000, in which the child
// anchors of the members are meant. `members` are finished shapes or groups.
inline QByteArray group(const QByteArray &members, const QByteArray &properties = QByteArray())
{
    const QByteArray coordinates = record(1, 0, 0xF009, le(0) + le(0) + le(1000) + le(1000));
    return container(0xF003, shape(coordinates + shapeRecord(0, 1024) + properties) + members);
}

inline QByteArray drawing(const QByteArray &group)
{
    return container(0xF002, record(0, 1, 0xF008, le(2) + le(1026)) + group);
}

// Drawing groups

inline QByteArray blip(int type, int instance, const QByteArray &file, char uid = 'u')
{
    // An odd instance means two identifiers of 16 bytes instead of one, and a reader finds the
    // picture only if it goes by the same bit.
    const QByteArray ids(instance & 1 ? 32 : 16, uid);
    return record(0, instance, type, ids + '\xFF' + file);
}

// Nothing is compressed here: for `deflated` the caller passes bytes that are deflated already,
// and in `size` their length before that.
inline QByteArray metafile(int type, int instance, const QByteArray &stored, int size, bool deflated)
{
    return record(0, instance, type,
                  QByteArray(16, 'm') + le(size) + QByteArray(16, 0) + le(1270000) + le(635000) + le(stored.size())
                      + char(deflated ? 0 : 0xFE) + '\xFE' + stored);
}

inline QByteArray storeEntry(const QByteArray &blip, char uid = 'e')
{
    return record(2, 6, 0xF007,
                  QByteArray("\6\6", 2) + QByteArray(16, uid) + le(0xFF, 2) + le(blip.size()) + le(1) + le(-1) + le(0) + blip);
}

inline QByteArray drawingGroup(const QByteArray &storeEntries, const QByteArray &defaults = QByteArray())
{
    const QByteArray block = record(0, 0, 0xF006, le(2048) + le(2) + le(2) + le(1) + le(1) + le(2));
    return container(0xF000, block + record(0xF, 1, 0xF001, storeEntries) + defaults);
}

/// The record in these bytes; `left` is what it left of them.
template<class Record> Record parsed(const QByteArray &data, qint64 *left = nullptr)
{
    // The call finds the parse() beside the record's type through its argument. If it throws, the
    // exception goes to the test and `left` stays unset.
    LittleEndianInputStream in(data);
    Record record;
    parse(in, record);
    if (left)
        *left = in.bytesLeft();
    return record;
}
}
