// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Tables.h"

#include "MatrixSolver.h"
#include "Rounding.h"

#include <cmath>

namespace Orvanta::Abacon::Functions
{
// What ValueCalc has, as it is

template<Value (ValueCalc::*function)(const Value &)>
static Value ofOne(const Call &call, Number number)
{
    // The ValueCalc method is a template argument, so each instance is a function of its own that
    // the table below can name directly.
    const Value result = (call.calc->*function)(Value(number));
    return result == Value::errorVALUE() ? Value::errorNUM() : result; // the argument is a number, if not one for this function
}

// Rounding

static Number integer(Number number)
{
    // Goes towards negative infinity, so -2.5 becomes -3, while truncate() would give -2.
    return roundDecimals(number, 0, ::floor);
}

// Without `digits` the number is cut to a whole one. Two entries of the table, ROUNDDOWN and
// TRUNC, share this function.
static Number truncate(Number number, std::optional<int> digits)
{
    return roundDecimals(number, digits.value_or(0), ::trunc);
}

static Number round(Number number, std::optional<int> digits)
{
    // The `::` is needed, as a plain `round` would find this very function and not the one of the
    // C library. The latter takes halves away from 0, so 2.5 becomes 3 and -2.5 becomes -3.
    return roundDecimals(number, digits.value_or(0), ::round);
}

static Number awayFromZero(Number number)
{
    // 2.1 becomes 3 and -2.1 becomes -3; whole numbers stay as they are.
    return number < 0.0 ? std::floor(number) : std::ceil(number);
}

static Number roundUp(Number number, std::optional<int> digits)
{
    // The lambda turns awayFromZero(), which works on Number, into a function of a double. It gets
    // the number after scaling by the digits.
    return roundDecimals(number, digits.value_or(0), [](double scaled) { return awayFromZero(scaled); });
}

/// The nearest multiple of a step by one of the rounding functions.
static Number toMultiple(Number number, Number step, double (*round)(double))
{
    // A step of 0 has only 0 as a multiple, and the test also prevents a division by 0. The
    // quotient is what gets rounded, so the sign of the step matters: with ::ceil, -7 and 3 give
    // -2.33, then -2, then -6, but -7 and -3 give 2.33, then 3, then -9.
    return step == 0.0 ? 0.0 : roundDecimals(number / step, 0, round) * step;
}

static Number roundToMultiple(Number number, Number step)
{
    // The product is negative only if the signs differ. A 0 on either side passes and gives 0.
    return number * step < 0.0 ? notANumber : toMultiple(number, step, ::round);
}

/// With a `mode`, negative numbers are rounded away from 0.
static Number ceiling(Number number, std::optional<Number> step, std::optional<bool> mode)
{
    // The default step takes the sign of the number, so the test of signs below can't fail when no
    // step is given.
    const Number multiple = step.value_or(number < 0.0 ? -1.0 : 1.0);
    // Only a positive number with a negative step is refused. A negative number with a positive
    // step goes on.
    if (number * multiple < 0.0 && number > 0.0)
        return notANumber;
    // The step loses its sign here, so that the mode alone sets the direction. For -7 and a step
    // of 2 the quotient is -3.5: without a mode it becomes -3 and the result is -6, with one it
    // becomes -4 and the result is -8.
    return toMultiple(number, std::abs(multiple), mode.value_or(false) && number < 0.0 ? ::floor : ::ceil);
}

static Number floor(Number number, std::optional<Number> step, std::optional<bool> mode)
{
    const Number multiple = step.value_or(number < 0.0 ? -1.0 : 1.0);
    if (number * multiple < 0.0 && number > 0.0)
        return notANumber;
    // The mirror of ceiling(), so here a mode turns negative numbers towards 0: -7 with a step of
    // 2 gives -8 without a mode and -6 with one.
    return toMultiple(number, std::abs(multiple), mode.value_or(false) && number < 0.0 ? ::ceil : ::floor);
}

/// Here the sign of the step tells where negative numbers go.
static Number ceilingByStep(Number number, Number step)
{
    // The step keeps its sign on the way to toMultiple(). So -7 goes up to -6 with a step of 2,
    // but to -8 with a step of -2, because the quotient is then 3.5 and becomes 4.
    return number > 0.0 && step < 0.0 ? notANumber : toMultiple(number, step, ::ceil);
}

static Value floorByStep(Number number, Number step)
{
    // Two zeros are let through, and toMultiple() then gives 0.
    if (step == 0.0 && number != 0.0)
        return Value::errorDIV0();
    // The directions are opposite to those of ceilingByStep(): -7 goes to -8 with a step of 2 and
    // to -6 with a step of -2.
    return number > 0.0 && step < 0.0 ? Value::errorNUM() : Value(toMultiple(number, step, ::floor));
}

/// Here the step has no sign, and a `mode` other than 0 turns negative numbers round.
template<bool isUp>
static Number toMultipleByMode(Number number, std::optional<Number> step, std::optional<Number> mode)
{
    const bool isTurned = number < 0.0 && mode.value_or(0.0) != 0.0;
    // The inequality works as an exclusive or: ::ceil is taken for rounding up that isn't turned
    // and for rounding down that is. Rounding -7 up with a step of 2 gives -6, and with a mode of
    // 1 it gives -8.
    return toMultiple(number, std::abs(step.value_or(1.0)), isUp != isTurned ? ::ceil : ::floor);
}

template<bool isUp>
static Number toMultipleAlways(Number number, std::optional<Number> step)
{
    // Without a mode nothing is turned, so negative numbers go up or down just as positive ones
    // do.
    return toMultipleByMode<isUp>(number, step, std::nullopt);
}

static Number even(Number number)
{
    // Half the number is rounded and then doubled: 3 gives 1.5, 2 and 4, and -1 gives -0.5, -1 and
    // -2. 0 stays 0.
    return 2.0 * awayFromZero(number / 2.0);
}

static Number odd(Number number)
{
    // Odd numbers are 2k + 1 or 2k - 1, so the 1 is taken off before k is rounded away from 0 and
    // put back afterwards. 2 gives 0.5, 1 and 3; -2 gives -0.5, -1 and -3. 0 takes the second
    // branch and becomes 1.
    return number < 0.0 ? 2.0 * std::floor((number + 1.0) / 2.0) - 1.0 : 2.0 * std::ceil((number - 1.0) / 2.0) + 1.0;
}

// Arithmetic

/// Of a time the rest is one, too.
static Value modulo(const Call &call, Value number, Number divisor)
{
    // The dividend comes as a Value because a bare Number could not show that it was a time.
    // Therefore its conversion, and the error if that fails, are handled here.
    bool ok = true;
    const Value dividend = call.converter().asNumeric(number, &ok);
    return ok ? call.calc->mod(dividend, Value(divisor)) : Value::errorVALUE();
}

static Value quotient(Number number, Number divisor)
{
    // The fraction is cut off towards 0, so -7 by 2 gives -3 and not -4.
    return divisor == 0.0 ? Value::errorDIV0() : Value(roundDecimals(number / divisor, 0, ::trunc));
}

static Number power(Number base, Number exponent)
{
    return std::pow(base, exponent);
}

static int sign(Number number)
{
    // Each comparison counts as 0 or 1, so the difference is 1, 0 or -1.
    return (number > 0.0) - (number < 0.0);
}

static Number squareRootOfPi(Number number)
{
    return std::sqrt(number * M_PI);
}

static Value logarithm(const Call &call, Number number, std::optional<Number> base)
{
    // Both the number and the base must be above 0. A base that was left out counts as 10 and
    // passes.
    if (number <= 0.0 || base.value_or(10.0) <= 0.0)
        return Value::errorNUM();
    return call.calc->log(Value(number), base.value_or(10.0));
}

static Value commonLogarithm(const Call &call, Number number)
{
    return logarithm(call, number, std::nullopt);
}

static Number pi()
{
    return M_PI;
}

// Chance

static Value random(const Call &call)
{
    return call.calc->random();
}

static Number randomBetween(const Call &call, Number least, Number greatest)
{
    // The limits move inwards to whole numbers before they are compared. 1.2 and 3.8 become 2 and
    // 3, while 1.2 and 1.8 become 2 and 1, with no whole number between them, and are refused.
    least = std::ceil(least);
    greatest = std::floor(greatest);
    // The 1.0 makes the upper limit reachable: for 2 and 3 the draw spans a width of 2, and its
    // floor of 0 or 1 is added to 2.
    return least > greatest ? notANumber : least + std::floor(call.calc->random(greatest - least + 1.0).asFloat());
}

// Whole numbers

static Value factorial(const Call &call, int number)
{
    return number < 0 ? Value::errorNUM() : call.calc->fact(number);
}

static Value doubleFactorial(const Call &call, int number)
{
    return number < 0 ? Value::errorNUM() : call.calc->factDouble(number);
}

/// Whole numbers stay whole on the way.
static Number binomial(Number number, Number chosen)
{
    // Choosing some is the same as leaving out the others, so the smaller count is used to save
    // steps: 8 of 10 takes two steps instead of eight.
    const Number fewer = std::min(chosen, number - chosen);
    Number result = 1.0;
    for (int i = 1; i <= fewer && std::isfinite(result); ++i) {
        // After step i the result is itself a binomial, that of i out of number - fewer + i, so
        // the division by i leaves no rest. For 8 of 10 this goes 1 * 9 / 1 = 9, then 9 * 10 / 2 =
        // 45. Dividing first would bring in fractions.
        const Number product = result * (number - fewer + i);
        // If the product overflows, the division comes first. That may cost some precision, but
        // keeps results that still fit into the type.
        result = std::isfinite(product) ? product / i : result / i * (number - fewer + i);
    }
    return std::isfinite(result) ? result : notANumber;
}

static Number combinations(Number number, Number chosen)
{
    number = whole(number);
    chosen = whole(chosen);
    // NaN fails these comparisons and so ends as notANumber, too. A negative number fails as well,
    // since no count lies between 0 and it.
    return chosen >= 0.0 && chosen <= number ? binomial(number, chosen) : notANumber;
}

static Value combinationsWithRepetition(int number, int chosen)
{
    if (number < 0 || chosen < 0)
        return Value::errorNUM();
    // Adding in Number avoids an overflow of int. Choosing 2 of 3 with repetition becomes 2 of 4,
    // which is 6. The lower limit is for 0 of 0, where the sum would be -1; it yields 1.
    const Number among = std::max(0.0, Number(number) + chosen - 1);
    // The count can exceed `among` only if there is nothing to choose from, as with 2 of 0, where
    // `among` is 1.
    const Number result = chosen > among ? notANumber : binomial(among, chosen);
    return std::isfinite(result) ? Value(result) : Value::errorVALUE();
}

static Number permutations(Number number, Number chosen)
{
    number = whole(number);
    chosen = whole(chosen);
    // Written as a negation so that NaN, for which every comparison is false, is refused as well.
    if (!(chosen >= 0.0 && chosen <= number))
        return notANumber;
    // Multiplies the falling factors, so 2 of 5 gives 5 * 4 = 20, and choosing none gives 1. The
    // loop ends early once the product is infinite.
    Number result = 1.0;
    for (int i = 0; i < chosen && std::isfinite(result); ++i)
        result *= number - i;
    return std::isfinite(result) ? result : notANumber;
}

static Number permutationsWithRepetition(Number number, Number chosen)
{
    // The signs are tested before the fractions are cut off, so -0.5 is refused and not taken as
    // 0.
    return number < 0.0 || chosen < 0.0 ? notANumber : std::pow(std::trunc(number), std::trunc(chosen));
}

static Number multinomial(const Call &call, QVector<Numbers> ranges)
{
    Number sum = 0.0;
    Number result = 1.0;
    for (const Numbers &numbers : ranges) {
        for (Number number : numbers) {
            // Here the fraction goes first, so -0.5 counts as 0 and is accepted, unlike in
            // joined().
            const Number count = std::trunc(number);
            if (count < 0.0)
                return notANumber;
            sum += count;
            // The multinomial is built as a product of binomials, each choosing the new count out
            // of the sum so far, which avoids the factorial of the whole sum. 2, 3 and 4 give 1 *
            // 10 * 126 = 1260. `sum` must therefore be raised before this line.
            result *= call.calc->combin(Value(sum), Value(count)).asFloat();
        }
    }
    return result;
}

/// GCD and LCM over all numbers of the arguments.
template<Value (ValueCalc::*join)(const Value &, const Value &)>
static Value joined(const Call &call, QVector<Numbers> ranges)
{
    // Stays empty until the first number, which is then taken as it is; starting with a 0 would
    // spoil the least common multiple.
    std::optional<Value> result;
    for (const Numbers &numbers : ranges) {
        for (Number number : numbers) {
            if (number < 0.0)
                return Value::errorNUM();
            const Value whole(std::trunc(number));
            // One 0 settles the least common multiple, so the rest is not looked at. For the
            // greatest common divisor a 0 is passed on like other numbers.
            if (whole.isZero() && join == &ValueCalc::lcm)
                return Value(0);
            result = result ? (call.calc->*join)(*result, whole) : whole;
        }
    }
    return result.value_or(Value(0));
}

/// The higher the form, the farther a digit may stand before one that it is taken from.
static Value roman(int number, std::optional<int> form)
{
    // The table must stay in descending order of `value`, because the loop below takes the
    // greatest digits first and never goes back.
    struct Digits {
        int value;
        const char *text;
        // The lowest form in which this digit may be used; those with 0 are available in all
        // forms.
        int form;
    };
    // clang-format off
    static const Digits table[] = {
        {1000, "M", 0}, {999, "IM", 4}, {995, "VM", 3}, {990, "XM", 2}, {950, "LM", 1}, {900, "CM", 0},
        {500, "D", 0},  {499, "ID", 4}, {495, "VD", 3}, {490, "XD", 2}, {450, "LD", 1}, {400, "CD", 0},
        {100, "C", 0},  {99, "IC", 2},  {95, "VC", 1},  {90, "XC", 0},  {50, "L", 0},   {49, "IL", 2}, {45, "VL", 1}, {40, "XL", 0},
        {10, "X", 0},   {9, "IX", 0},   {5, "V", 0},    {4, "IV", 0},   {1, "I", 0},
    };
    // clang-format on
    if (number < 0 || number > 3999 || form.value_or(0) < 0 || form.value_or(0) > 4)
        return Value::errorVALUE();
    QString text;
    for (const Digits &digits : table) {
        // A digit above the wanted form is skipped, and smaller ones make up its value. 499
        // becomes CDXCIX in form 0, LDVLIV in form 1 and ID in form 4. For 0 no digit fits and the
        // text stays empty.
        for (; number >= digits.value && digits.form <= form.value_or(0); number -= digits.value)
            text += digits.text;
    }
    return Value(text);
}

static Value arabic(QString text)
{
    static const QString digits = "IVXLCDM";
    // Runs parallel to `digits`: the index of a letter there is the index of its value here.
    static const int values[] = {1, 5, 10, 50, 100, 500, 1000};
    int result = 0;
    int next = 0;
    text = text.trimmed().toUpper();
    // Going from right to left, the digit that follows is already known, and a smaller one before
    // it is subtracted. XIV gives 5, then 5 - 1 = 4, then 4 + 10 = 14.
    for (int i = text.length() - 1; i >= 0; --i) {
        const int digit = digits.indexOf(text.at(i));
        if (digit < 0)
            return Value::errorVALUE();
        result += values[digit] < next ? -values[digit] : values[digit];
        next = values[digit];
    }
    return Value(result);
}

static Value inBase(const Call &call, Number number, int base, std::optional<int> length)
{
    // The sign is tested before the fraction is cut off, so -0.5 is an error and not 0.
    return number < 0.0 ? Value::errorNUM() : call.calc->base(Value(std::trunc(number)), base, 0, length.value_or(0));
}

static Value decimal(const Call &call, QString text, int base)
{
    // The suffix depends on the base, since b is itself a digit in base 16 and must stay there.
    // 1Ah in base 16 is read as 1A, and 101b in base 2 as 101.
    if ((base == 16 && text.endsWith('h', Qt::CaseInsensitive)) || (base == 2 && text.endsWith('b', Qt::CaseInsensitive)))
        text.chop(1);
    return call.calc->fromBase(Value(text), base);
}

// Angles

static Number degrees(Number radians)
{
    return radians * 180.0 / M_PI;
}

static Number radians(Number degrees)
{
    return degrees * M_PI / 180.0;
}

static Value arcTangentOfPoint(Number x, Number y)
{
    // The formula gives x first, but std::atan2 wants y first. The origin has no direction, so it
    // is an error here, although std::atan2 would return a number.
    return x == 0.0 && y == 0.0 ? Value::errorDIV0() : Value(std::atan2(y, x));
}

static Number arcCotangent(Number number)
{
    // Subtracting from a right angle keeps the result between 0 and pi without a jump at 0, which
    // the arc tangent of 1 / number would have. It also needs no special case for 0.
    return M_PI_2 - std::atan(number);
}

static Number hyperbolicArcCotangent(Number number)
{
    // Uses that the hyperbolic cotangent is the inverse of the hyperbolic tangent. Between -1 and
    // 1 the argument gets too large for std::atanh, which then gives NaN.
    return std::atanh(1.0 / number);
}

static Value inverse(Number number)
{
    return number == 0.0 ? Value::errorDIV0() : Value(1.0 / number);
}

template<Number (*function)(Number)>
static Value inverseOf(Number number)
{
    // A function value of exactly 0, as for the sine or the hyperbolic tangent of 0, becomes a
    // division error in inverse().
    return inverse(function(number));
}

// Series and pairs

static Value powerSeries(Number x, Number exponent, Number step, Range coefficients)
{
    Number sum = 0.0;
    for (unsigned i = 0; i < coefficients.value.count(); ++i) {
        const Value coefficient = coefficients.value.element(i);
        if (coefficient.isError())
            return coefficient;
        const QPoint place = coefficients.value.elementPosition(i); // blank cells count
        // The power follows from the place in the range, counted row by row, and not from `i`.
        // With a blank cell between two coefficients in a row, the second one still gets exponent
        // + 2 * step.
        sum += coefficient.asFloat() * std::pow(x, exponent + (Number(place.y()) * coefficients.value.columns() + place.x()) * step);
    }
    return Value(sum);
}

/// Folds the pairs of numbers at the same places of two ranges.
template<typename Join>
static Value sumOfPairs(const Range &a, const Range &b, Join join)
{
    // Only ranges of the same shape can be paired; a row and a column of equal length are refused.
    if (a.value.rows() != b.value.rows() || a.value.columns() != b.value.columns())
        return Value::errorNA();
    Number sum = 0.0;
    for (unsigned i = 0; i < a.value.count(); ++i) {
        const QPoint position = a.value.elementPosition(i);
        const Value x = a.value.element(i);
        // The cell of `b` is looked up by column and row, because the same index could stand for
        // another place there.
        const Value y = b.value.element(unsigned(position.x()), unsigned(position.y()));
        if (x.isError() || y.isError())
            return x.isError() ? x : y;
        // A pair counts only if both sides are numbers; otherwise it is left out as a whole
        // instead of taking one side as 0.
        if (x.isNumber() && y.isNumber())
            sum += join(x.asFloat(), y.asFloat());
    }
    return Value(sum);
}

static Value sumOfSquareDifferences(Range a, Range b)
{
    return sumOfPairs(a, b, [](Number x, Number y) { return x * x - y * y; });
}

static Value sumOfSquareSums(Range a, Range b)
{
    return sumOfPairs(a, b, [](Number x, Number y) { return x * x + y * y; });
}

static Value sumOfDifferenceSquares(Range a, Range b)
{
    // Not to be mixed up with sumOfSquareDifferences(): for 3 and 1 this adds 4, the other one 8.
    return sumOfPairs(a, b, [](Number x, Number y) { return (x - y) * (x - y); });
}

// Matrices

static Value matrixProduct(Matrix a, Matrix b)
{
    if (a.columns != b.rows)
        return Value::errorVALUE();
    // The sums below are added onto the cells, which relies on a new Matrix being filled with 0. A
    // 2 by 3 matrix times a 3 by 4 one gives 2 by 4.
    Matrix product(a.rows, b.columns);
    for (int row = 0; row < a.rows; ++row) {
        for (int column = 0; column < b.columns; ++column) {
            for (int i = 0; i < a.columns; ++i)
                product(row, column) += a(row, i) * b(i, column);
        }
    }
    return product.toValue();
}

// Gauss-Jordan elimination in place: `matrix` is reduced to the unit matrix, and the same row
// steps turn `right` into the inverse times `right`. The result is the determinant. The matrix
// must be square, and `right` must have as many rows. If 0 is returned, both are left half reduced
// and are of no use to the caller.
Number eliminate(Matrix &matrix, Matrix &right)
{
    Number determinant = 1.0;
    for (int pivot = 0; pivot < matrix.rows; ++pivot) {
        // The greatest absolute value in the rest of the column becomes the pivot. This avoids
        // dividing by 0 where another row can help, and keeps rounding errors small.
        int greatest = pivot;
        for (int row = pivot + 1; row < matrix.rows; ++row) {
            if (std::abs(matrix(row, pivot)) > std::abs(matrix(greatest, pivot)))
                greatest = row;
        }
        if (matrix(greatest, pivot) == 0.0)
            return 0.0;
        const auto swapRows = [&](Matrix &m) {
            for (int column = 0; column < m.columns; ++column)
                std::swap(m(greatest, column), m(pivot, column));
        };
        if (greatest != pivot) {
            swapRows(matrix);
            swapRows(right);
            // Each swap of two rows changes the sign of the determinant. For the rows 0, 2 and 3,
            // 4 there is one swap and the pivots are 3 and 2, which gives -6.
            determinant = -determinant;
        }
        // A copy is needed, as scaling the row overwrites the pivot with 1 while later columns and
        // `right` still have to be divided by it.
        const Number divisor = matrix(pivot, pivot);
        determinant *= divisor;
        const auto scaleRow = [&](Matrix &m) {
            for (int column = 0; column < m.columns; ++column)
                m(pivot, column) /= divisor;
        };
        scaleRow(matrix);
        scaleRow(right);
        // Rows above the pivot are cleared, too, so no substitution backwards is needed at the
        // end.
        for (int row = 0; row < matrix.rows; ++row) {
            // Also a copy: the first loop below sets this cell to 0, but `right` needs the factor
            // afterwards.
            const Number factor = matrix(row, pivot);
            if (row == pivot || factor == 0.0)
                continue;
            for (int column = 0; column < matrix.columns; ++column)
                matrix(row, column) -= factor * matrix(pivot, column);
            for (int column = 0; column < right.columns; ++column)
                right(row, column) -= factor * right(pivot, column);
        }
    }
    return determinant;
}

static Matrix unitMatrix(int size)
{
    Matrix unit(size, size);
    for (int i = 0; i < size; ++i)
        unit(i, i) = 1.0;
    return unit;
}

static Value inverseMatrix(Matrix matrix)
{
    if (matrix.rows != matrix.columns)
        return Value::errorVALUE();
    Matrix inverse = unitMatrix(matrix.rows);
    // The condition is evaluated first, so `inverse` is complete when it is converted, and a
    // singular matrix never gets that far.
    return eliminate(matrix, inverse) == 0.0 ? Value::errorNUM() : inverse.toValue();
}

static Value determinant(Matrix matrix)
{
    // With no columns on the right side, eliminate() has nothing to carry along and only the
    // determinant is left. It works on the copy that was passed by value.
    Matrix nothing(matrix.rows, 0);
    return matrix.rows == matrix.columns ? Value(eliminate(matrix, nothing)) : Value::errorVALUE();
}

static Value unitMatrixFunction(int size)
{
    // The upper limit bounds the memory, as the cells grow with the square of the size: 4096
    // already means more than 16 million of them.
    return size >= 1 && size <= 4096 ? unitMatrix(size).toValue() : Value::errorVALUE();
}

Table mathematicalFunctions()
{
    // A second name may lead to a different function than the similar first one:
    // COM.MICROSOFT.CEILING belongs to ceilingByStep() and not to ceiling(). The parameters of
    // each function stand for the arguments of the formula, so changing their order or type
    // changes the formula.
    return {
        entry<ofOne<&ValueCalc::abs>>("ABS"),
        entry<ofOne<&ValueCalc::acos>>("ACOS"),
        entry<ofOne<&ValueCalc::acosh>>("ACOSH"),
        entry<arcCotangent>("ACOT"),
        entry<hyperbolicArcCotangent>("ACOTH"),
        entry<arabic>("ARABIC"),
        entry<ofOne<&ValueCalc::asin>>("ASIN"),
        entry<ofOne<&ValueCalc::asinh>>("ASINH"),
        entry<ofOne<&ValueCalc::atg>>("ATAN"),
        entry<arcTangentOfPoint>("ATAN2"),
        entry<ofOne<&ValueCalc::atgh>>("ATANH"),
        entry<inBase>("BASE"),
        entry<ceiling>("CEILING"),
        entry<toMultipleByMode<true>>("CEILING.MATH", "COM.MICROSOFT.CEILING.MATH"),
        entry<toMultipleAlways<true>>("CEILING.PRECISE", "COM.MICROSOFT.CEILING.PRECISE"),
        entry<ceilingByStep>("CEILING.XCL", "COM.MICROSOFT.CEILING"),
        entry<combinations>("COMBIN"),
        entry<combinationsWithRepetition>("COMBINA"),
        entry<ofOne<&ValueCalc::cos>>("COS"),
        entry<ofOne<&ValueCalc::cosh>>("COSH"),
        entry<ofOne<&ValueCalc::cotg>>("COT"),
        entry<inverseOf<::tanh>>("COTH"),
        entry<inverseOf<::sin>>("CSC"),
        entry<inverseOf<::sinh>>("CSCH"),
        entry<decimal>("DECIMAL"),
        entry<degrees>("DEGREES"),
        entry<even>("EVEN"),
        entry<ofOne<&ValueCalc::exp>>("EXP"),
        entry<factorial>("FACT"),
        entry<doubleFactorial>("FACTDOUBLE"),
        entry<floor>("FLOOR"),
        entry<toMultipleByMode<false>>("FLOOR.MATH", "COM.MICROSOFT.FLOOR.MATH"),
        entry<toMultipleAlways<false>>("FLOOR.PRECISE", "COM.MICROSOFT.FLOOR.PRECISE"),
        entry<floorByStep>("FLOOR.XCL", "COM.MICROSOFT.FLOOR"),
        entry<joined<&ValueCalc::gcd>>("GCD"),
        entry<integer>("INT"),
        entry<toMultipleAlways<true>>("ISO.CEILING", "COM.MICROSOFT.ISO.CEILING"),
        entry<joined<&ValueCalc::lcm>>("LCM"),
        entry<ofOne<&ValueCalc::ln>>("LN"),
        entry<logarithm>("LOG"),
        entry<commonLogarithm>("LOG10"),
        entry<determinant>("MDETERM", CalculatesArrays),
        entry<inverseMatrix>("MINVERSE", CalculatesArrays),
        entry<matrixProduct>("MMULT", CalculatesArrays),
        entry<modulo>("MOD"),
        entry<roundToMultiple>("MROUND"),
        entry<multinomial>("MULTINOMIAL"),
        entry<unitMatrixFunction>("MUNIT"),
        entry<odd>("ODD"),
        entry<permutations>("PERMUT"),
        entry<permutationsWithRepetition>("PERMUTATIONA"),
        entry<pi>("PI"),
        entry<power>("POWER"),
        entry<quotient>("QUOTIENT"),
        entry<radians>("RADIANS"),
        entry<random>("RAND", ChangesByItself),
        entry<randomBetween>("RANDBETWEEN", ChangesByItself),
        entry<roman>("ROMAN"),
        entry<round>("ROUND"),
        entry<truncate>("ROUNDDOWN"),
        entry<roundUp>("ROUNDUP"),
        entry<inverseOf<::cos>>("SEC"),
        entry<inverseOf<::cosh>>("SECH"),
        entry<powerSeries>("SERIESSUM"),
        entry<sign>("SIGN"),
        entry<ofOne<&ValueCalc::sin>>("SIN"),
        entry<ofOne<&ValueCalc::sinh>>("SINH"),
        entry<ofOne<&ValueCalc::sqrt>>("SQRT"),
        entry<squareRootOfPi>("SQRTPI"),
        entry<sumOfSquareDifferences>("SUMX2MY2", CalculatesArrays),
        entry<sumOfSquareSums>("SUMX2PY2", CalculatesArrays),
        entry<sumOfDifferenceSquares>("SUMXMY2", CalculatesArrays),
        entry<ofOne<&ValueCalc::tg>>("TAN"),
        entry<ofOne<&ValueCalc::tgh>>("TANH"),
        entry<truncate>("TRUNC"),
    };
}
}
