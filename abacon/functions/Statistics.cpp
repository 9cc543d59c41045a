// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Tables.h"

#include "Rounding.h"
#include "Samples.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <numeric>
#include <utility>

namespace Orvanta::Abacon::Functions
{
// Computes spreadsheet statistics such as means, spreads, quantiles, ranks, correlations and least
// squares fits, and lists them under their spreadsheet names in the table at the end. Functions of
// one sample pool their ranges into a single list, and those that depend on order work on an
// ascending copy. Functions of two samples go through Samples, which pairs the cells and carries
// any error that must be looked at before the numbers. Fits go through Regression, which uses
// Directions to make the variables independent of each other; its validity must be checked before
// its results are used.
static Numbers all(const QVector<Numbers> &ranges)
{
    Numbers numbers;
    for (const Numbers &range : ranges)
        numbers.insert(numbers.end(), range.begin(), range.end());
    return numbers;
}

static Numbers sorted(Numbers numbers)
{
    std::sort(numbers.begin(), numbers.end());
    return numbers;
}

/// Texts and booleans included, as STDEVA and VARA have them.
static Numbers withTextsAsZero(const Call &call, const QVector<Range> &ranges, Value &error)
{
    Numbers numbers;
    // Calls itself for arrays, so nested arrays are flattened too. An error does not end the walk:
    // it is put into `error`, where a later one replaces it, and the caller has to look there
    // before it uses the numbers. Empty elements add nothing and so do not count.
    const std::function<void(const Value &)> add = [&](const Value &value) {
        if (value.isArray()) {
            for (unsigned i = 0; i < value.count(); ++i)
                add(value.element(i));
        } else if (value.isError()) {
            error = value;
        } else if (!value.isEmpty()) {
            numbers.push_back(value.isString() ? 0.0 : call.converter().toFloat(value));
        }
    };
    for (const Range &range : ranges)
        add(range.value.isNull() ? Value(0) : range.value);
    return numbers;
}

Number mean(const Numbers &numbers)
{
    // Without numbers this is 0 / 0, not a number; callers that want an error value instead check
    // for an empty list themselves.
    return std::accumulate(numbers.begin(), numbers.end(), 0.0) / Number(numbers.size());
}

Number squaredDeviations(const Numbers &numbers)
{
    const Number average = mean(numbers);
    Number sum = 0.0;
    for (Number number : numbers)
        sum += (number - average) * (number - average);
    return sum;
}

/// The squared deviations over as many numbers as there are, less `missing`.
static Value variance(const Numbers &numbers, int missing)
{
    // With `missing` 1 a single number leaves a count of 0, with `missing` 0 only an empty list
    // does; both end in the division error before anything is divided. For 2, 4 and 6 the squared
    // deviations are 8, which gives 4 with `missing` 1 and 8 / 3 with 0.
    const int count = int(numbers.size()) - missing;
    return count <= 0 ? Value::errorDIV0() : Value(squaredDeviations(numbers) / count);
}

static Value deviation(const Call &call, const Numbers &numbers, int missing)
{
    return call.calc->sqrt(variance(numbers, missing));
}

static Value sampleVariance(QVector<Numbers> ranges)
{
    return variance(all(ranges), 1);
}

static Value populationVariance(QVector<Numbers> ranges)
{
    return variance(all(ranges), 0);
}

static Value sampleDeviation(const Call &call, QVector<Numbers> ranges)
{
    return deviation(call, all(ranges), 1);
}

static Value populationDeviation(const Call &call, QVector<Numbers> ranges)
{
    return deviation(call, all(ranges), 0);
}

// `missing` is a template parameter so that the table can name one instance for samples (1) and
// one for whole populations (0).
template<int missing>
static Value varianceOfAll(const Call &call, QVector<Range> ranges)
{
    Value error;
    const Numbers numbers = withTextsAsZero(call, ranges, error);
    // The error comes first, since the numbers were gathered past it and would give a result that
    // hides it.
    return error.isError() ? error : variance(numbers, missing);
}

template<int missing>
static Value deviationOfAll(const Call &call, QVector<Range> ranges)
{
    return call.calc->sqrt(varianceOfAll<missing>(call, ranges));
}

static Value squaredDeviationsFunction(QVector<Numbers> ranges)
{
    const Numbers numbers = all(ranges);
    return numbers.empty() ? Value::errorNUM() : Value(squaredDeviations(numbers));
}

static Value meanDeviation(QVector<Numbers> ranges)
{
    const Numbers numbers = all(ranges);
    const Number average = mean(numbers);
    Number sum = 0.0;
    for (Number number : numbers)
        sum += std::abs(number - average);
    return numbers.empty() ? Value::errorNUM() : Value(sum / Number(numbers.size()));
}

static Number geometricMean(QVector<Numbers> ranges)
{
    Numbers numbers = all(ranges);
    // The mean of the logarithms is that of the product's root, and the product itself, which
    // could overflow, is never formed: 2 and 8 give exp((ln 2 + ln 8) / 2) = 4. A single number
    // that is 0 or less turns the sum, and with it the result, into not a number.
    for (Number &number : numbers)
        number = number > 0.0 ? std::log(number) : notANumber;
    return std::exp(mean(numbers));
}

static Number harmonicMean(QVector<Numbers> ranges)
{
    Numbers numbers = all(ranges);
    // Averages the reciprocals and turns the mean around again: 2 and 6 give 1/2 and 1/6, their
    // mean is 1/3 and the result 3. As with the geometric mean, one number that is not positive
    // spoils the whole result.
    for (Number &number : numbers)
        number = number > 0.0 ? 1.0 / number : notANumber;
    return 1.0 / mean(numbers);
}

/// The sum of the standardized numbers to a power.
static Number moment(const Numbers &numbers, int power, int missing)
{
    const Number average = mean(numbers);
    // `missing` chooses between the deviation of a sample (1) and of a population (0). Callers
    // must rule out a deviation of 0 first, as every distance is divided by it.
    const Number deviation = std::sqrt(squaredDeviations(numbers) / (Number(numbers.size()) - missing));
    Number sum = 0.0;
    for (Number number : numbers)
        sum += std::pow((number - average) / deviation, power);
    return sum;
}

static Value skewness(QVector<Numbers> ranges)
{
    const Numbers numbers = all(ranges);
    const Number n = Number(numbers.size());
    // Three numbers are needed because of the factor n - 2 in the divisor, and they must differ
    // because the moment divides by their deviation. For 1, 2 and 6 both conditions hold; for 4, 4
    // and 4 the result is the division error.
    return n < 3 || squaredDeviations(numbers) == 0.0 ? Value::errorDIV0() : Value(moment(numbers, 3, 1) * n / (n - 1.0) / (n - 2.0));
}

static Value populationSkewness(QVector<Numbers> ranges)
{
    const Numbers numbers = all(ranges);
    return numbers.size() < 3 || squaredDeviations(numbers) == 0.0 ? Value::errorDIV0() : Value(moment(numbers, 3, 0) / Number(numbers.size()));
}

static Value kurtosis(QVector<Numbers> ranges)
{
    const Numbers numbers = all(ranges);
    const Number n = Number(numbers.size());
    // The formula below divides by n - 1, n - 2 and n - 3, so four numbers are the fewest that
    // keep all of them above 0.
    if (n < 4 || squaredDeviations(numbers) == 0.0)
        return Value::errorDIV0();
    return Value(moment(numbers, 4, 1) * n * (n + 1.0) / (n - 1.0) / (n - 2.0) / (n - 3.0) - 3.0 * (n - 1.0) * (n - 1.0) / (n - 2.0) / (n - 3.0));
}

// Order

/// The number at a place between 0 and 1; between two numbers the one that lies there.
static Number quantile(const Numbers &sorted, Number place)
{
    // Written as a negated condition so that a place that is not a number is refused as well; it
    // would otherwise be turned into an index.
    if (sorted.empty() || !(place >= 0.0 && place <= 1.0))
        return notANumber;
    // Among 10, 20, 30 and 40 the place 0.5 is position 1.5: `below` is 1, `next` is 30, and half
    // of the way from 20 gives 25. At place 1 `below` is already the last index, so `next` is held
    // there to stay inside the list.
    const Number position = place * Number(sorted.size() - 1);
    const std::size_t below = std::size_t(position);
    const Number next = sorted[std::min(below + 1, sorted.size() - 1)];
    return sorted[below] + (position - Number(below)) * (next - sorted[below]);
}

static Number median(QVector<Numbers> ranges)
{
    return quantile(sorted(all(ranges)), 0.5);
}

static Number percentile(SortedNumbers numbers, Number place)
{
    return quantile(*numbers, place);
}

static Number quartile(SortedNumbers numbers, int quarter)
{
    // Dividing by 4.0 keeps the fraction, so quarter 1 becomes place 0.25. Quarters below 0 or
    // above 4 fall outside of 0 to 1 and give not a number.
    return quantile(*numbers, quarter / 4.0);
}

/// Here the least number has not the place 0 but 1 / (n + 1).
static Number innerQuantile(const Numbers &sorted, Number place)
{
    // Kept as a floating-point number because an empty list makes it -1; no position can then
    // satisfy the check below, and the result is not a number.
    const Number last = Number(sorted.size()) - 1.0;
    // With three numbers, place 0.25 is position 0.25 * 4 - 1 = 0, the least of them, and 0.75 is
    // position 2, the greatest. Places nearer to 0 or 1 lie outside and are refused. The position
    // is divided by `last` to become a place for quantile(); a single number has only position 0,
    // and the division by 0 is avoided.
    const Number position = place * (last + 2.0) - 1.0;
    return position >= 0.0 && position <= last ? quantile(sorted, last > 0.0 ? position / last : 0.0) : notANumber;
}

static Number innerPercentile(SortedNumbers numbers, Number place)
{
    return innerQuantile(*numbers, place);
}

static Number innerQuartile(SortedNumbers numbers, int quarter)
{
    return innerQuantile(*numbers, quarter / 4.0);
}

static Number nthLargest(SortedNumbers numbers, int place)
{
    // The list ascends, so the largest are counted from its end: of five numbers the second
    // largest has index 5 - 2 = 3. The place is checked before it becomes unsigned, where 0 or a
    // negative one would turn into a huge index.
    return place < 1 || place > int(numbers->size()) ? notANumber : (*numbers)[numbers->size() - std::size_t(place)];
}

static Number nthSmallest(SortedNumbers numbers, int place)
{
    return place < 1 || place > int(numbers->size()) ? notANumber : (*numbers)[std::size_t(place) - 1];
}

static Value mode(QVector<Numbers> ranges)
{
    std::map<Number, int> counts;
    for (Number number : all(ranges))
        ++counts[number];
    const auto less = [](const auto &a, const auto &b) { return a.second < b.second; };
    // The map is ordered by number and max_element() returns the first of equal maxima, so of
    // several equally frequent numbers the least wins. A number that occurs just once is no mode.
    const auto most = std::max_element(counts.begin(), counts.end(), less);
    return most == counts.end() || most->second < 2 ? Value::errorNA() : Value(most->first);
}

/// The same, but where several are as frequent the first of the data, not the least.
static Value firstMode(QVector<Numbers> ranges)
{
    const Numbers numbers = all(ranges);
    std::map<Number, int> counts;
    // Starts at 1 so that an empty list ends in the error below without `first`, which is then the
    // end, being read.
    int most = 1;
    for (Number number : numbers)
        most = std::max(most, ++counts[number]);
    const auto first = std::find_if(numbers.begin(), numbers.end(), [&](Number number) { return counts[number] == most; });
    return most < 2 ? Value::errorNA() : Value(*first);
}

/// All numbers that are as frequent as the most frequent one, in the order of the data.
static Value modes(QVector<Numbers> ranges)
{
    const Numbers numbers = all(ranges);
    std::map<Number, int> counts;
    // Starts at 2, so that numbers occurring once can never match and a list without repetitions
    // finds nothing.
    int most = 2;
    for (Number number : numbers)
        most = std::max(most, ++counts[number]);
    Numbers found;
    for (Number number : numbers) {
        // Setting the count to 0 at the first encounter lets each number in only once. For 3, 1,
        // 3, 1, 2 the counts are 2, 2 and 1, and the result is 3, 1.
        if (std::exchange(counts[number], 0) == most)
            found.push_back(number);
    }
    if (found.empty())
        return Value::errorNA();
    Matrix result(int(found.size()), 1);
    result.numbers = found;
    return result.toValue();
}

Value placeInOrder(int function, const Numbers &numbers, Number place)
{
    // The numbers are those of the `function` parameter and go on from 12 one by one, up to 19 for
    // the last, so neither the order nor the set of names may be changed on its own.
    enum {
        Median = 12,
        Mode,
        Large,
        Small,
        Percentile,
        Quartile,
        InnerPercentile,
        InnerQuartile,
    };
    // The helpers report a place that does not exist as not a number; here it becomes an error
    // value.
    const auto result = [](Number number) { return std::isnan(number) ? Value::errorNUM() : Value(number); };
    // Shared because helpers such as nthLargest() take their sorted numbers in this form. Where
    // they need a whole place, `place` loses its fraction: 2.7 asks for the second.
    const auto inOrder = std::make_shared<const Numbers>(sorted(numbers));
    switch (function) {
    case Median:
        return result(quantile(*inOrder, 0.5));
    case Mode:
        return mode(QVector<Numbers>{numbers});
    case Large:
        return result(nthLargest(inOrder, int(place)));
    case Small:
        return result(nthSmallest(inOrder, int(place)));
    case Percentile:
        return result(percentile(inOrder, place));
    case Quartile:
        return result(quartile(inOrder, int(place)));
    case InnerPercentile:
        return result(innerPercentile(inOrder, place));
    case InnerQuartile:
        return result(innerQuartile(inOrder, int(place)));
    default:
        return Value::errorVALUE();
    }
}

static Value rank(Number number, SortedNumbers numbers, std::optional<bool> isAscending)
{
    // Needs ascending numbers. This also keeps the front and back of an empty list from being
    // read.
    if (numbers->empty() || number < numbers->front() || number > numbers->back())
        return Value::errorNA();
    // Counts the numbers that come strictly before this one, so equal numbers share the best
    // place. In 1, 3, 3, 7 the number 3 has one before it from either side and ranks 2; 7 ranks 1
    // from the top and 4 when ascending. Descending is the default.
    const auto before = isAscending.value_or(false) ? std::lower_bound(numbers->begin(), numbers->end(), number) - numbers->begin()
                                                    : numbers->end() - std::upper_bound(numbers->begin(), numbers->end(), number);
    return Value(1 + int(before));
}

/// Equal numbers share the mean of their places.
static Value averageRank(Number number, SortedNumbers numbers, std::optional<bool> isAscending)
{
    const Value first = rank(number, numbers, isAscending);
    const auto [begin, end] = std::equal_range(numbers->begin(), numbers->end(), number);
    // In 1, 3, 3, 7 the number 3 has the first rank 2 and two occurrences, so 2 + (2 - 1) / 2 =
    // 2.5. If rank() returned an error, the number is not in the list, the range is empty and
    // `first` is not read.
    return begin == end ? Value::errorNA() : Value(first.asFloat() + Number(end - begin - 1) / 2.0);
}

/// Where a number stands in order, from 0; between two others by its distance from them. Nothing outside.
static std::optional<Number> positionOf(Number number, const Numbers &numbers)
{
    if (numbers.empty() || number < numbers.front() || number > numbers.back())
        return std::nullopt;
    // Cannot be the end, as the number is at most the last one. If the number found is not equal,
    // it has a predecessor too, because the number is at least the first one. Both follow from the
    // check above.
    const auto next = std::lower_bound(numbers.begin(), numbers.end(), number);
    Number position = Number(next - numbers.begin());
    if (*next != number)
        position -= (*next - number) / (*next - *(next - 1));
    return position;
}

static Value percentRank(SortedNumbers numbers, Number number, std::optional<int> digits)
{
    const std::optional<Number> position = positionOf(number, *numbers);
    // A number outside of the list comes before a bad count of digits: it gives the error for "not
    // available" even when both are wrong.
    if (!position || digits.value_or(3) < 1)
        return position ? Value::errorNUM() : Value::errorNA();
    // A single number would be 0 / 0, so it is set to 1. Otherwise the first number becomes 0 and
    // the last one 1: position 1.25 among three numbers is 1.25 / 2 = 0.625.
    const Number result = numbers->size() == 1 ? 1.0 : *position / Number(numbers->size() - 1);
    return Value(roundDecimals(result, digits.value_or(3), ::floor));
}

static Value innerPercentRank(SortedNumbers numbers, Number number, std::optional<int> digits)
{
    const std::optional<Number> position = positionOf(number, *numbers);
    if (!position || digits.value_or(3) < 1)
        return position ? Value::errorNUM() : Value::errorNA();
    // Counts places as innerQuantile() does, so that neither 0 nor 1 is reached: position 1.25
    // among three numbers is 2.25 / 4 = 0.5625. A single number needs no exception here, it gives
    // 1 / 2.
    return Value(roundDecimals((*position + 1.0) / Number(numbers->size() + 1), digits.value_or(3), ::floor));
}

static Number trimmedMean(Numbers numbers, Number part)
{
    if (!(part >= 0.0 && part < 1.0))
        return notANumber;
    // The part is for both ends together and is rounded down at each: 0.3 of ten numbers is 1.5 an
    // end, so one is cut from each. As the part is below 1, a list that is not empty keeps at
    // least one number.
    const std::size_t cut = std::size_t(part * Number(numbers.size()) / 2.0);
    numbers = sorted(numbers);
    return mean(Numbers(numbers.begin() + long(cut), numbers.end() - long(cut)));
}

/// How many numbers lie up to each of the limits, in the order in which these stand, and how many beyond the greatest.
static Matrix frequency(Numbers numbers, Numbers limits)
{
    numbers = sorted(numbers);
    // Sorts the indices and not the limits, so that each count can still be written to the row of
    // its limit.
    std::vector<int> order(limits.size());
    std::iota(order.begin(), order.end(), 0);
    std::stable_sort(order.begin(), order.end(), [&](int a, int b) { return limits[std::size_t(a)] < limits[std::size_t(b)]; });
    Matrix counts(int(limits.size()) + 1, 1);
    auto from = numbers.begin();
    for (int place : order) {
        // The search begins where the last one ended, so a number is counted only for the least
        // limit that reaches it. For 1, 2, 3, 4 and the limits 3, 1 the limit 1 gets one number, 3
        // gets two and one is left over: the rows are 2, 1, 1. Of equal limits the first takes all
        // and the others get 0.
        const auto to = std::upper_bound(from, numbers.end(), limits[std::size_t(place)]);
        counts(place, 0) = Number(to - from);
        from = to;
    }
    counts(int(limits.size()), 0) = Number(numbers.end() - from);
    return counts;
}

// Two samples

Samples::Samples(const Range &first, const Range &second)
{
    const Value &a = first.value;
    const Value &b = second.value;
    // Only the number of cells has to agree, not the shape: a row of six can be paired with a
    // block of two by three.
    if (a.rows() * a.columns() != b.rows() * b.columns()) {
        error = Value::errorNA();
        return;
    }
    for (unsigned i = 0; i < a.count() && !error.isError(); ++i) {
        // Turns the position in `a` into a running number by rows and that into a cell of `b`.
        // Column 1, row 1 of a range with three columns is number 4, which in a range with two
        // columns is column 0, row 2.
        const QPoint position = a.elementPosition(i);
        const unsigned index = unsigned(position.y()) * a.columns() + unsigned(position.x());
        const Value left = a.element(i);
        const Value right = b.element(index % b.columns(), index / b.columns());
        // The error also ends the loop and leaves the pairs incomplete, so `error` has to be
        // looked at before `x` and `y`.
        if (left.isError() || right.isError())
            error = left.isError() ? left : right;
        if (left.isNumber() && right.isNumber()) {
            x.push_back(left.asFloat());
            y.push_back(right.asFloat());
        }
    }
}

Number Samples::covariation() const
{
    // Not yet divided by the number of pairs: some callers divide by n or n - 1, others need the
    // plain sum.
    const Number meanX = mean(x);
    const Number meanY = mean(y);
    Number sum = 0.0;
    for (std::size_t i = 0; i < x.size(); ++i)
        sum += (x[i] - meanX) * (y[i] - meanY);
    return sum;
}

/// What two samples come to; `result` sees at least `least` pairs.
template<typename Result>
static Value ofSamples(const Range &first, const Range &second, std::size_t least, Result result)
{
    const Samples samples(first, second);
    // An error in the cells takes precedence over too few pairs. `result` can therefore divide by
    // n, n - 1 or n - 2, as long as `least` was chosen to match.
    if (samples.error.isError())
        return samples.error;
    return samples.x.size() < least ? Value::errorDIV0() : Value(Number(result(samples)));
}

static Value correlation(Range a, Range b)
{
    const Value result = ofSamples(a, b, 2, [](const Samples &s) { return s.covariation() / std::sqrt(squaredDeviations(s.x) * squaredDeviations(s.y)); });
    // If one of the samples has no spread, the quotient is 0 / 0; that becomes the division error.
    return std::isnan(result.asFloat()) ? Value::errorDIV0() : result;
}

static Value determination(const Call &call, Range a, Range b)
{
    return call.calc->sqr(correlation(a, b));
}

static Value covariance(Range a, Range b)
{
    return ofSamples(a, b, 1, [](const Samples &s) { return s.covariation() / Number(s.x.size()); });
}

static Value sampleCovariance(Range a, Range b)
{
    return ofSamples(a, b, 2, [](const Samples &s) { return s.covariation() / Number(s.x.size() - 1); });
}

// The dependent values are passed first, so here and in the functions below `x` of the samples
// holds the known y and `y` the known x. Swapping them would give the slope of the other line. For
// y = 3, 5, 7 and x = 1, 2, 3 the covariation is 4, the squared deviations of x are 2 and the
// slope is 2.
static Number slopeOf(const Samples &yx)
{
    return yx.covariation() / squaredDeviations(yx.y);
}

static Value slope(Range y, Range x)
{
    return ofSamples(y, x, 2, slopeOf);
}

static Value intercept(Range y, Range x)
{
    return ofSamples(y, x, 2, [](const Samples &s) { return mean(s.x) - slopeOf(s) * mean(s.y); });
}

static Value forecast(Number at, Range y, Range x)
{
    // Starts from the means, through which the line always goes: with y = 3, 5, 7 and x = 1, 2, 3
    // the value at 4 is 5 + 2 * (4 - 2) = 9.
    return ofSamples(y, x, 2, [at](const Samples &s) { return mean(s.x) + slopeOf(s) * (at - mean(s.y)); });
}

static Value standardError(Range y, Range x)
{
    // Three pairs are needed because the sum is divided by n - 2. The difference below is the part
    // of the spread of y that the line does not explain.
    return ofSamples(y, x, 3, [](const Samples &s) {
        const Number covariation = s.covariation();
        return std::sqrt((squaredDeviations(s.x) - covariation * covariation / squaredDeviations(s.y)) / Number(s.x.size() - 2));
    });
}

static Value probability(Range values, Range probabilities, Number lower, std::optional<Number> upper)
{
    const Samples samples(values, probabilities);
    if (samples.error.isError())
        return samples.error;
    Number sum = 0.0;
    Number result = 0.0;
    for (std::size_t i = 0; i < samples.x.size(); ++i) {
        if (samples.y[i] < 0.0 || samples.y[i] > 1.0)
            return Value::errorNUM();
        // Adds up all probabilities, also those outside of the limits, since the check at the end
        // is about the whole distribution. Without an upper limit only values equal to `lower`
        // count for the result.
        sum += samples.y[i];
        if (samples.x[i] >= lower && samples.x[i] <= upper.value_or(lower))
            result += samples.y[i];
    }
    // Allows for a small difference, as decimal fractions such as 0.1 seldom add up to exactly 1.
    return std::abs(sum - 1.0) > 1e-7 ? Value::errorNUM() : Value(result);
}

// Regression

namespace
{
Number dot(const Numbers &a, const Numbers &b)
{
    return std::inner_product(a.begin(), a.end(), b.begin(), 0.0);
}

void subtract(Numbers &numbers, Number factor, const Numbers &direction)
{
    for (std::size_t i = 0; i < numbers.size(); ++i)
        numbers[i] -= factor * direction[i];
}

/**
 * Variables turned into directions at right angles to each other.
 */
struct Directions {
    explicit Directions(int variables)
        : triangle(variables, variables) { }

