// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PropertyLookup.h"

#include "LittleEndian.h"

using namespace MSO;

namespace
{
// A second primary table is never asked, in shapes as in drawing groups.
template<class Visitor> auto firstInTables(const OfficeArtSpContainer &shape, Visitor visit) -> decltype(visit(*shape.shapePrimaryOptions))
{
    decltype(visit(*shape.shapePrimaryOptions)) found{};
    const auto ask = [&](const auto &table) {
        const bool empty = found == decltype(found){};
        if (empty && table)
            found = visit(*table);
    };
    ask(shape.shapePrimaryOptions);
    ask(shape.shapeSecondaryOptions1);
    ask(shape.shapeSecondaryOptions2);
    ask(shape.shapeTertiaryOptions1);
    ask(shape.shapeTertiaryOptions2);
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

/// Some programs count the header of an array as part of it, others don't.
qint64 storedLength(const OfficeArtFOPTEChoice &entry, const QByteArray &complexData, qint64 position)
{
    constexpr int headerSize = 6;
    if (!isArray(entry.id) || !entry.complexLength || position + headerSize > complexData.size())
        return entry.complexLength;
    const char *header = complexData.constData() + position;
    const quint32 elements = Brantel::readU16(header);
    const quint32 elementSize = Brantel::readU16(header + 4) == 0xFFF0 ? 4 : Brantel::readU16(header + 4);
    return entry.complexLength == elements * elementSize ? qint64(entry.complexLength) + headerSize : entry.complexLength;
}

QByteArray complexPart(const QList<OfficeArtFOPTEChoice> &table, const QByteArray &complexData, quint16 property)
{
    qint64 position = 0;
    for (const OfficeArtFOPTEChoice &entry : table) {
        if (position >= complexData.size())
            break;
        const qint64 length = storedLength(entry, complexData, position);
        if (entry.id == property && length > 0)
            return complexData.mid(int(position), int(qMin(length, complexData.size() - position)));
        position += length;
    }
    return QByteArray();
}
}

const StreamOffset *findProperty(const QList<OfficeArtFOPTEChoice> &table, const std::type_info &kind)
{
    for (const OfficeArtFOPTEChoice &entry : table) {
        const StreamOffset *property = entry.anon.data();
        if (property && typeid(*property) == kind)
            return property;
    }
    return nullptr;
}

const StreamOffset *findProperty(const OfficeArtSpContainer &shape, const std::type_info &kind)
{
    return firstInTables(shape, [&kind](const auto &table) { return findProperty(table.fopt, kind); });
}

const StreamOffset *findProperty(const OfficeArtDggContainer &drawingGroup, const std::type_info &kind)
{
    const StreamOffset *found = nullptr;
    if (drawingGroup.drawingPrimaryOptions)
        found = findProperty(drawingGroup.drawingPrimaryOptions->fopt, kind);
    if (!found && drawingGroup.drawingTertiaryOptions)
        found = findProperty(drawingGroup.drawingTertiaryOptions->fopt, kind);
    return found;
}

QByteArray findComplexData(const OfficeArtSpContainer &shape, quint16 property)
{
    return firstInTables(shape, [property](const auto &table) { return complexPart(table.fopt, table.complexData, property); });
}
