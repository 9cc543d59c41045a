// SPDX-License-Identifier: LGPL-2.0-or-later
#include "tarvoDbg.h"

#include <KDebug>

namespace Mondrel
{
int tarvoDbg()
{
    static const int area = KDebug::registerArea("tarvo", false);
    return area;
}
}
