// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ValueCalc.h"

#include "ValueConverter.h"

#include <QRandomGenerator>

#include <cmath>
#include <limits>

namespace Orvanta::Abacon
{
/// The result of a function of one number; it means what its operand means.
static Value likeOperand(Number number, const Value &operand)
{
    Value result(number);
    if (operand.isNumber() || operand.isEmpty())
        result.setFormat(operand.format());
    return result;
}

/// "#VALUE!" where the function has no value.
static Value inDomain(Number number, Number result, const Value &operand)
{
    return std::isfinite(number) && !std::isfinite(result) ? Value::errorVALUE() : likeOperand(result, operand);
}

/// The logarithm to a whole number's base, exact for its powers.
static Number logarithm(Number number, Number base)
{
    const Number result = std::log10(number) / std::log10(base);
    const Number nearest = std::round(result);
    return std::pow(base, nearest) == number ? nearest : result;
}

Value ValueCalc::ln(const Value &number)
{
    return likeOperand(std::log(m_converter->toFloat(number)), number);
}

Value ValueCalc::log(const Value &number, const Value &base)
{
    return log(number, m_converter->toFloat(base));
}

Value ValueCalc::log(const Value &number, Number base)
{
    if (base <= 0.0)
        return Value::errorNA();
    if (base == 1.0)
        return Value::errorDIV0();
    return likeOperand(logarithm(m_converter->toFloat(number), base), number);
}

Value ValueCalc::exp(const Value &number)
{
    return Value(std::exp(m_converter->toFloat(number)));
}

Value ValueCalc::sin(const Value &number)
{
    bool ok = true;
    const Number x = m_converter->asFloat(number, &ok).asFloat();
    return ok ? likeOperand(std::sin(x), number) : Value::errorVALUE();
}

Value ValueCalc::cos(const Value &number)
{
    bool ok = true;
    const Number x = m_converter->asFloat(number, &ok).asFloat();
    return ok ? likeOperand(std::cos(x), number) : Value::errorVALUE();
}

Value ValueCalc::tg(const Value &number)
{
    return likeOperand(std::tan(m_converter->toFloat(number)), number);
}

Value ValueCalc::cotg(const Value &number)
{
    const Number tangent = std::tan(m_converter->toFloat(number));
    return tangent == 0.0 ? Value::errorDIV0() : likeOperand(1.0 / tangent, number);
}

Value ValueCalc::asin(const Value &number)
{
    bool ok = true;
    const Number x = m_converter->asFloat(number, &ok).asFloat();
    return ok ? inDomain(x, std::asin(x), number) : Value::errorVALUE();
}

Value ValueCalc::acos(const Value &number)
{
    bool ok = true;
    const Number x = m_converter->asFloat(number, &ok).asFloat();
    return ok ? inDomain(x, std::acos(x), number) : Value::errorVALUE();
}

Value ValueCalc::atg(const Value &number)
{
    return likeOperand(std::atan(m_converter->toFloat(number)), number);
}

Value ValueCalc::atan2(const Value &y, const Value &x)
{
    return Value(std::atan2(m_converter->toFloat(y), m_converter->toFloat(x)));
}

Value ValueCalc::sinh(const Value &number)
{
    return likeOperand(std::sinh(m_converter->toFloat(number)), number);
}

Value ValueCalc::cosh(const Value &number)
{
    return likeOperand(std::cosh(m_converter->toFloat(number)), number);
}

Value ValueCalc::tgh(const Value &number)
{
    return likeOperand(std::tanh(m_converter->toFloat(number)), number);
}

Value ValueCalc::asinh(const Value &number)
{
    return likeOperand(std::asinh(m_converter->toFloat(number)), number);
}

Value ValueCalc::acosh(const Value &number)
{
    const Number x = m_converter->toFloat(number);
    return inDomain(x, std::acosh(x), number);
}

Value ValueCalc::atgh(const Value &number)
{
    const Number x = m_converter->toFloat(number);
    return inDomain(x, std::atanh(x), number);
}

Value ValueCalc::pi()
{
    return Value(M_PI);
}

Value ValueCalc::eps()
{
    return Value(std::numeric_limits<Number>::epsilon());
}

Value ValueCalc::random(Number range)
{
    return Value(QRandomGenerator::global()->generateDouble() * range);
}

Value ValueCalc::random(const Value &range)
{
    return random(m_converter->toFloat(range));
}

Value ValueCalc::fact(int n, int end)
{
    if (n < 0)
        return Value(-1);
    if (n == 0 || n <= end)
        return Value(1);
    Number product = 1.0;
    for (int factor = n; factor > end && product != 0.0 && std::isfinite(product); --factor)
        product *= factor;
    return Value(product);
}

Value ValueCalc::fact(const Value &n)
{
    return fact(m_converter->toInteger(n));
}

Value ValueCalc::fact(const Value &n, const Value &end)
{
    return fact(m_converter->toInteger(n), m_converter->toInteger(end));
}

Value ValueCalc::factDouble(int n)
{
    if (n < 2)
        return Value(n < 0 ? -1 : 1);
    Number product = 1.0;
    for (int factor = n; factor > 1 && std::isfinite(product); factor -= 2)
        product *= factor;
    return Value(product);
}

Value ValueCalc::factDouble(const Value &n)
{
    return factDouble(m_converter->toInteger(n));
}

Value ValueCalc::combin(int n, int k)
{
    if (k < 0 || k > n)
        return Value::errorVALUE();
    Number result = 1.0;
    const int steps = std::min(k, n - k);
    for (int i = 1; i <= steps && std::isfinite(result); ++i)
        result = result * (Number(n) - steps + i) / i;
    return Value(std::round(result));
}

Value ValueCalc::combin(const Value &n, const Value &k)
{
    return combin(m_converter->toInteger(n), m_converter->toInteger(k));
}

static Number greatestCommonDivisor(Number a, Number b)
{
    while (b > 0.0) {
        a = std::fmod(a, b);
        std::swap(a, b);
    }
    return a;
}

Value ValueCalc::gcd(const Value &a, const Value &b)
{
    if (a.isError() || b.isError())
        return a.isError() ? a : b;
    return Value(greatestCommonDivisor(std::abs(std::round(m_converter->toFloat(a))), std::abs(std::round(m_converter->toFloat(b)))));
}

Value ValueCalc::lcm(const Value &a, const Value &b)
{
    if (a.isError() || b.isError())
        return a.isError() ? a : b;
    const Number x = std::abs(std::round(m_converter->toFloat(a)));
    const Number y = std::abs(std::round(m_converter->toFloat(b)));
    if (x == 0.0 || y == 0.0)
        return Value(x + y);
    return Value(x / greatestCommonDivisor(x, y) * y);
}

static QChar digit(Number value)
{
    return "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ"[int(value)];
}

Value ValueCalc::base(const Value &number, int base, int precision, int minLength)
{
    constexpr int longest = 1023; // a double has no more binary digits
    if (base < 2 || base > 36 || precision > longest || minLength < 0 || minLength > longest)
        return Value::errorVALUE();
    const Number value = m_converter->toFloat(number);
    if (!std::isfinite(value))
        return Value::errorVALUE();

    QString text;
    Number integer = 0.0;
    Number fraction = std::modf(std::abs(value), &integer);
    do {
        const Number last = std::fmod(integer, base);
        text.prepend(digit(last));
        integer = (integer - last) / base;
    } while (integer > 0.0);
    text = text.rightJustified(minLength, '0');

    const int decimals = precision < 0 ? 2 : precision;
    if (decimals > 0)
        text += '.';
    for (int i = 0; i < decimals; ++i) {
        fraction *= base;
        text += digit(std::floor(fraction));
        fraction -= std::floor(fraction);
    }
    return Value(value < 0.0 ? '-' + text : text);
}

Value ValueCalc::fromBase(const Value &text, int base)
{
    bool ok = false;
    const qint64 number = base == 0 || (base >= 2 && base <= 36) ? m_converter->toString(text).toLongLong(&ok, base) : 0;
    return ok ? Value(number) : Value::errorVALUE();
}
}
