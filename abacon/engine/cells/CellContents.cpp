// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellContents.h"

namespace Orvanta::Abacon
{
bool CellContents::isEmpty(const QRect &cells) const
{
    bool isEmpty = true;
    forEach([&](const auto &data) { isEmpty = isEmpty && data.isEmpty(cells); }, *this);
    return isEmpty;
}

bool CellContents::hasExtras(const QRect &cells) const
{
    bool hasExtras = false;
    forEachExtra([&](const auto &data) { hasExtras = hasExtras || !data.isEmpty(cells); }, *this);
    return hasExtras;
}

CellContents CellContents::part(const QVector<QRect> &cells) const
{
    CellContents part;
    forEach([&](const auto &data, auto &inside) { inside = data.subStorage(cells); }, *this, part);
    return part;
}
}
