// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ValueCalc.h"

#include "ValueConverter.h"

#include <array>
#include <cmath>
#include <exception>
#include <limits>
#include <utility>

namespace Orvanta::Abacon
{
static constexpr Number epsilon = std::numeric_limits<Number>::epsilon();
static constexpr int mostSteps = 100000;

/**
 * A continued fraction b0 + a1/(b1 + a2/(b2 + …)), evaluated from the front (Lentz).
 */
class ContinuedFraction
{
public:
    explicit ContinuedFraction(Number b0)
        : m_value(nonZero(b0)), m_c(m_value) { }

    Number value() const { return m_value; }

    /// Adds a term; false as soon as that changes nothing any more.
    bool add(Number a, Number b)
    {
        m_d = 1.0 / nonZero(b + a * m_d);
        m_c = nonZero(b + a / m_c);
        m_value *= m_c * m_d;
        return std::abs(m_c * m_d - 1.0) > epsilon; // also ends with a NaN
    }

private:
    static Number nonZero(Number number) { return number == 0.0 ? 1e-300 : number; }

    Number m_value;
    Number m_c;
    Number m_d = 0.0;
};

/// The regularized incomplete gamma function, the part of the distribution up to x or beyond. The smaller of both is as exact.
static Number incompleteGamma(Number a, Number x, bool isBeyond)
{
    if (!(x > 0.0))
        return isBeyond;
    const Number factor = std::exp(a * std::log(x) - x - std::lgamma(a));
    if (x < a + 1.0) {
        Number term = 1.0 / a;
        Number sum = term;
        for (int i = 1; i < mostSteps && term > sum * epsilon; ++i) {
            term *= x / (a + i);
            sum += term;
        }
        return isBeyond ? 1.0 - sum * factor : sum * factor;
    }
    ContinuedFraction fraction(x + 1.0 - a);
    for (int i = 1; i < mostSteps && fraction.add(i * (a - i), x + 1.0 - a + 2.0 * i); ++i) { }
    return isBeyond ? factor / fraction.value() : 1.0 - factor / fraction.value();
}

/// The regularized incomplete beta function I_x(a, b).
static Number incompleteBeta(Number x, Number a, Number b)
{
    if (x <= 0.0 || x >= 1.0)
        return x <= 0.0 ? 0.0 : 1.0;
    const bool isSwapped = x > (a + 1.0) / (a + b + 2.0); // where the fraction converges slowly
    if (isSwapped) {
        x = 1.0 - x;
        std::swap(a, b);
    }

    ContinuedFraction fraction(1.0);
    for (int m = 0; m < mostSteps; ++m) {
        const Number odd = -(a + m) * (a + b + m) * x / ((a + 2.0 * m) * (a + 2.0 * m + 1.0));
        const Number even = (m + 1.0) * (b - m - 1.0) * x / ((a + 2.0 * m + 1.0) * (a + 2.0 * m + 2.0));
        if (!fraction.add(odd, 1.0) || !fraction.add(even, 1.0))
            break;
    }
    const Number logarithm = a * std::log(x) + b * std::log1p(-x) + std::lgamma(a + b) - std::lgamma(a) - std::lgamma(b);
    const Number part = std::exp(logarithm) / (a * fraction.value());
    return isSwapped ? 1.0 - part : part;
}

template<std::size_t n>
static Number polynomial(const std::array<Number, n> &coefficients, Number x)
{
    Number result = 0.0;
    for (std::size_t i = n; i > 0; --i)
        result = result * x + coefficients[i - 1];
    return result;
}

/// The quantile of the normal distribution: algorithm AS 241 (PPND16) of the journal Applied Statistics.
static Number normalQuantile(Number p)
{
    using Coefficients = std::array<Number, 8>;
    constexpr Coefficients a{3.3871328727963666, 133.14166789178437745, 1971.5909503065514427, 13731.693765509461125,
                             45921.953931549871457, 67265.770927008700853, 33430.575583588128105, 2509.0809287301226727};
    constexpr Coefficients b{1.0, 42.313330701600911252, 687.1870074920579083, 5394.1960214247511077,
                             21213.794301586595867, 39307.89580009271061, 28729.085735721942674, 5226.495278852854561};
    constexpr Coefficients c{1.42343711074968357734, 4.6303378461565452959, 5.7694972214606914055, 3.64784832476320460504,
                             1.27045825245236838258, 0.24178072517745061177, 0.0227238449892691845833, 7.7454501427834140764e-4};
    constexpr Coefficients d{1.0, 2.05319162663775882187, 1.6763848301838038494, 0.68976733498510000455,
                             0.14810397642748007459, 0.0151986665636164571966, 5.475938084995344946e-4, 1.05075007164441684324e-9};
    constexpr Coefficients e{6.6579046435011037772, 5.4637849111641143699, 1.7848265399172913358, 0.29656057182850489123,
                             0.026532189526576123093, 0.0012426609473880784386, 2.71155556874348757815e-5, 2.01033439929228813265e-7};
    constexpr Coefficients f{1.0, 0.59983220655588793769, 0.13692988092273580531, 0.0148753612908506148525,
                             7.868691311456132591e-4, 1.8463183175100546818e-5, 1.4215117583164458887e-7, 2.04426310338993978564e-15};

    const Number q = p - 0.5;
    if (std::abs(q) <= 0.425) {
        const Number r = 0.180625 - q * q;
        return q * polynomial(a, r) / polynomial(b, r);
    }
    const Number r = std::sqrt(-std::log(q > 0.0 ? 1.0 - p : p));
    if (std::isinf(r))
        return q > 0.0 ? r : -r;
    const Number quantile = r <= 5.0 ? polynomial(c, r - 1.6) / polynomial(d, r - 1.6) : polynomial(e, r - 5.0) / polynomial(f, r - 5.0);
    return q > 0.0 ? quantile : -quantile;
}

Value ValueCalc::phi(const Value &x)
{
    const Number number = m_converter->toFloat(x);
    return Value(0.3989422804014327 * std::exp(-number * number / 2.0)); // 1/sqrt(2π)
}

Value ValueCalc::gauss(const Value &x)
{
    return Value(0.5 * std::erf(m_converter->toFloat(x) * M_SQRT1_2));
}

Value ValueCalc::gaussinv(const Value &p)
{
    return Value(normalQuantile(m_converter->toFloat(p)));
}

Value ValueCalc::GetGamma(const Value &x)
{
    return Value(std::tgamma(m_converter->toFloat(x)));
}

Value ValueCalc::GetLogGamma(const Value &x)
{
    return Value(std::lgamma(m_converter->toFloat(x)));
}

Value ValueCalc::GetGammaDist(const Value &x, const Value &alpha, const Value &beta)
{
    return Value(incompleteGamma(m_converter->toFloat(alpha), m_converter->toFloat(x) / m_converter->toFloat(beta), false));
}

Value ValueCalc::gammaTail(const Value &x, const Value &alpha)
{
    return Value(incompleteGamma(m_converter->toFloat(alpha), m_converter->toFloat(x), true));
}

Value ValueCalc::GetBeta(const Value &x, const Value &alpha, const Value &beta)
{
    return Value(incompleteBeta(m_converter->toFloat(x), m_converter->toFloat(alpha), m_converter->toFloat(beta)));
}

Value ValueCalc::erf(const Value &x)
{
    return Value(std::erf(m_converter->toFloat(x)));
}

Value ValueCalc::erfc(const Value &x)
{
    return Value(std::erfc(m_converter->toFloat(x)));
}

/// Beyond this order all results are 0 or infinite.
static constexpr Number largestBesselOrder = 1000.0;

/// The Bessel functions are there for whole orders.
template<typename Function>
static Value bessel(const ValueConverter &converter, const Value &order, const Value &x, Function function)
{
    const Number n = converter.toFloat(order);
    const Number number = converter.toFloat(x);
    if (!(number >= 0.0) || !(n >= 0.0) || n > largestBesselOrder || n != std::floor(n))
        return Value::errorVALUE();
    try {
        return Value(Number(function(int(n), number)));
    } catch (const std::exception &) { // the standard library's refuse numbers for which they lose their digits
        return Value::errorNUM();
    }
}

// Beyond this the modified functions are outside the range of a double.
static constexpr Number largestModified = 750.0;

Value ValueCalc::besseli(const Value &order, const Value &x)
{
    return bessel(*m_converter, order, x, [](int n, Number number) {
        return number > largestModified ? std::numeric_limits<Number>::infinity() : std::cyl_bessel_i(n, number);
    });
}

Value ValueCalc::besselj(const Value &order, const Value &x)
{
    return bessel(*m_converter, order, x, ::jn);
}

Value ValueCalc::besselk(const Value &order, const Value &x)
{
    return bessel(*m_converter, order, x, [](int n, Number number) {
        return number > largestModified ? 0.0 : std::cyl_bessel_k(n, number);
    });
}

Value ValueCalc::besseln(const Value &order, const Value &x)
{
    return bessel(*m_converter, order, x, [](int n, Number number) {
        return number == 0.0 ? std::numeric_limits<Number>::infinity() : ::yn(n, number);
    });
}
}
