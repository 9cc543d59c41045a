// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Smoothing.h"
#include "Tables.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace Orvanta::Abacon::Functions
{
/**
 * Points of time at equal distances, or on the same day of every so many months.
 */
class Timeline
{
public:
    /// From the sorted times of values, of which some may be missing.
    Timeline(const Numbers &times, const QDate &referenceDate);

    /// In days or months; zero if the times aren't so.
    Number step() const { return m_step; }
    /// How many steps lie between the first point and this time.
    Number position(Number time) const;

private:
    int commonDay(const Numbers &times) const;
    QDate date(Number time) const { return m_referenceDate.addDays(qint64(std::floor(time))); }
    Number month(Number time) const;
    Number monthlyPoint(Number position) const;

    QDate m_referenceDate;
    Number m_first;
    int m_day; ///< of the month; zero if the steps aren't months
    Number m_step;
};

/// The step of which all distances are multiples, as far as times of the day are typed precisely; zero if there is none.
static Number commonStep(const Numbers &times)
{
    Number least = times.back() - times.front();
    for (std::size_t i = 1; i < times.size(); ++i)
        least = std::min(least, times[i] - times[i - 1]);
    Number steps = 0.0;
    for (std::size_t i = 1; i < times.size(); ++i) {
        const Number distance = (times[i] - times[i - 1]) / least;
        if (!(std::abs(distance - std::round(distance)) < 1e-3))
            return 0.0;
        steps += std::round(distance);
    }
    return (times.back() - times.front()) / steps;
}

Timeline::Timeline(const Numbers &times, const QDate &referenceDate)
    : m_referenceDate(referenceDate)
    , m_first(times.front())
    , m_day(commonDay(times))
{
    Numbers points = times;
    if (m_day != 0)
        std::transform(times.begin(), times.end(), points.begin(), [this](Number time) { return month(time); });
    m_step = commonStep(points);
}

/// The day of the month that all of them are, or the last one where a month is shorter; zero if there is none.
int Timeline::commonDay(const Numbers &times) const
{
    constexpr Number shortestMonth = 28.0;
    const Number latest = Number(m_referenceDate.daysTo(QDate(latestYear, 12, 31)));
    if (times[1] - times[0] < shortestMonth || times.front() < 0.0 || times.back() > latest)
        return 0;
    int day = 0;
    for (Number time : times)
        day = std::max(day, date(time).day());
    const auto isOnDay = [&](Number time) { return time == std::floor(time) && date(time).day() == std::min(day, date(time).daysInMonth()); };
    return std::all_of(times.begin(), times.end(), isOnDay) ? day : 0;
}

Number Timeline::month(Number time) const
{
    return date(time).year() * 12.0 + date(time).month();
}

Number Timeline::monthlyPoint(Number position) const
{
    const QDate first = date(m_first);
    const QDate month = QDate(first.year(), first.month(), 1).addMonths(int(position * m_step));
    return Number(m_referenceDate.daysTo(month)) + std::min(m_day, month.daysInMonth()) - 1.0;
}

Number Timeline::position(Number time) const
{
    if (m_day == 0)
        return (time - m_first) / m_step;
    constexpr Number furthest = 1e8;
    if (!(std::abs(time) < furthest))
        return notANumber;
    Number position = std::floor((month(time) - month(m_first)) / m_step);
    if (monthlyPoint(position) > time)
        position -= 1.0;
    const Number before = monthlyPoint(position);
    return position + (time - before) / (monthlyPoint(position + 1.0) - before);
}

/// What several values of the same time become, by the numbers that the functions have for it.
static Number united(int aggregation, Numbers &values)
{
    const Number sum = std::accumulate(values.begin(), values.end(), 0.0);
    const std::size_t middle = values.size() / 2;
    switch (aggregation) {
    case 1: return sum / Number(values.size());
    case 4: return *std::max_element(values.begin(), values.end());
    case 5:
        std::sort(values.begin(), values.end());
        return values.size() % 2 == 1 ? values[middle] : (values[middle - 1] + values[middle]) / 2.0;
    case 6: return *std::min_element(values.begin(), values.end());
    case 7: return sum;
    default: return Number(values.size());
    }
}

/// The values in the order of time, one for each step.
struct TimeSeries {
    TimeSeries(const Call &call, const Matrix &numbers, const Matrix &points, std::optional<int> completion, std::optional<int> aggregation);

    std::optional<Timeline> timeline;
    Numbers values;
    Value error;

private:
    void complete(const Numbers &times, const Numbers &known, bool isInterpolated);
};

TimeSeries::TimeSeries(const Call &call, const Matrix &numbers, const Matrix &points, std::optional<int> completion, std::optional<int> aggregation)
{
    const int way = completion.value_or(1);
    const int function = aggregation.value_or(1);
    if (numbers.rows != points.rows || numbers.columns != points.columns || way < 0 || way > 1 || function < 1 || function > 7) {
        error = Value::errorVALUE();
        return;
    }

    std::vector<std::pair<Number, Number>> sorted;
    for (std::size_t i = 0; i < points.numbers.size(); ++i)
        sorted.emplace_back(points.numbers[i], numbers.numbers[i]);
    std::sort(sorted.begin(), sorted.end());
    Numbers times;
    Numbers known;
    Numbers together;
    for (std::size_t i = 0; i < sorted.size(); ++i) {
        together.push_back(sorted[i].second);
        if (i + 1 < sorted.size() && sorted[i + 1].first == sorted[i].first)
            continue;
        times.push_back(sorted[i].first);
        known.push_back(united(function, together));
        together.clear();
    }
    if (times.size() < 2) {
        error = Value::errorNUM();
        return;
    }
    timeline.emplace(times, call.settings()->referenceDate());
    complete(times, known, way == 1);
}

/// Puts the middle of the neighbours, or zero, where values are missing, unless these are too many to be made up.
void TimeSeries::complete(const Numbers &times, const Numbers &known, bool isInterpolated)
{
    constexpr Number mostMissing = 0.3;
    if (timeline->step() == 0.0 || std::round(timeline->position(times.back())) + 1.0 > (1.0 + mostMissing) * Number(known.size())) {
        error = Value::errorVALUE();
        return;
    }
    values.push_back(known.front());
    for (std::size_t i = 1; i < known.size(); ++i) {
        const Number steps = std::round(timeline->position(times[i]) - timeline->position(times[i - 1]));
        values.insert(values.end(), std::size_t(steps) - 1, isInterpolated ? (known[i - 1] + known[i]) / 2.0 : 0.0);
        values.push_back(known[i]);
    }
}

/// The smoothing of a series; a period of 1 is found out. Cells with forecasts of one series follow each other, so the latest is kept.
static const Smoothing &smoothing(const Numbers &values, int period, Smoothing::Season season)
{
    struct Latest {
        Numbers values;
        int period;
        Smoothing smoothing;
    };
    static thread_local std::optional<Latest> latest[2]; // one for each kind of season
    std::optional<Latest> &kept = latest[season];
    if (!kept || kept->period != period || kept->values != values)
        kept = Latest{values, period, Smoothing(values, period == 1 ? seasonLength(values) : std::max(period, 1), season)};
    return kept->smoothing;
}

/// Smooths the series and gives the smoothing to a function, whose answer is the result.
template<typename Answer>
static Value smoothed(const TimeSeries &series, Smoothing::Season season, std::optional<Number> wantedPeriod, Answer answer)
{
    if (series.error.isError())
        return series.error;
    const Number period = wantedPeriod.value_or(1.0);
    if (!(period >= 0.0) || period != std::floor(period))
        return Value::errorNUM();
    if (2.0 * period > Number(series.values.size()))
        return Value::errorVALUE();
    const Number result = answer(smoothing(series.values, int(period), season));
    return std::isfinite(result) ? Value(result) : Value::errorNUM();
}

/// The value of a function of whole numbers between two of them.
template<typename Function>
static Number interpolated(Number place, Function function)
{
    const Number below = std::floor(place);
    const Number value = function(below);
    return place == below ? value : value + (place - below) * (function(below + 1.0) - value);
}

template<Smoothing::Season season>
static Value forecast(const Call &call, Number target, Matrix values, Matrix timeline, std::optional<Number> period, std::optional<int> completion, std::optional<int> aggregation)
{
    const TimeSeries series(call, values, timeline, completion, aggregation);
    return smoothed(series, season, period, [&](const Smoothing &smoothing) {
        const Number position = series.timeline->position(target);
        const Number last = Number(series.values.size()) - 1.0;
        if (!(position >= 0.0))
            return notANumber;
        return interpolated(position, [&](Number place) { return place > last ? smoothing.forecast(place - last) : series.values[std::size_t(place)]; });
    });
}

/// Half the width of the interval around a forecast that holds the value with this confidence.
template<Smoothing::Season season>
static Value uncertainty(const Call &call, Number target, Matrix values, Matrix timeline, std::optional<Number> confidence, std::optional<Number> period, std::optional<int> completion,
                         std::optional<int> aggregation)
{
    const Number inside = confidence.value_or(0.95);
    if (!(inside >= 0.0 && inside <= 1.0))
        return Value::errorVALUE();
    const TimeSeries series(call, values, timeline, completion, aggregation);
    return smoothed(series, season, period, [&](const Smoothing &smoothing) {
        const Number steps = series.timeline->position(target) - (Number(series.values.size()) - 1.0);
        if (!(steps > 0.0 && steps < mostSteps) || inside == 1.0)
            return notANumber;
        const Number deviations = call.calc->gaussinv(Value(0.5 + inside / 2.0)).asFloat();
        return deviations * interpolated(steps, [&](Number step) { return smoothing.deviation(int(step)); });
    });
}

static Value seasonality(const Call &call, Matrix values, Matrix timeline, std::optional<int> completion, std::optional<int> aggregation)
{
    const TimeSeries series(call, values, timeline, completion, aggregation);
    return series.error.isError() ? series.error : Value(seasonLength(series.values));
}

template<Smoothing::Season season>
static Value statistic(const Call &call, Matrix values, Matrix timeline, int kind, std::optional<Number> period, std::optional<int> completion, std::optional<int> aggregation)
{
    if (kind < 1 || kind > 9)
        return Value::errorVALUE();
    const TimeSeries series(call, values, timeline, completion, aggregation);
    return smoothed(series, season, period, [&](const Smoothing &smoothing) {
        const Number statistics[] = {
            smoothing.weights().level,
            smoothing.weights().trend,
            smoothing.weights().season,
            smoothing.errors().scaled,
            smoothing.errors().relative,
            smoothing.errors().absolute,
            smoothing.errors().rootMeanSquare,
            series.timeline->step(),
            Number(smoothing.period()),
        };
        return statistics[kind - 1];
    });
}

Table forecastFunctions()
{
    return {
        entry<forecast<Smoothing::Additive>>("FORECAST.ETS.ADD", "COM.MICROSOFT.FORECAST.ETS", CalculatesArrays),
        entry<forecast<Smoothing::Multiplicative>>("FORECAST.ETS.MULT", "ORG.LIBREOFFICE.FORECAST.ETS.MULT", CalculatesArrays),
        entry<uncertainty<Smoothing::Additive>>("FORECAST.ETS.PI.ADD", "COM.MICROSOFT.FORECAST.ETS.CONFINT", CalculatesArrays),
        entry<uncertainty<Smoothing::Multiplicative>>("FORECAST.ETS.PI.MULT", "ORG.LIBREOFFICE.FORECAST.ETS.PI.MULT", CalculatesArrays),
        entry<seasonality>("FORECAST.ETS.SEASONALITY", "COM.MICROSOFT.FORECAST.ETS.SEASONALITY", CalculatesArrays),
        entry<statistic<Smoothing::Additive>>("FORECAST.ETS.STAT.ADD", "COM.MICROSOFT.FORECAST.ETS.STAT", CalculatesArrays),
        entry<statistic<Smoothing::Multiplicative>>("FORECAST.ETS.STAT.MULT", "ORG.LIBREOFFICE.FORECAST.ETS.STAT.MULT", CalculatesArrays),
    };
}
}
