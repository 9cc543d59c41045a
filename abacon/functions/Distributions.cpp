// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Tables.h"

#include "Samples.h"

#include <cmath>
#include <functional>

namespace Orvanta::Abacon::Functions
{
// What all of them are made of

static Number normal(Number x)
{
    // The complementary error function keeps small lower tails: at x = -10 it yields about
    // 7.6e-24, where 0.5 + 0.5 * erf would cancel to 0.
    return 0.5 * std::erfc(-x * M_SQRT1_2);
}

// The scale is fixed at 1, so callers divide x by their own scale first, as gammaDistribution()
// does.
static Number gamma(const Call &call, Number x, Number alpha)
{
    return call.calc->GetGammaDist(Value(x), Value(alpha), Value(1.0)).asFloat();
}

static Number gammaTail(const Call &call, Number x, Number alpha)
{
    return call.calc->gammaTail(Value(x), Value(alpha)).asFloat();
}

// The F, t, binomial and negative binomial functions below are brought to this one integral by
// their choice of x and the two parameters.
static Number beta(const Call &call, Number x, Number alpha, Number beta)
{
    return call.calc->GetBeta(Value(x), Value(alpha), Value(beta)).asFloat();
}

/// The logarithm of how many ways there are to choose k of n; the number itself is soon too large.
static Number waysToChoose(Number n, Number k)
{
    // lgamma(n + 1) is the logarithm of n!, so for 5 and 2 this is ln 120 - ln 2 - ln 6 = ln 10.
    // Callers add further logarithms and call exp() once at the end.
    return std::lgamma(n + 1.0) - std::lgamma(k + 1.0) - std::lgamma(n - k + 1.0);
}

/// The logarithm of a power; 0^0 is 1.
static Number powerLogarithm(Number base, Number exponent)
{
    // Without the special case 0 * log(0) would be NaN. With base 0 and a positive exponent the
    // result is minus infinity, which exp() turns into 0.
    return exponent == 0.0 ? 0.0 : exponent * std::log(base);
}

/// Where a rising function passes a value between two bounds; an infinite upper bound is searched first.
static Number inverse(const std::function<Number(Number)> &function, Number value, Number lower, Number upper)
{
    // Doubles the bound until the function reaches the value: if that happens at 5, the bounds
    // tried are 1, 2, 4 and 8. If the bound itself overflows to infinity, the bisection below
    // stops at once and infinity is returned.
    if (std::isinf(upper)) {
        upper = qMax(1.0, 2.0 * lower);
        while (function(upper) < value && std::isfinite(upper))
            upper *= 2.0;
    }
    // Bisection: `upper` moves only to places where the function is not below the value, `lower`
    // only to places where it is. The function must therefore rise; callers with a falling one
    // negate both it and the value.
    for (int i = 0; i < 200 && lower < upper; ++i) {
        const Number middle = lower + (upper - lower) / 2.0;
        // Once no number lies between the bounds, the middle falls on one of them and further
        // halving would change nothing.
        if (middle <= lower || middle >= upper)
            break;
        (function(middle) < value ? lower : upper) = middle;
    }
    return upper;
}

// NaN fails both comparisons and so is refused. Both ends are included; functions that cannot take
// 0 or 1 test that themselves.
static bool isProbability(Number p)
{
    return p >= 0.0 && p <= 1.0;
}

static constexpr Number infinity = std::numeric_limits<Number>::infinity();

// Normal

static Number standardNormalInverse(const Call &call, Number p)
{
    // At 0 and 1 the inverse would be infinite. The NaN given instead passes through the
    // arithmetic of normalInverse(), logNormalInverse() and confidence(), which thus need no test
    // of p.
    return p > 0.0 && p < 1.0 ? call.calc->gaussinv(Value(p)).asFloat() : notANumber;
}

static Number normalDistribution(const Call &call, Number x, std::optional<Number> mean, std::optional<Number> deviation, std::optional<bool> isCumulative)
{
    const Number sigma = deviation.value_or(1.0);
    // This may divide by zero, which for floating point yields only infinity or NaN; the test of
    // sigma below then discards it.
    const Number z = (x - mean.value_or(0.0)) / sigma;
    if (sigma <= 0.0)
        return notANumber;
    // The density of z has to be divided by sigma to become that of x: at the mean with sigma 2 it
    // is 0.3989 / 2 = 0.1995.
    return isCumulative.value_or(true) ? normal(z) : call.calc->phi(Value(z)).asFloat() / sigma;
}

static Number normalInverse(const Call &call, Number p, Number mean, Number deviation)
{
    return deviation > 0.0 ? mean + deviation * standardNormalInverse(call, p) : notANumber;
}

static Number standardNormalDistribution(const Call &call, Number x, bool isCumulative)
{
    return normalDistribution(call, x, 0.0, 1.0, isCumulative);
}

static Value density(const Call &call, Number x)
{
    return call.calc->phi(Value(x));
}

static Value integral(const Call &call, Number x)
{
    return call.calc->gauss(Value(x));
}

static Number logNormal(const Call &call, Number x, std::optional<Number> mean, std::optional<Number> deviation, std::optional<bool> isCumulative)
{
    // The logarithm needs a positive x. Below that the cumulative part is 0, but only if the
    // fourth argument was really given; when it is left out, the result is an error although the
    // default is cumulative.
    if (x <= 0.0)
        return isCumulative.value_or(true) && call.args.count() > 3 ? 0.0 : notANumber;
    const Number result = normalDistribution(call, std::log(x), mean, deviation, isCumulative);
    // The density of ln(x) becomes that of x by the derivative of the logarithm, 1 / x.
    return isCumulative.value_or(true) ? result : result / x;
}

static Number logNormalInverse(const Call &call, Number p, std::optional<Number> mean, std::optional<Number> deviation)
{
    return std::exp(normalInverse(call, p, mean.value_or(0.0), deviation.value_or(1.0)));
}

static Number standardize(Number x, Number mean, Number deviation)
{
    return deviation > 0.0 ? (x - mean) / deviation : notANumber;
}

static Number confidence(const Call &call, Number alpha, Number deviation, Number size)
{
    // Half of alpha lies in each tail: 0.05 asks for the inverse at 0.975, about 1.96, and with
    // deviation 2 and size 100 gives 1.96 * 2 / 10 = 0.392. An alpha of 0 or less leads to a p of
    // at least 1, which standardNormalInverse() refuses.
    return size >= 1.0 && deviation > 0.0 && alpha < 1.0 ? standardNormalInverse(call, 1.0 - alpha / 2.0) * deviation / std::sqrt(std::floor(size)) : notANumber;
}

static Number fisher(Number x)
{
    return std::abs(x) < 1.0 ? std::atanh(x) : notANumber;
}

static Number fisherInverse(Number x)
{
    return std::tanh(x);
}

// Gamma, beta and what follows from them

static Number gammaFunction(Number x)
{
    // The function has poles at 0 and the negative whole numbers; other negative numbers such as
    // -1.5 are valid.
    return x <= 0.0 && x == std::floor(x) ? notANumber : std::tgamma(x);
}

static Number logarithmOfGamma(Number x)
{
    // For negative x lgamma() takes the logarithm of the absolute value and the sign would be
    // lost, so only positive numbers are accepted.
    return x > 0.0 ? std::lgamma(x) : notANumber;
}

static Number gammaDistribution(const Call &call, Number x, Number alpha, Number scale, std::optional<bool> isCumulative)
{
    if (alpha <= 0.0 || scale <= 0.0)
        return notANumber;
    if (isCumulative.value_or(true))
        return gamma(call, x / scale, alpha);
    // Summing logarithms avoids overflow of the power and of the gamma function for a large alpha.
    // At x = 0 with alpha 1 and scale 2 the exponent is 0 and the density 0.5.
    return x < 0.0 ? 0.0 : std::exp(powerLogarithm(x / scale, alpha - 1.0) - x / scale - std::lgamma(alpha)) / scale;
}

static Number gammaInverse(const Call &call, Number p, Number alpha, Number scale)
{
    // Written as a negation so that NaN is refused, too. p = 1 is excluded because the
    // distribution has no finite upper end.
    if (!(p >= 0.0 && p < 1.0) || alpha <= 0.0 || scale <= 0.0)
        return notANumber;
    // The search runs at scale 1 and its result is stretched afterwards.
    return p == 0.0 ? 0.0 : scale * inverse([&](Number x) { return gamma(call, x, alpha); }, p, 0.0, infinity);
}

static Number betaDistribution(const Call &call, Number x, Number a, Number b, std::optional<Number> lower, std::optional<Number> upper, std::optional<bool> isCumulative)
{
    const Number width = upper.value_or(1.0) - lower.value_or(0.0);
    // Maps x to the range from 0 to 1: 3 between the bounds 2 and 6 becomes 0.25. A width of 0 is
    // refused just below, before the quotient is used.
    const Number place = (x - lower.value_or(0.0)) / width;
    if (a <= 0.0 || b <= 0.0 || width <= 0.0)
        return notANumber;
    if (isCumulative.value_or(true))
        return beta(call, place, a, b);
    if (place < 0.0 || place > 1.0)
        return 0.0;
    // Dividing by the width makes up for the stretched range: with a = b = 1 between 2 and 6 the
    // density is 1 / 4 throughout.
    return std::exp(powerLogarithm(place, a - 1.0) + powerLogarithm(1.0 - place, b - 1.0) + std::lgamma(a + b) - std::lgamma(a) - std::lgamma(b)) / width;
}

// Takes the cumulative flag before the bounds, and refuses an x outside the bounds, for which
// betaDistribution() has a density of 0.
static Number betaDistributionOfKind(const Call &call, Number x, Number a, Number b, bool isCumulative, std::optional<Number> lower, std::optional<Number> upper)
{
    if (x < lower.value_or(0.0) || x > upper.value_or(1.0))
        return notANumber;
    return betaDistribution(call, x, a, b, lower, upper, isCumulative);
}

static Number betaInverse(const Call &call, Number p, Number a, Number b, std::optional<Number> lower, std::optional<Number> upper)
{
    const Number start = lower.value_or(0.0);
    if (!isProbability(p) || a <= 0.0 || b <= 0.0 || upper.value_or(1.0) <= start)
        return notANumber;
    // The search would stop at the first place where the integral rounds to 1, which can lie
    // before the upper bound.
    if (p == 1.0)
        return upper.value_or(1.0);
    return start + (upper.value_or(1.0) - start) * inverse([&](Number x) { return beta(call, x, a, b); }, p, 0.0, 1.0);
}

/// The part of the distribution beyond x.
static Number chiTail(const Call &call, Number x, Number degrees)
{
    degrees = std::floor(degrees);
    // A chi-squared distribution is a gamma distribution with half the degrees as alpha and a
    // scale of 2, hence both halves.
    return degrees >= 1.0 ? gammaTail(call, x / 2.0, degrees / 2.0) : notANumber;
}

static Number chiTailInverse(const Call &call, Number p, Number degrees)
{
    if (!(p > 0.0 && p <= 1.0) || degrees < 1.0)
        return notANumber;
    // The tail falls as x grows, but inverse() needs a rising function. For p = 0.05 it therefore
    // looks for where the negated tail passes -0.05.
    return p == 1.0 ? 0.0 : inverse([&](Number x) { return -chiTail(call, x, degrees); }, -p, 0.0, infinity);
}

static Number chiDistribution(const Call &call, Number x, Number degrees, std::optional<bool> isCumulative)
{
    // The degrees are checked by gammaDistribution(): anything below 1 is rounded down to an alpha
    // of 0 or less, which it refuses.
    return x < 0.0 ? 0.0 : gammaDistribution(call, x, std::floor(degrees) / 2.0, 2.0, isCumulative);
}

static Number chiInverse(const Call &call, Number p, Number degrees)
{
    return gammaInverse(call, p, std::floor(degrees) / 2.0, 2.0);
}

static Number fTail(const Call &call, Number x, Number degrees1, Number degrees2)
{
    const Number a = std::floor(degrees1);
    const Number b = std::floor(degrees2);
    // x = 0 gives the argument 1 and so the whole distribution. With 2 and 2 degrees, x = 1 gives
    // beta at 2 / 4 with parameters 1 and 1, which is 0.5.
    return x >= 0.0 && a >= 1.0 && b >= 1.0 ? beta(call, b / (b + a * x), b / 2.0, a / 2.0) : notANumber;
}

static Number fTailInverse(const Call &call, Number p, Number degrees1, Number degrees2)
{
    if (!(p > 0.0 && p <= 1.0) || degrees1 < 1.0 || degrees2 < 1.0)
        return notANumber;
    return p == 1.0 ? 0.0 : inverse([&](Number x) { return -fTail(call, x, degrees1, degrees2); }, -p, 0.0, infinity);
}

/// The part of the distribution up to x, or its density there.
static Number fDistribution(const Call &call, Number x, Number degrees1, Number degrees2, std::optional<bool> isCumulative)
{
    const Number a = std::floor(degrees1);
    const Number b = std::floor(degrees2);
    if (a < 1.0 || b < 1.0)
        return notANumber;
    if (x < 0.0)
        return 0.0;
    // The argument is 1 minus that in fTail() and the parameters are swapped, which gives the
    // other side of the same distribution without a subtraction from 1.
    if (isCumulative.value_or(true))
        return beta(call, a * x / (a * x + b), a / 2.0, b / 2.0);
    // log1p() stays accurate for small x. With a = 2 and x = 0 powerLogarithm() supplies 0 instead
    // of NaN, and the density comes out as 1.
    const Number logarithm = a / 2.0 * std::log(a / b) + powerLogarithm(x, a / 2.0 - 1.0) - (a + b) / 2.0 * std::log1p(a * x / b);
    return std::exp(logarithm + std::lgamma((a + b) / 2.0) - std::lgamma(a / 2.0) - std::lgamma(b / 2.0));
}

static Number fInverse(const Call &call, Number p, Number degrees1, Number degrees2)
{
    if (!(p >= 0.0 && p < 1.0) || degrees1 < 1.0 || degrees2 < 1.0)
        return notANumber;
    return p == 0.0 ? 0.0 : inverse([&](Number x) { return fDistribution(call, x, degrees1, degrees2, true); }, p, 0.0, infinity);
}

/// The part of Student's distribution beyond x on one side or on both.
static Number tTail(const Call &call, Number x, Number degrees, int sides)
{
    const Number n = std::floor(degrees);
    if (x < 0.0 || n < 1.0 || sides < 1 || sides > 2)
        return notANumber;
    // beta() yields both tails together, so one side is half of it: at x = 0 the argument is 1 and
    // one side is 0.5. Negative x is refused above because the square would hide its sign; callers
    // mirror it first.
    return beta(call, n / (n + x * x), n / 2.0, 0.5) * sides / 2.0;
}

static Number tTailInverse(const Call &call, Number p, Number degrees)
{
    if (!(p > 0.0 && p <= 1.0) || degrees < 1.0)
        return notANumber;
    // Here p is the part in both tails together. Callers with a one-sided p must double it, as
    // tInverse() does.
    return p == 1.0 ? 0.0 : inverse([&](Number x) { return -tTail(call, x, degrees, 2); }, -p, 0.0, infinity);
}

static Number tDistribution(const Call &call, Number x, Number degrees, bool isCumulative)
{
    const Number n = std::floor(degrees);
    if (n < 1.0)
        return notANumber;
    // The distribution is symmetric, so a negative x is mirrored and its lower tail read as an
    // upper one.
    if (isCumulative)
        return x < 0.0 ? tTail(call, -x, n, 1) : 1.0 - tTail(call, x, n, 1);
    // The quotient of the gamma functions is taken by logarithms, as each of them alone would
    // overflow at several hundred degrees.
    return std::exp(std::lgamma((n + 1.0) / 2.0) - std::lgamma(n / 2.0)) / std::sqrt(n * M_PI) * std::pow(1.0 + x * x / n, -(n + 1.0) / 2.0);
}

static Number tBothTails(const Call &call, Number x, Number degrees)
{
    return tTail(call, x, degrees, 2);
}

static Number tUpperTail(const Call &call, Number x, Number degrees)
{
    return x < 0.0 ? 1.0 - tTail(call, -x, degrees, 1) : tTail(call, x, degrees, 1);
}

static Number tInverse(const Call &call, Number p, Number degrees)
{
    if (!(p > 0.0 && p < 1.0))
        return notANumber;
    // tTailInverse() expects both tails: p = 0.05 becomes the negated result for 0.1, and p =
    // 0.975 the result for 0.05. At 0.5 it gets 1 and returns 0.
    return p < 0.5 ? -tTailInverse(call, 2.0 * p, degrees) : tTailInverse(call, 2.0 * (1.0 - p), degrees);
}

/// For samples, whose own deviation stands for that of all.
static Number sampleConfidence(const Call &call, Number alpha, Number deviation, Number size)
{
    const Number n = std::floor(size);
    // Alpha is not halved as in confidence(), because tTailInverse() already divides it between
    // both tails. There are n - 1 degrees, so at least two values are needed.
    return n >= 2.0 && deviation > 0.0 && alpha > 0.0 && alpha < 1.0 ? tTailInverse(call, alpha, n - 1.0) * deviation / std::sqrt(n) : notANumber;
}

// Counts

static Number binomialDistribution(const Call &call, Number successes, Number trials, Number p, bool isCumulative)
{
    const Number k = std::floor(successes);
    const Number n = std::floor(trials);
    if (k < 0.0 || k > n || !isProbability(p))
        return notANumber;
    // The sum up to k equals this integral: for no success in 2 trials with p = 0.5 it is 0.25.
    // With k = n its second parameter would be 0, so that case is answered directly.
    if (isCumulative)
        return k == n ? 1.0 : beta(call, 1.0 - p, n - k, k + 1.0);
    // powerLogarithm() keeps p = 0 and p = 1 valid, since a power of 0^0 counts as 1.
    return std::exp(waysToChoose(n, k) + powerLogarithm(p, k) + powerLogarithm(1.0 - p, n - k));
}

static Number binomialRange(const Call &call, Number trials, Number p, Number from, std::optional<Number> to)
{
    if (to.value_or(from) < from)
        return notANumber;
    // The range includes both ends, so what lies below `from` is subtracted: 2 to 4 is the sum up
    // to 4 less the sum up to 1. A `from` below 1 has nothing beneath it, and -1 successes would
    // be refused.
    const Number below = from < 1.0 ? 0.0 : binomialDistribution(call, from - 1.0, trials, p, true);
    return binomialDistribution(call, to.value_or(from), trials, p, true) - below;
}

static Number criticalBinomial(const Call &call, Number trials, Number p, Number alpha)
{
    // The loop below may take as many steps as there are trials, so their number is limited by
    // mostSteps.
    if (trials < 0.0 || trials > mostSteps || !isProbability(p) || !isProbability(alpha))
        return notANumber;
    if (alpha == 1.0)
        return std::floor(trials);
    Number k = 0.0;
    // Finds the smallest count whose cumulative probability reaches alpha. For 2 trials with p =
    // 0.5 the sums are 0.25, 0.75 and 1, so alpha 0.5 gives 1.
    while (k < std::floor(trials) && Value::compare(binomialDistribution(call, k, trials, p, true), alpha) < 0)
        ++k;
    return k;
}

static Number negativeBinomial(Number failures, Number successes, Number p)
{
    const Number f = std::floor(failures);
    const Number s = std::floor(successes);
    // The last trial is always a success, so the failures are spread over the f + s - 1 before it.
    // One failure before the second success with p = 0.5 has 2 * 0.25 * 0.5 = 0.25.
    return f < 0.0 || s < 1.0 || !isProbability(p) ? notANumber : std::exp(waysToChoose(f + s - 1.0, f) + powerLogarithm(p, s) + powerLogarithm(1.0 - p, f));
}

static Number negativeBinomialOfKind(const Call &call, Number failures, Number successes, Number p, bool isCumulative)
{
    // Computed for the cumulative case as well, because its NaN is what reports invalid arguments
    // there.
    const Number single = negativeBinomial(failures, successes, p);
    return isCumulative && !std::isnan(single) ? beta(call, p, std::floor(successes), std::floor(failures) + 1.0) : single;
}

static Number hypergeometric(Number found, Number sample, Number wanted, Number population, std::optional<bool> isCumulative)
{
    for (Number *number : {&found, &sample, &wanted, &population})
        *number = std::floor(*number);
    if (found < 0.0 || sample > population || wanted > population || found > sample || found > wanted)
        return notANumber;
    const auto single = [&](Number k) {
        // The rest of the sample must come from the unwanted ones. With 8 wanted of 10, a sample
        // of 5 cannot have just 1 wanted, as 4 others would be needed and only 2 exist.
        return sample - k > population - wanted ? 0.0 : std::exp(waysToChoose(wanted, k) + waysToChoose(population - wanted, sample - k) - waysToChoose(population, sample));
    };
    if (isCumulative.value_or(false) && found > mostSteps)
        return notANumber;
    Number sum = 0.0;
    // Without accumulation the loop starts at `found` and adds a single term.
    for (Number k = isCumulative.value_or(false) ? 0.0 : found; k <= found; ++k)
        sum += single(k);
    return sum;
}

static Number poisson(const Call &call, Number count, Number mean, std::optional<bool> isCumulative)
{
    const Number k = std::floor(count);
    if (k < 0.0 || mean < 0.0)
        return notANumber;
    // The sum of the terms up to k equals the gamma tail beyond the mean with alpha k + 1, so no
    // loop is needed; for k = 0 both are exp(-mean).
    return isCumulative.value_or(true) ? gammaTail(call, mean, k + 1.0) : std::exp(powerLogarithm(mean, k) - mean - std::lgamma(k + 1.0));
}

static Number exponential(Number x, Number rate, bool isCumulative)
{
    if (rate <= 0.0)
        return notANumber;
    // expm1() keeps small results: for rate * x = 1e-20, 1 - exp() would give 0.
    return x < 0.0 ? 0.0 : (isCumulative ? -std::expm1(-rate * x) : rate * std::exp(-rate * x));
}

static Number weibull(Number x, Number shape, Number scale, bool isCumulative)
{
    if (x < 0.0 || shape <= 0.0 || scale <= 0.0)
        return notANumber;
    const Number power = std::pow(x / scale, shape);
    return isCumulative ? -std::expm1(-power) : shape / scale * std::pow(x / scale, shape - 1.0) * std::exp(-power);
}

// Tests

static Value chiTest(const Call &call, Range actual, Range expected)
{
    const int rows = int(actual.value.rows()), columns = int(actual.value.columns());
    if (rows != int(expected.value.rows()) || columns != int(expected.value.columns()))
        return Value::errorNA();
    const Samples samples(actual, expected);
    if (samples.error.isError())
        return samples.error;
    Number sum = 0.0;
    for (std::size_t i = 0; i < samples.x.size(); ++i) {
        if (samples.y[i] == 0.0)
            return Value::errorDIV0();
        sum += std::pow(samples.x[i] - samples.y[i], 2) / samples.y[i];
    }
    // A table of 2 by 3 has 1 * 2 = 2 degrees and a single row of 5 has 4. A single cell has none
    // and ends in an error.
    const int degrees = rows > 1 && columns > 1 ? (rows - 1) * (columns - 1) : rows * columns - 1; // cells without numbers count, too
    return degrees < 1 ? Value::errorNA() : Value(chiTail(call, sum, degrees));
}

// Divides by one less than the count, so callers first make sure that there are at least two
// numbers.
static Number sampleVariance(const Numbers &numbers)
{
    return squaredDeviations(numbers) / (Number(numbers.size()) - 1.0);
}

static Value fTest(const Call &call, Numbers a, Numbers b)
{
    if (a.size() < 2 || b.size() < 2 || squaredDeviations(a) == 0.0 || squaredDeviations(b) == 0.0)
        return Value::errorDIV0();
    const auto tail = [&call](const Numbers &greater, const Numbers &smaller) {
        return fTail(call, sampleVariance(greater) / sampleVariance(smaller), Number(greater.size()) - 1.0, Number(smaller.size()) - 1.0);
    };
    // Either sample may have the greater variance, so the tail is taken for both quotients and the
    // smaller one doubled for a two-sided test.
    return Value(2.0 * qMin(tail(a, b), tail(b, a)));
}

/// Type 1: pairs, 2: equal variances, 3: different ones.
static Value tTest(const Call &call, Range first, Range second, int sides, int type)
{
    // Pairs are reduced to a test of whether their differences have a mean of 0. The other types
    // read each range on its own, so those may differ in size.
    if (type == 1) {
        const Samples samples(first, second);
        if (samples.error.isError())
            return samples.error;
        Numbers differences;
        for (std::size_t i = 0; i < samples.x.size(); ++i)
            differences.push_back(samples.x[i] - samples.y[i]);
        const Number n = Number(differences.size());
        if (n < 2.0 || squaredDeviations(differences) == 0.0)
            return Value::errorDIV0();
        return Value(tTail(call, std::abs(mean(differences)) / std::sqrt(sampleVariance(differences) / n), n - 1.0, sides));
    }

    Numbers a;
    Numbers b;
    for (const auto &[range, numbers] : {std::pair(&first, &a), std::pair(&second, &b)}) {
        for (unsigned i = 0; i < range->value.count(); ++i) {
            const Value value = range->value.element(i);
            if (value.isError())
                return value;
            if (value.isNumber())
                numbers->push_back(value.asFloat());
        }
    }
    const Number n = Number(a.size());
    const Number m = Number(b.size());
    if (type < 1 || type > 3)
        return Value::errorNUM();
    if (n < 2.0 || m < 2.0)
        return Value::errorDIV0();
    const Number distance = std::abs(mean(a) - mean(b));
    if (type == 2) {
        // Both samples share one variance, weighted by their degrees, which leaves n + m - 2
        // degrees.
        const Number variance = (squaredDeviations(a) + squaredDeviations(b)) / (n + m - 2.0);
        return Value(tTail(call, distance / std::sqrt(variance * (1.0 / n + 1.0 / m)), n + m - 2.0, sides));
    }
    const Number partA = sampleVariance(a) / n;
    const Number partB = sampleVariance(b) / m;
    // These degrees are usually not whole. Two samples of 10 with equal variances give 4 / (2 / 9)
    // = 18, and unequal variances give fewer.
    const Number degrees = (partA + partB) * (partA + partB) / (partA * partA / (n - 1.0) + partB * partB / (m - 1.0));
    const Number t = distance / std::sqrt(partA + partB);
    // The formula of tTail() is repeated here because that function would round the degrees down.
    return Value(beta(call, degrees / (degrees + t * t), degrees / 2.0, 0.5) * sides / 2.0);
}

static Value zTest(Numbers numbers, Number expected, std::optional<Number> deviation)
{
    if (numbers.size() < 2)
        return Value::errorDIV0();
    const Number sigma = deviation.value_or(std::sqrt(sampleVariance(numbers)));
    if (sigma <= 0.0)
        return Value::errorNUM();
    // The difference is expected minus mean, so the lower tail of its negative is the upper tail
    // wanted. Mean 52, expected 50, sigma 10 and 100 numbers give normal(-2), about 0.023.
    return Value(normal((expected - mean(numbers)) / (sigma / std::sqrt(Number(numbers.size())))));
}

Table distributionFunctions()
{
    // The order of the names within an entry matters: FDIST and FINV are second names of
    // fDistribution() and fInverse(), but first names of fTail() and fTailInverse().
    return {
        entry<binomialRange>("B"),
        entry<betaDistributionOfKind>("BETA.DIST", "COM.MICROSOFT.BETA.DIST"),
        entry<betaDistribution>("BETADIST"),
        entry<betaInverse>("BETAINV"),
        entry<binomialDistribution>("BINOMDIST"),
        entry<chiTail>("CHIDIST", "LEGACY.CHIDIST"),
        entry<chiTailInverse>("CHIINV", "LEGACY.CHIINV"),
        entry<chiDistribution>("CHISQDIST"),
        entry<chiInverse>("CHISQINV"),
        entry<chiTest>("CHITEST", "LEGACY.CHITEST", CalculatesArrays),
        entry<confidence>("CONFIDENCE"),
        entry<sampleConfidence>("CONFIDENCE.T", "COM.MICROSOFT.CONFIDENCE.T"),
        entry<criticalBinomial>("CRITBINOM"),
        entry<exponential>("EXPONDIST"),
        entry<fDistribution>("F.DIST", "FDIST"),
        entry<fInverse>("F.INV", "FINV"),
        entry<fTail>("FDIST", "LEGACY.FDIST"),
        entry<fTailInverse>("FINV", "LEGACY.FINV"),
        entry<fisher>("FISHER"),
        entry<fisherInverse>("FISHERINV"),
        entry<fTest>("FTEST", CalculatesArrays),
        entry<gammaFunction>("GAMMA"),
        entry<gammaDistribution>("GAMMADIST"),
        entry<gammaInverse>("GAMMAINV"),
        entry<logarithmOfGamma>("GAMMALN"),
        entry<integral>("GAUSS"),
        entry<hypergeometric>("HYPGEOMDIST"),
        entry<logNormalInverse>("LOGINV"),
        entry<logNormal>("LOGNORMDIST"),
        entry<negativeBinomialOfKind>("NEGBINOM.DIST", "COM.MICROSOFT.NEGBINOM.DIST"),
        entry<negativeBinomial>("NEGBINOMDIST"),
        entry<standardNormalDistribution>("NORM.S.DIST", "COM.MICROSOFT.NORM.S.DIST"),
        entry<normalDistribution>("NORMDIST"),
        entry<normalInverse>("NORMINV"),
        entry<normal>("NORMSDIST", "LEGACY.NORMSDIST"),
        entry<standardNormalInverse>("NORMSINV", "LEGACY.NORMSINV"),
        entry<density>("PHI"),
        entry<poisson>("POISSON"),
        entry<standardize>("STANDARDIZE"),
        entry<tDistribution>("T.DIST", "COM.MICROSOFT.T.DIST"),
        entry<tBothTails>("T.DIST.2T", "COM.MICROSOFT.T.DIST.2T"),
        entry<tUpperTail>("T.DIST.RT", "COM.MICROSOFT.T.DIST.RT"),
        entry<tInverse>("T.INV", "COM.MICROSOFT.T.INV"),
        entry<tTail>("TDIST", "LEGACY.TDIST"),
        entry<tTailInverse>("TINV"),
        entry<tTest>("TTEST", CalculatesArrays),
        entry<weibull>("WEIBULL"),
        entry<zTest>("ZTEST"),
    };
}
}
