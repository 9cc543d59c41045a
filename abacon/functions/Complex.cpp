// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Tables.h"

#include <cmath>

namespace Orvanta::Abacon::Functions
{
using ComplexNumber = std::complex<Number>;

/// "3+4i": the text by which all spreadsheets exchange complex numbers.
static Value complexText(const Call &call, const ComplexNumber &number, const QString &unit = "i")
{
    if (!std::isfinite(number.real()) || !std::isfinite(number.imag()))
        return Value::errorNUM();
    const auto text = [&](Number part) { return call.converter().toPlainText(Value(part)); };
    const Number imaginary = number.imag();
    if (imaginary == 0.0)
        return Value(text(number.real()));
    const QString factor = imaginary == 1.0 ? QString() : imaginary == -1.0 ? QString("-") : text(imaginary);
    if (number.real() == 0.0)
        return Value(QString(factor + unit));
    return Value(QString(text(number.real()) + (imaginary > 0.0 ? "+" : "") + factor + unit));
}

static Value complexNumber(const Call &call, Number real, Number imaginary, std::optional<QString> unit)
{
    const QString letter = unit.value_or("i");
    return letter == "i" || letter == "j" ? complexText(call, {real, imaginary}, letter) : Value::errorVALUE();
}

template<ComplexNumber (*function)(const ComplexNumber &)>
static Value ofComplex(const Call &call, ComplexNumber number)
{
    return complexText(call, function(number));
}

static Number absolute(ComplexNumber number)
{
    return std::abs(number);
}

static Number realPart(ComplexNumber number)
{
    return number.real();
}

static Number imaginaryPart(ComplexNumber number)
{
    return number.imag();
}

static Value argument(ComplexNumber number)
{
    return number == ComplexNumber() ? Value::errorDIV0() : Value(std::arg(number));
}

static ComplexNumber conjugate(const ComplexNumber &number)
{
    return std::conj(number);
}

static ComplexNumber commonLogarithm(const ComplexNumber &number)
{
    return std::log(number) / M_LN10;
}

static ComplexNumber binaryLogarithm(const ComplexNumber &number)
{
    return std::log(number) / M_LN2;
}

static ComplexNumber cotangent(const ComplexNumber &number)
{
    return 1.0 / std::tan(number);
}

static ComplexNumber cosecant(const ComplexNumber &number)
{
    return 1.0 / std::sin(number);
}

static ComplexNumber hyperbolicCosecant(const ComplexNumber &number)
{
    return 1.0 / std::sinh(number);
}

static ComplexNumber secant(const ComplexNumber &number)
{
    return 1.0 / std::cos(number);
}

static ComplexNumber hyperbolicSecant(const ComplexNumber &number)
{
    return 1.0 / std::cosh(number);
}

static Value difference(const Call &call, ComplexNumber a, ComplexNumber b)
{
    return complexText(call, a - b);
}

static Value quotient(const Call &call, ComplexNumber a, ComplexNumber b)
{
    return complexText(call, a / b);
}

static Value power(const Call &call, ComplexNumber base, Number exponent)
{
    if (base == ComplexNumber())
        return exponent > 0.0 ? Value("0") : Value::errorNUM();
    return complexText(call, std::pow(base, exponent));
}

/// Folds complex numbers, also those that stand as texts in ranges.
template<typename Join>
static Value fold(const Call &call, const QVector<Range> &ranges, ComplexNumber result, Join join)
{
    for (const Range &range : ranges) {
        for (unsigned i = 0; i < range.value.count(); ++i) {
            const Value element = range.value.element(i);
            bool ok = true;
            const ComplexNumber number = call.converter().asComplex(element, &ok).asComplex();
            if (element.isError() || !ok)
                return element.isError() ? element : Value::errorVALUE();
            if (!element.isEmpty())
                result = join(result, number);
        }
    }
    return complexText(call, result);
}

static Value sum(const Call &call, QVector<Range> ranges)
{
    return fold(call, ranges, 0.0, [](const ComplexNumber &a, const ComplexNumber &b) { return a + b; });
}

static Value product(const Call &call, QVector<Range> ranges)
{
    return fold(call, ranges, 1.0, [](const ComplexNumber &a, const ComplexNumber &b) { return a * b; });
}

Table complexFunctions()
{
    return {
        entry<complexNumber>("COMPLEX"),
        entry<absolute>("IMABS"),
        entry<imaginaryPart>("IMAGINARY"),
        entry<argument>("IMARGUMENT"),
        entry<ofComplex<conjugate>>("IMCONJUGATE"),
        entry<ofComplex<std::cos<Number>>>("IMCOS"),
        entry<ofComplex<std::cosh<Number>>>("IMCOSH"),
        entry<ofComplex<cotangent>>("IMCOT"),
        entry<ofComplex<cosecant>>("IMCSC"),
        entry<ofComplex<hyperbolicCosecant>>("IMCSCH"),
        entry<quotient>("IMDIV"),
        entry<ofComplex<std::exp<Number>>>("IMEXP"),
        entry<ofComplex<std::log<Number>>>("IMLN"),
        entry<ofComplex<commonLogarithm>>("IMLOG10"),
        entry<ofComplex<binaryLogarithm>>("IMLOG2"),
        entry<power>("IMPOWER"),
        entry<product>("IMPRODUCT"),
        entry<realPart>("IMREAL"),
        entry<ofComplex<secant>>("IMSEC"),
        entry<ofComplex<hyperbolicSecant>>("IMSECH"),
        entry<ofComplex<std::sin<Number>>>("IMSIN"),
        entry<ofComplex<std::sinh<Number>>>("IMSINH"),
        entry<ofComplex<std::sqrt<Number>>>("IMSQRT"),
        entry<difference>("IMSUB"),
        entry<sum>("IMSUM"),
        entry<ofComplex<std::tan<Number>>>("IMTAN"),
    };
}
}