    /// Takes from the next variable what others have in common with it. One that is left with less than `least`, or with
    /// nothing but rounding errors, gets no direction.
    const Numbers &add(Numbers variable, Number least)
    {
        const int place = int(directions.size());
        const Number whole = dot(variable, variable);
        for (int pass = 0; pass < 2; ++pass) { // the second takes away what the first one's rounding left
            for (int i = 0; i < place; ++i) {
                const std::size_t other = std::size_t(i);
                // A direction without length is passed over, which also avoids dividing by 0.
                const Number share = squares[other] > 0.0 ? dot(directions[other], variable) / squares[other] : 0.0;
                // Added and not assigned, because the second pass only finds the small remainder
                // of the share.
                triangle(i, place) += share;
                subtract(variable, share, directions[other]);
            }
        }
        const Number square = dot(variable, variable);
        // The first condition compares with the variable's own length before the others were taken
        // out, the second with the limit from the caller. A variable that is twice another one is
        // left with rounding errors only and fails.
        const bool isFree = square > 1e-20 * whole && square > least;
        squares.push_back(isFree ? square : 0.0);
        // Stored even without a length, so that the indices of directions, squares and triangle
        // stay the same as those of the variables. The reference returned is good only until the
        // next call, which may move the vector's contents.
        directions.push_back(variable);
        return directions.back();
    }

