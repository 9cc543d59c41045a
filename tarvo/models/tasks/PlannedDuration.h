// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QVariant>

namespace Mondrel
{
class Node;

/**
 * How long a node lasts by a schedule, as an amount.
 *
 * It counts like an estimate: nights and days off are left out, and a day has the project's working hours. Only what goes
 * on day and night, such as drying, lasts days of 24 hours.
 */
QVariant plannedDuration(const Node &node, long schedule);
}
