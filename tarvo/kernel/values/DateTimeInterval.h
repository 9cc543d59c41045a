// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DateTime.h"

namespace Mondrel
{
/// Where both ends are invalid, it means all time.
struct DateTimeInterval {
    DateTime start, end;
};
}
