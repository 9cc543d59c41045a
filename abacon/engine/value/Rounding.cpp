// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Rounding.h"

#include <cmath>

namespace Orvanta::Abacon
{
/// The number cut to 15 digits, if it has so few before the point that others follow.
static Number withoutLastBits(Number number)
{
    const Number magnitude = std::abs(number);
    // Zero leaves here as well, so the logarithm below is never taken of it.
    if (magnitude < 1e-3 || magnitude >= 1e15)
        return number;
    // Leaves 15 significant digits: 0.285 * 100 gives 28.4999…96, the scale is 10^13, and the
    // result is 28.5, which then rounds to 29.
    const Number scale = std::pow(10.0, 14 - std::floor(std::log10(magnitude)));
    return std::round(number * scale) / scale;
}

Number roundDecimals(Number number, int decimals, double (*round)(double))
{
    constexpr Number noFraction = 9007199254740992.0; // 2^53
    const Number scale = std::pow(10.0, std::abs(Number(decimals)));
    // With -2 decimals 1250 becomes 12.5, then 13, then 1300. A power of ten too large for a
    // double gives 0.
    if (decimals < 0)
        return std::isinf(scale) ? 0.0 : round(withoutLastBits(number / scale)) * scale;

    const Number scaled = number * scale;
    // Written as a negation so that NaN, for which each comparison is false, is returned here too.
    if (!(std::abs(scaled) < noFraction))
        return number;
    return round(withoutLastBits(scaled)) / scale;
}

QString fixedText(Number number, int decimals)
{
    constexpr int certainDigits = 15;
    const Number magnitude = std::abs(number);
    // Nine digits before the point and six after it make 15 at most.
    const bool isShort = magnitude < 1e9 && decimals <= 6; // as most are
    const bool isExact = magnitude < 0x1p53 && number == std::floor(number);
    if (isShort || isExact || !(magnitude * std::pow(10.0, decimals) >= std::pow(10.0, certainDigits)) || !std::isfinite(number))
        return QString::number(number, 'f', decimals);

    const QString written = QString::number(magnitude, 'e', certainDigits - 1); // "1.15292150460685e+18"
    const int exponent = written.section('e', 1).toInt();
    // For 1.15292150460685e+18 the point comes after 19 digits, so four zeros follow the 15 known
    // ones. With a negative exponent zeros go in front instead: 1.5e-3 becomes 00015… with the
    // point after the first.
    const int pointAt = std::max(exponent, 0) + 1;
    const QString digits = QString(std::max(-exponent, 0), '0') + written.section('e', 0, 0).remove('.');
    const QString text = digits.leftJustified(pointAt + decimals, '0');
    return (number < 0.0 ? "-" : "") + (decimals > 0 ? text.left(pointAt) + '.' + text.mid(pointAt) : text);
}
}
