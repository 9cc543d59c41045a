// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PropertyLookup.h"

#include "LittleEndian.h"

using namespace MSO;

namespace
{
// A second primary table is never asked, nor a second tertiary one of the drawing group.
auto tablesOf(const OfficeArtSpContainer &shape)
{
    // The order is the precedence, as findInTables() takes the first hit. These are references, so
    // the shape has to outlive the tuple.
    return std::tie(shape.shapePrimaryOptions, shape.shapeSecondaryOptions1, shape.shapeSecondaryOptions2,
                    shape.shapeTertiaryOptions1, shape.shapeTertiaryOptions2);
}

auto tablesOf(const OfficeArtDggContainer &drawingGroup)
{
    return std::tie(drawingGroup.drawingPrimaryOptions, drawingGroup.drawingTertiaryOptions);
}

template<class Found, class Holder, class Find> Found findInTables(const Holder &holder, Find find)
{
    Found found{};
    const auto isIn = [&](const auto &table) { return table && (found = find(*table)) != Found{}; };
    // The fold stops at the first table that yields something. A default value, null or empty,
    // counts as not found, so an empty result lets the next table answer.
    std::apply([&](const auto &...table) { (isIn(table) || ...); }, tablesOf(holder));
    return found;
}

bool isArray(quint16 property)
{
    switch (property) {
    case 0x0145: // vertices
    case 0x0146: // segments
    case 0x0151: // connection sites
    case 0x0152: // their directions
    case 0x0155: // handles
    case 0x0156: // guides
    case 0x0157: // text rectangles
    case 0x0197: // shade colours
    case 0x01CF: // line dashes
    case 0x0383: // wrap polygon
        return true;
    }
    return false;
}

/// How many bytes stand behind the table for an entry. Some programs count the header of an array, others don't.
qint64 storedLength(const char *entry, const QByteArray &complexData, qint64 position)
{
    constexpr int isComplex = 0x8000, headerSize = 6;
    const quint16 id = Brantel::readU16(entry);
    const quint32 length = id & isComplex ? Brantel::readU32(entry + 2) : 0;
    // Without room for a header there is nothing to compare, so the stated length stands.
    if (!length || !isArray(id & PropertyId::anyFlags) || position + headerSize > complexData.size())
        return length;
    const char *header = complexData.constData() + position;
    const quint32 elements = Brantel::readU16(header);
    const quint32 elementSize = Brantel::readU16(header + 4) == 0xFFF0 ? 4 : Brantel::readU16(header + 4);
    // Ten elements of four bytes take 40: a length of 40 leaves out the header and becomes 46,
    // while a length of 46 already counts it.
    return length == elements * elementSize ? qint64(length) + headerSize : length;
}

QByteArray complexPart(const QByteArray &table, const QByteArray &complexData, PropertyId id)
{
    qint64 position = 0;
    // The complex parts stand in the order of their entries, so the length of each entry before
    // the wanted one must be added up; one wrong length shifts all that follow. Simple entries add
    // 0. A part that reaches beyond the data is cut off.
    for (const char *entry = table.begin(); entry != table.end() && position < complexData.size(); entry += PropertyId::entrySize) {
        const qint64 length = storedLength(entry, complexData, position);
        if (id.matches(Brantel::readU16(entry)) && length > 0)
            return complexData.mid(int(position), int(qMin(length, complexData.size() - position)));
        position += length;
    }
    return QByteArray();
}
}

const char *findEntry(const QByteArray &table, PropertyId id)
{
    // The end is tested with !=, so the table must hold whole entries. The result points into the
    // table and is valid only as long as its bytes.
    for (const char *entry = table.begin(); entry != table.end(); entry += PropertyId::entrySize) {
        if (id.matches(Brantel::readU16(entry)))
            return entry;
    }
    return nullptr;
}

const char *findEntry(const OfficeArtSpContainer &shape, PropertyId id)
{
    return findInTables<const char *>(shape, [id](const auto &table) { return findEntry(table.fopt, id); });
}

const char *findEntry(const OfficeArtDggContainer &drawingGroup, PropertyId id)
{
    return findInTables<const char *>(drawingGroup, [id](const auto &table) { return findEntry(table.fopt, id); });
}

QByteArray findComplexData(const OfficeArtSpContainer &shape, quint16 property)
{
    // Matches whatever flags the entry carries, as the caller gives the bare number.
    const PropertyId id{property, PropertyId::anyFlags};
    return findInTables<QByteArray>(shape, [id](const auto &table) { return complexPart(table.fopt, table.complexData, id); });
}
