// SPDX-License-Identifier: LGPL-2.0-or-later
#include "tarvoworkDbg.h"

#include <KDebug>

// Registers the area on the first call; later calls reuse its number.
int tarvoworkDbg()
{
    static const int area = KDebug::registerArea("tarvowork", false);
    return area;
}
