// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

/// Where the id of a schedule is asked for, these stand for the project's current one, none, or any.
namespace Mondrel::ScheduleId
{
constexpr long Current = -1, None = -2, Any = -4;
}
