// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Tables.h"

#include <QRegularExpression>

#include <cmath>

namespace Orvanta::Abacon::Functions
{
using ComplexNumber = std::complex<Number>;

// "3+4i": the text by which all spreadsheets exchange complex numbers

std::optional<Complex> Complex::read(const Value &value, const ValueConverter &converter)
{
    if (value.isError())
        return std::nullopt;
    if (!value.isString())
        return Complex{converter.toComplex(value), value.isComplex() ? QChar('i') : QChar()};

    static const QString number = "(?:[0-9]+\\.?[0-9]*|\\.[0-9]+)(?:[eE][+-]?[0-9]+)?";
    static const QRegularExpression pattern(QRegularExpression::anchoredPattern("(?:([+-]?" + number + ")(?=[+-]|$))?(?:([+-]?(?:" + number + ")?)([ij]))?"));
    static const QRegularExpression spaceBesideSign("(?<![0-9.]) | (?![0-9.])");
    const QString text = value.asString().remove(spaceBesideSign).replace(converter.settings()->locale()->decimalSymbol(), ".");
    const QRegularExpressionMatch match = pattern.match(text);
    if (text.isEmpty() || !match.hasMatch())
        return std::nullopt;
    const QString factor = match.captured(2);
    const bool isOne = factor.isEmpty() || factor == "+" || factor == "-";
    const QChar unit = match.captured(3).isEmpty() ? QChar() : match.captured(3).front();
    const Number imaginary = unit.isNull() ? 0.0 : (isOne ? QString(factor + '1').toDouble() : factor.toDouble());
    return Complex{{match.captured(1).toDouble(), imaginary}, unit};
}

Value Complex::toValue(const ValueConverter &converter) const
{
    if (!std::isfinite(number.real()) || !std::isfinite(number.imag()))
        return Value::errorNUM();
    const auto text = [&](Number part) { return converter.toPlainText(Value(part)); };
    const Number imaginary = number.imag();
    if (imaginary == 0.0)
        return Value(text(number.real()));
    const QString factor = imaginary == 1.0 ? QString() : (imaginary == -1.0 ? QString("-") : text(imaginary));
    const QString imaginaryText = factor + (unit.isNull() ? QChar('i') : unit);
    if (number.real() == 0.0)
        return Value(imaginaryText);
    return Value(QString(text(number.real()) + (imaginary > 0.0 ? "+" : "") + imaginaryText));
}

/// A result is written with the letter of its operands.
static QChar commonUnit(const Complex &a, const Complex &b)
{
    return a.unit.isNull() ? b.unit : a.unit;
}

static Value complexNumber(const Call &call, Number real, Number imaginary, std::optional<QString> unit)
{
    const QString letter = unit && !unit->isEmpty() ? *unit : QString("i");
    return letter == "i" || letter == "j" ? Complex{{real, imaginary}, letter.front()}.toValue(call.converter()) : Value::errorVALUE();
}

template<ComplexNumber (*function)(const ComplexNumber &)>
static Complex ofComplex(Complex operand)
{
    return {function(operand.number), operand.unit};
}

static Number absolute(Complex operand)
{
    return std::abs(operand.number);
}

static Number realPart(Complex operand)
{
    return operand.number.real();
}

static Number imaginaryPart(Complex operand)
{
    return operand.number.imag();
}

static Value argument(Complex operand)
{
    return operand.number == ComplexNumber() ? Value::errorDIV0() : Value(std::arg(operand.number));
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

static Complex difference(Complex a, Complex b)
{
    return {a.number - b.number, commonUnit(a, b)};
}

static Complex quotient(Complex a, Complex b)
{
    return {a.number / b.number, commonUnit(a, b)};
}

static Value power(const Call &call, Complex base, Number exponent)
{
    if (base.number == ComplexNumber())
        return exponent > 0.0 ? Value("0") : Value::errorNUM();
    return Complex{std::pow(base.number, exponent), base.unit}.toValue(call.converter());
}

/// Folds complex numbers, also those that stand as texts in ranges.
template<typename Join>
static Value fold(const Call &call, const QVector<Range> &ranges, const ComplexNumber &start, Join join)
{
    Complex result{start, QChar()};
    for (const Range &range : ranges) {
        for (unsigned i = 0; i < range.value.count(); ++i) {
            const Value element = range.value.element(i);
            const std::optional<Complex> operand = Complex::read(element, call.converter());
            if (!operand)
                return element.isError() ? element : Value::errorVALUE();
            if (!element.isEmpty())
                result = {join(result.number, operand->number), commonUnit(result, *operand)};
        }
    }
    return result.toValue(call.converter());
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
