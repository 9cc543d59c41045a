// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Tables.h"

#include "Units.h"

#include <climits>
#include <cmath>

namespace Orvanta::Abacon::Functions
{
// Bessel functions: here the number comes first and then the order

template<Value (ValueCalc::*function)(const Value &, const Value &)>
static Value bessel(const Call &call, Number x, Number order)
{
    // The order goes first to the calculator, and its fraction is dropped: 2.7 counts as 2.
    return (call.calc->*function)(Value(std::trunc(order)), Value(x));
}

/// Those of even order are the same for negative numbers, those of odd order change their sign.
template<Value (ValueCalc::*function)(const Value &, const Value &)>
static Value besselOfAnySign(const Call &call, Number x, Number order)
{
    const Value result = bessel<function>(call, std::abs(x), order);
    // The order is truncated as in bessel(), so that 1.9 counts as the odd order 1. fmod() gives
    // -1 for negative odd orders, hence the comparison with 0 rather than 1.
    return x < 0.0 && std::fmod(std::trunc(order), 2.0) != 0.0 ? call.calc->mul(result, -1.0) : result;
}

// Number bases. Negative numbers are written with ten digits as the complement to the greatest.

constexpr int complementDigits = 10;

/// Binary numbers have ten digits, of which the first is the sign; the others likewise.
static qint64 range(int base)
{
    // For base 2 this is 1024, of which the lower half stands for 0 to 511 and the upper half for
    // -512 to -1.
    return qint64(std::pow(base, complementDigits));
}

static Value converted(const Call &call, Value text, int from, int to, std::optional<int> length)
{
    const QString digits = call.converter().toPlainText(text).trimmed();
    bool ok = true;
    qint64 number = 0;
    if (from == 10) {
        const Number decimal = call.converter().asFloat(text, &ok).asFloat();
        // A number too large for the integer would make the cast undefined. It is replaced by
        // range(to), which the range check below is sure to refuse. The cast drops fractions, so
        // -3.7 becomes -3.
        number = std::abs(decimal) < 1e18 ? qint64(decimal) : range(to);
    } else if (!digits.isEmpty()) {
        number = digits.toLongLong(&ok, from);
        // A minus sign is refused because negative numbers are given as complements. Empty text
        // skips this branch and counts as 0.
        if (digits.length() > complementDigits || digits.startsWith('-'))
            return Value::errorNUM();
        // Undoes the complement: binary 1111111111 is 1023, at least 512, and so becomes 1023 -
        // 1024 = -1.
        if (number >= range(from) / 2)
            number -= range(from);
    }
    if (!ok)
        return from == 10 ? Value::errorVALUE() : Value::errorNUM();
    if (to == 10)
        return Value(number);
    if (number < -range(to) / 2 || number >= range(to) / 2)
        return Value::errorNUM();
    // Negative numbers fill all ten digits whatever length was asked for: -3 in binary is 1021,
    // written 1111111101.
    if (number < 0)
        return Value(QString::number(number + range(to), to).toUpper());
    const QString result = QString::number(number, to).toUpper();
    const int places = length.value_or(0);
    // 5 in binary with 8 places is 00000101. Without a length the width is 0 and nothing is
    // padded; a given length that is too short is an error, as digits are not cut off.
    return places < 0 || places > complementDigits || (length && places < result.length()) ? Value::errorNUM() : Value(result.rightJustified(places, '0'));
}

template<int from, int to>
static Value convertBase(const Call &call, Value number, std::optional<int> length)
{
    return converted(call, number, from, to, length);
}

template<int from>
static Value toDecimal(const Call &call, Value number)
{
    return converted(call, number, from, 10, std::nullopt);
}

// Bits

constexpr Number bitRange = 281474976710656.0; // 2^48

template<typename Join>
static Value ofBits(Number a, Number b, Join join)
{
    // Checked before the casts, which are undefined for negative or too large numbers. Below 2^48
    // the result also fits a Number exactly.
    const bool isValid = a >= 0.0 && b >= 0.0 && a < bitRange && b < bitRange;
    return isValid ? Value(Number(join(quint64(a), quint64(b)))) : Value::errorNUM();
}

static Value bitAnd(Number a, Number b)
{
    return ofBits(a, b, [](quint64 x, quint64 y) { return x & y; });
}

static Value bitOr(Number a, Number b)
{
    return ofBits(a, b, [](quint64 x, quint64 y) { return x | y; });
}

static Value bitXor(Number a, Number b)
{
    return ofBits(a, b, [](quint64 x, quint64 y) { return x ^ y; });
}

static Number shiftLeft(Number number, int bits)
{
    // Negative bits shift to the right, and the outer floor() drops what falls off: 13 shifted by
    // -2 is 3.25 and becomes 3.
    const Number result = std::floor(std::ldexp(std::floor(number), bits));
    return number < 0.0 || result >= bitRange ? notANumber : result;
}

static Number shiftRight(Number number, int bits)
{
    // Negating the smallest int would overflow, so it is first raised to -INT_MAX.
    return shiftLeft(number, -qMax(bits, -INT_MAX));
}

// Others

static Number errorFunction(Number from, std::optional<Number> to)
{
    // With two arguments the result is the integral between them, with one that from 0.
    return to ? std::erf(*to) - std::erf(from) : std::erf(from);
}

static Number complementaryErrorFunction(Number number)
{
    return std::erfc(number);
}

static int isEqual(Number a, std::optional<Number> b)
{
    return a == b.value_or(0.0);
}

static int reaches(Number number, std::optional<Number> step)
{
    return number >= step.value_or(0.0);
}

static Value convert(Number number, QString from, QString to)
{
    const std::optional<Number> result = convertUnit(number, from, to);
    return result ? Value(*result) : Value::errorNA();
}

Table engineeringFunctions()
{
    // Only BESSELI and BESSELJ use the mirrored form; the other two pass a negative x on
    // unchanged, as the symmetry does not hold for them.
    return {
        entry<besselOfAnySign<&ValueCalc::besseli>>("BESSELI"),
        entry<besselOfAnySign<&ValueCalc::besselj>>("BESSELJ"),
        entry<bessel<&ValueCalc::besselk>>("BESSELK"),
        entry<bessel<&ValueCalc::besseln>>("BESSELY"),
        entry<toDecimal<2>>("BIN2DEC"),
        entry<convertBase<2, 16>>("BIN2HEX"),
        entry<convertBase<2, 8>>("BIN2OCT"),
        entry<bitAnd>("BITAND"),
        entry<shiftLeft>("BITLSHIFT"),
        entry<bitOr>("BITOR"),
        entry<shiftRight>("BITRSHIFT"),
        entry<bitXor>("BITXOR"),
        entry<convert>("CONVERT"),
        entry<convertBase<10, 2>>("DEC2BIN"),
        entry<convertBase<10, 16>>("DEC2HEX"),
        entry<convertBase<10, 8>>("DEC2OCT"),
        entry<isEqual>("DELTA"),
        entry<errorFunction>("ERF"),
        entry<complementaryErrorFunction>("ERFC"),
        entry<reaches>("GESTEP"),
        entry<convertBase<16, 2>>("HEX2BIN"),
        entry<toDecimal<16>>("HEX2DEC"),
        entry<convertBase<16, 8>>("HEX2OCT"),
        entry<convertBase<8, 2>>("OCT2BIN"),
        entry<toDecimal<8>>("OCT2DEC"),
        entry<convertBase<8, 16>>("OCT2HEX"),
    };
}
}
