// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOdfWriters.h"

VyOdfWriters::VyOdfWriters(const VyOdfWriters *other)
{
    if (other)
        *this = *other;
}