    /// How much of each variable makes these shares of the directions.
    Numbers variables(Numbers shares) const
    {
        // Goes from the last variable to the first, as each share still contains what the later
        // variables have of that direction. If the second variable holds 2 of the first direction,
        // the shares 7 and 3 become 3 for the second and 7 - 2 * 3 = 1 for the first. A variable
        // without a direction gets 0 before earlier rows use it.
        for (int row = triangle.rows - 1; row >= 0; --row) {
            Number &share = shares[std::size_t(row)];
            for (int column = row + 1; column < triangle.columns; ++column)
                share -= triangle(row, column) * shares[std::size_t(column)];
            if (squares[std::size_t(row)] == 0.0)
                share = 0.0;
        }
        return shares;
    }

    std::vector<Numbers> directions;
    Numbers squares; ///< of their lengths
    Matrix triangle; ///< how much of the earlier directions each variable has
};

/**
 * The least squares fit of y = b + m1 x1 + m2 x2 + …
 *
 * Each variable counts from its mean: dates lie so far from 0 that little would be left of their differences in sums of
 * squares. A variable that follows from others takes no part.
 */
class Regression
{
public:
    // Takes the mean out of y, then goes through the variables one by one: each is reduced to what
    // is new in it, and its share is removed from `rest`. What remains of y at the end are the
    // residuals. The shares are then turned back into coefficients of the original variables.
    Regression(const Matrix &y, const std::optional<Matrix> &x, bool hasConstant)
        : m_hasConstant(hasConstant)
        , m_count(int(y.numbers.size()))
        , m_isByRows(y.rows == 1 && y.columns > 1)
        , m_x(x ? variables(y, *x) : counted())
        , m_coefficients(std::size_t(m_variables) + 1)
        , m_errors(m_coefficients.size())
    {
        // Leaves coefficients and errors at 0, so results mean something only after isValid() or
        // fits().
        if (!m_isValid)
            return;
        Numbers rest = y.numbers;
        const Number middle = takeMean(rest);
        m_total = dot(rest, rest);

        Directions directions(m_variables);
        Numbers means;
        Numbers shares;
        for (int variable = 0; variable < m_variables; ++variable) {
            Numbers column(y.numbers.size());
            for (int i = 0; i < m_count; ++i)
                column[std::size_t(i)] = m_x(i, variable);
            // Measured before the mean is taken away. A column of large, equal numbers is left
            // with rounding errors of that size, and only the original length shows that they are
            // nothing.
            const Number fromZero = dot(column, column);
            means.push_back(takeMean(column));
            const Numbers &direction = directions.add(column, 1e-26 * fromZero);
            const Number square = directions.squares.back();
            m_freeVariables += square > 0.0;
            shares.push_back(square > 0.0 ? dot(direction, rest) / square : 0.0);
            subtract(rest, shares.back(), direction);
        }
        m_residuals = dot(rest, rest);

        const Numbers slopes = directions.variables(shares);
        std::copy(slopes.begin(), slopes.end(), m_coefficients.begin() + 1);
        // Moves the line back from the means to 0: for y = 3, 5, 7 and x = 1, 2, 3 it is 5 - 2 * 2
        // = 1. Without a constant all these means are 0, and so is this coefficient.
        m_coefficients[0] = middle - dot(slopes, means);
        m_errors[0] = m_hasConstant ? 1.0 / m_count : notANumber;
        // The shares of different directions vary independently, each with 1 / square for
        // residuals of 1, so their effects on a coefficient add up as squares. For x = 1, 2, 3 the
        // square is 2: the slope gets 0.5, the constant 1/3 + 0.5 * 2² = 2.33. Without a constant
        // its entry stays not a number.
        for (std::size_t i = 0; i < slopes.size(); ++i) {
            Numbers single(slopes.size());
            single[i] = directions.squares[i] > 0.0 ? 1.0 / std::sqrt(directions.squares[i]) : 0.0;
            const Numbers parts = directions.variables(single);
            for (std::size_t variable = 0; variable < parts.size(); ++variable)
                m_errors[variable + 1] += parts[variable] * parts[variable];
            m_errors[0] += std::pow(dot(parts, means), 2);
        }
    }

