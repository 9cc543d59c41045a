// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "LittleEndianInputStream.h"
#include "records/OfficeArt.h"

#include <optional>

/// The bytes of a property in the first table that has it, or null.
const char *findEntry(const QByteArray &table, MSO::PropertyId id);
const char *findEntry(const MSO::OfficeArtSpContainer &shape, MSO::PropertyId id);
const char *findEntry(const MSO::OfficeArtDggContainer &drawingGroup, MSO::PropertyId id);
template<class Table> const char *findEntry(const Table &table, MSO::PropertyId id)
{
    return findEntry(table.fopt, id);
}

template<class Property> Property readProperty(const char *entry)
{
    LittleEndianInputStream in(QByteArray::fromRawData(entry, MSO::PropertyId::entrySize));
    Property property;
    parse(in, property);
    return property;
}

/// A property by its kind: findProperty<MSO::FillColor>(shape). `Holder` is a shape, a drawing group or a table.
template<class Property, class Holder> std::optional<Property> findProperty(const Holder &holder)
{
    const char *entry = findEntry(holder, Property::id);
    return entry ? std::optional<Property>(readProperty<Property>(entry)) : std::nullopt;
}

/// What a shape keeps behind its tables for a property; empty when it has none.
QByteArray findComplexData(const MSO::OfficeArtSpContainer &shape, quint16 property);

/// The value of an array property, as it stands behind the table.
struct IMsoArray {
    quint16 nElems = 0;
    quint16 nElemsAlloc = 0;
    quint16 cbElem = 0;
    QByteArray data;
};

inline double toDouble(const MSO::FixedPoint &number)
{
    return number.integral + number.fractional / 65536.0;
}
