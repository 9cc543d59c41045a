// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

namespace Orvanta::Abacon
{
/// Which numbers are shown with their sign; stored as a number in native files.
enum class FloatFormat {
    NegativeSigned = 0,
    AlwaysSigned = 1,
    NeverSigned = 2,
};
}
