// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ValueOrder.h"

#include "Duration.h"

#include <QDateTime>
#include <QVariant>

namespace Mondrel
{
namespace
{
// Orders two cell values by the type of the first one: numbers by size, times by date, lists as
// amounts with a unit, and the rest as text by the rules of the locale. Amounts pass through
// Duration first, so that different units can be compared.
template<class T> int order(const T &a, const T &b)
{
    return a < b ? -1 : (b < a ? 1 : 0);
}

/// Of an amount and its unit.
double hours(const QVariantList &amount)
{
    return Duration(amount.value(0).toDouble(), amount.value(1).toInt()).toDouble();
}
}

int compareValues(const QVariant &a, const QVariant &b)
{
    switch (a.userType()) {
    case QMetaType::Bool:
    case QMetaType::Int:
    case QMetaType::Double:
        return order(a.toDouble(), b.toDouble());
    case QMetaType::QDateTime:
        return order(a.toDateTime(), b.toDateTime());
    case QMetaType::QVariantList:
        return order(hours(a.toList()), hours(b.toList()));
    default:
        return a.toString().localeAwareCompare(b.toString());
    }
}
}
