// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ZpPos.h"
#include "ZpSize.h"

#include <KLocalizedString>

// Starts positions at the origin and sizes at -1 by -1, which QSizeF counts as invalid.
ZpPos::ZpPos(const VyUnit &unit)
    : ZpGeometry(unit, "Position", i18n("Position"), QPointF())
{
}

ZpSize::ZpSize(const VyUnit &unit)
    : ZpGeometry(unit, "Size", i18n("Size"), QSizeF(-1, -1))
{
}
