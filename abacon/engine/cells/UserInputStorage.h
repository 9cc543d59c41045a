// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PointStorage.h"

#include <QString>

namespace Orvanta::Abacon
{
/**
 * The texts that the user typed into a sheet's cells.
 *
 * Most cells of a large workbook hold numbers, which would be stored twice. So for a number that is shown in the
 * ordinary way stands `sameAsValue()`, and CellStorage writes it out for who asks.
 */
class UserInputStorage : public PointStorage<QString>
{
public:
    UserInputStorage() = default;
    UserInputStorage(const PointStorage<QString> &other)
        : PointStorage<QString>(other) { }

    static const QString &sameAsValue()
    {
        static const QString mark(QChar(0xFFFF)); // no character, so nobody can type it
        return mark;
    }
};
}