    bool isValid() const { return m_isValid; }
    int variableCount() const { return m_variables; }

    /// The last variable's first, the constant at the end.
    Number coefficient(int place) const { return m_coefficients[std::size_t(m_variables - place)]; }
    // Uses the same reversed order as coefficient(). With no degrees of freedom left the division
    // does not give a finite number, which regression() shows as an error value.
    Number error(int place) const { return std::sqrt(m_residuals / degrees() * m_errors[std::size_t(m_variables - place)]); }
    int freeVariableCount() const { return m_freeVariables; }
    // Variables that follow from others do not use up a degree: five points with one free variable
    // and a constant leave 3.
    int degrees() const { return m_count - m_freeVariables - (m_hasConstant ? 1 : 0); }
    Number residuals() const { return m_residuals; }
    Number explained() const { return m_total - m_residuals; }
    // If y does not vary there is nothing to explain, and the fit counts as perfect instead of
    // giving 0 / 0.
    Number determination() const { return m_total == 0.0 ? 1.0 : explained() / m_total; }

    /// Whether these are new points with all variables.
    bool fits(const Matrix &x) const { return m_isValid && (m_variables == 1 || (m_isByRows ? x.rows : x.columns) == m_variables); }

    /// The variables of new points, in the shape of those that the fit was made from.
    Matrix predicted(const Matrix &x) const
    {
        const bool isSingle = m_variables == 1;
        // A single variable keeps whatever shape the new points have. With several, each point
        // gives one number: in a row if the variables are in rows, otherwise in a column.
        Matrix result(isSingle ? x.rows : (m_isByRows ? 1 : x.rows), isSingle ? x.columns : (m_isByRows ? x.columns : 1));
        for (int i = 0; i < int(result.numbers.size()); ++i) {
            Number &sum = result.numbers[std::size_t(i)] = m_coefficients[0];
            for (int variable = 0; variable < m_variables; ++variable)
                sum += m_coefficients[std::size_t(variable) + 1] * (isSingle ? x.numbers[std::size_t(i)] : (m_isByRows ? x(variable, i) : x(i, variable)));
        }
        return result;
    }

private:
    Number takeMean(Numbers &numbers) const
    {
        // Subtracts in place and returns what was taken. Without a constant nothing is subtracted,
        // which makes the fit go through 0 with the same code for everything else.
        const Number middle = m_hasConstant ? mean(numbers) : 0.0;
        for (Number &number : numbers)
            number -= middle;
        return middle;
    }

