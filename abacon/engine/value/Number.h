// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

namespace Orvanta::Abacon
{
/// What the engine calculates with. All tolerances and shown decimals assume the precision of a double.
typedef double Number;
}
