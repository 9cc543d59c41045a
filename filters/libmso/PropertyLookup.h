// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "records/OfficeArt.h"

#include <typeinfo>

/// Finds the properties of shapes by their kind: findProperty<MSO::FillColor>(shape) is null when it has none.

const MSO::StreamOffset *findProperty(const QList<MSO::OfficeArtFOPTEChoice> &table, const std::type_info &kind);
const MSO::StreamOffset *findProperty(const MSO::OfficeArtSpContainer &shape, const std::type_info &kind);
const MSO::StreamOffset *findProperty(const MSO::OfficeArtDggContainer &drawingGroup, const std::type_info &kind);

template<class Property, class Holder> const Property *findProperty(const Holder &holder)
{
    if constexpr (std::is_same_v<Holder, MSO::OfficeArtSpContainer> || std::is_same_v<Holder, MSO::OfficeArtDggContainer>)
        return static_cast<const Property *>(findProperty(holder, typeid(Property)));
    else
        return static_cast<const Property *>(findProperty(holder.fopt, typeid(Property)));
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