    Matrix counted()
    {
        Matrix x(m_count, 1);
        std::iota(x.numbers.begin(), x.numbers.end(), 1.0);
        return x;
    }

    /// One row a point. A block of y has a single variable, in a block of the same shape.
    Matrix variables(const Matrix &y, const Matrix &x)
    {
        // For y in one row with five columns, an x of two rows and five columns has two variables.
        // For y in a column, each column of x is a variable. The same shape as y means a single
        // one, whose numbers are paired in the order in which they are stored.
        const bool isSingle = x.rows == y.rows && x.columns == y.columns;
        m_variables = isSingle ? 1 : (m_isByRows ? x.rows : x.columns);
        m_isValid = isSingle || (m_isByRows ? x.columns == y.columns : y.columns == 1 && x.rows == y.rows);
        Matrix result(m_count, m_variables);
        // If the sizes do not match nothing is copied, since the indices could lie outside of x.
        for (int point = 0; point < m_count && m_isValid; ++point) {
            for (int variable = 0; variable < m_variables; ++variable)
                result(point, variable) = m_variables == 1 ? x.numbers[std::size_t(point)] : (m_isByRows ? x(variable, point) : x(point, variable));
        }
        return result;
    }

    bool m_hasConstant;
    bool m_isValid = true;
    int m_count;
    bool m_isByRows;
    int m_variables = 1;
    int m_freeVariables = 0;
    // Members are initialized in the order of declaration. Making this one calls variables(),
    // which reads the count and the direction and sets `m_variables` and `m_isValid`, so those
    // must stand above it; the coefficients take their size from `m_variables` and must stand
    // below.
    Matrix m_x;
    Numbers m_coefficients; ///< the constant first
    Numbers m_errors; ///< in squares, for residuals of 1
    Number m_residuals = 0.0;
    Number m_total = 0.0;
};

// Exponential fits are linear ones of the logarithm.
Matrix transformed(Matrix matrix, double (*function)(double))
{
    for (Number &number : matrix.numbers)
        number = function(number);
    return matrix;
}
}

static Value regression(const Regression &fit, bool withStatistics, bool isExponential)
{
    if (!fit.isValid())
        return Value::errorVALUE();
    const int columns = fit.variableCount() + 1;
    Matrix result(withStatistics ? 5 : 1, columns);
    // The exponential fit is y = b * m1^x1 * …, whose logarithm was fitted, so exp() brings back b
    // and each m. The errors and statistics further down remain those of the logarithms.
    for (int i = 0; i < columns; ++i)
        result(0, i) = isExponential ? std::exp(fit.coefficient(i)) : fit.coefficient(i);
    // The remaining rows are set in the value and not in the matrix, because some of their cells
    // hold errors, which a matrix of numbers cannot.
    Value value = result.toValue();
    if (!withStatistics)
        return value;

    for (int i = 0; i < columns; ++i)
        value.setElement(unsigned(i), 1, std::isfinite(fit.error(i)) ? Value(fit.error(i)) : Value::errorNA());
    const Number statistics[3][2] = {{fit.determination(), std::sqrt(fit.residuals() / fit.degrees())},
                                     {fit.explained() / fit.freeVariableCount() / (fit.residuals() / fit.degrees()), Number(fit.degrees())},
                                     {fit.explained(), fit.residuals()}};
    for (unsigned row = 0; row < 3; ++row) {
        // There are only two statistics a row; `column < 2` has to come first, as it keeps further
        // columns from reading past them. A perfect fit can make the quotient in the second row
        // infinite, which is shown as "not available".
        for (unsigned column = 0; column < unsigned(columns); ++column)
            value.setElement(column, row + 2, column < 2 && std::isfinite(statistics[row][column]) ? Value(statistics[row][column]) : Value::errorNA());
    }
    return value;
}

static Value linearRegression(const Call &call, Matrix y, std::optional<Matrix> x, std::optional<bool> hasConstant, std::optional<bool> withStatistics)
{
    // The argument with index 2 is the one for the constant. If it is left out the fit has a
    // constant, whatever the optional contains.
    return regression(Regression(y, x, call.isLeftOut(2) || hasConstant.value_or(true)), withStatistics.value_or(false), false);
}

static Value exponentialRegression(const Call &call, Matrix y, std::optional<Matrix> x, std::optional<bool> hasConstant, std::optional<bool> withStatistics)
{
    return regression(Regression(transformed(y, ::log), x, call.isLeftOut(2) || hasConstant.value_or(true)), withStatistics.value_or(false), true);
}

/// Without new points those of the fit; without these either, 1, 2, 3 …
static Matrix newPoints(const Matrix &y, const std::optional<Matrix> &x, const std::optional<Matrix> &newX)
{
    if (newX || x)
        return newX ? *newX : *x;
    Matrix counted(y.rows, y.columns);
    std::iota(counted.numbers.begin(), counted.numbers.end(), 1.0);
    return counted;
}

static Value trend(Matrix y, std::optional<Matrix> x, std::optional<Matrix> newX, std::optional<bool> hasConstant)
{
    const Regression fit(y, x, hasConstant.value_or(true));
    const Matrix points = newPoints(y, x, newX);
    // fits() also refuses a fit that is itself invalid, so it must be asked before predicted().
    return fit.fits(points) ? fit.predicted(points).toValue() : Value::errorVALUE();
}

static Value growth(Matrix y, std::optional<Matrix> x, std::optional<Matrix> newX, std::optional<bool> hasConstant)
{
    const Regression fit(transformed(y, ::log), x, hasConstant.value_or(true));
    const Matrix points = newPoints(y, x, newX);
    // The predictions are logarithms of y and are turned back only here, after the variables have
    // been added up.
    return fit.fits(points) ? transformed(fit.predicted(points), ::exp).toValue() : Value::errorVALUE();
}

Table statisticalFunctions()
{
    // Some functions serve two names, such as correlation() for CORREL and PEARSON. The variants
    // with 1 are for samples and those with 0 for whole populations, so exchanging them changes
    // the divisor without any error.
    return {
        entry<meanDeviation>("AVEDEV"),
        entry<correlation>("CORREL", CalculatesArrays),
        entry<covariance>("COVAR", CalculatesArrays),
        entry<covariance>("COVARIANCE.P", "COM.MICROSOFT.COVARIANCE.P", CalculatesArrays),
        entry<sampleCovariance>("COVARIANCE.S", "COM.MICROSOFT.COVARIANCE.S", CalculatesArrays),
        entry<squaredDeviationsFunction>("DEVSQ"),
        entry<forecast>("FORECAST", CalculatesArrays),
        entry<frequency>("FREQUENCY", CalculatesArrays),
        entry<geometricMean>("GEOMEAN"),
        entry<growth>("GROWTH", CalculatesArrays),
        entry<harmonicMean>("HARMEAN"),
        entry<intercept>("INTERCEPT", CalculatesArrays),
        entry<kurtosis>("KURT"),
        entry<nthLargest>("LARGE"),
        entry<linearRegression>("LINEST", CalculatesArrays),
        entry<exponentialRegression>("LOGEST", CalculatesArrays),
        entry<median>("MEDIAN"),
        entry<mode>("MODE", CalculatesArrays),
        entry<modes>("MODE.MULT", "COM.MICROSOFT.MODE.MULT", CalculatesArrays),
        entry<firstMode>("MODE.SNGL", "COM.MICROSOFT.MODE.SNGL", CalculatesArrays),
        entry<correlation>("PEARSON", CalculatesArrays),
        entry<percentile>("PERCENTILE"),
        entry<innerPercentile>("PERCENTILE.EXC", "COM.MICROSOFT.PERCENTILE.EXC"),
        entry<percentRank>("PERCENTRANK"),
        entry<innerPercentRank>("PERCENTRANK.EXC", "COM.MICROSOFT.PERCENTRANK.EXC"),
        entry<probability>("PROB", CalculatesArrays),
        entry<quartile>("QUARTILE"),
        entry<innerQuartile>("QUARTILE.EXC", "COM.MICROSOFT.QUARTILE.EXC"),
        entry<rank>("RANK"),
        entry<averageRank>("RANK.AVG", "COM.MICROSOFT.RANK.AVG"),
        entry<determination>("RSQ", CalculatesArrays),
        entry<skewness>("SKEW"),
        entry<populationSkewness>("SKEWP"),
        entry<slope>("SLOPE", CalculatesArrays),
        entry<nthSmallest>("SMALL"),
        entry<sampleDeviation>("STDEV"),
        entry<deviationOfAll<1>>("STDEVA"),
        entry<populationDeviation>("STDEVP"),
        entry<deviationOfAll<0>>("STDEVPA"),
        entry<standardError>("STEYX", CalculatesArrays),
        entry<trend>("TREND", CalculatesArrays),
        entry<trimmedMean>("TRIMMEAN"),
        entry<sampleVariance>("VAR"),
        entry<varianceOfAll<1>>("VARA"),
        entry<populationVariance>("VARP"),
        entry<varianceOfAll<0>>("VARPA"),
    };
}
}
