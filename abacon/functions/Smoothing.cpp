// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Smoothing.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <numeric>

namespace Orvanta::Abacon::Functions
{
using Series = std::vector<Number>;
using State = Smoothing::State;
using Weights = Smoothing::Weights;

static constexpr Number infinity = std::numeric_limits<Number>::infinity();

static Number square(Number number)
{
    return number * number;
}

static Number sumOfSquares(const Series &series)
{
    return std::inner_product(series.begin(), series.end(), series.begin(), 0.0);
}

/// The level of a line with this slope at which the means of the places in a season are, on average, once the line: a
/// falling function of the level that Newton's method approaches from below.
static Number levelBelowFactors(Series means, Number slope)
{
    if (std::accumulate(means.begin(), means.end(), 0.0) < 0.0) {
        std::transform(means.begin(), means.end(), means.begin(), std::negate<Number>());
        return -levelBelowFactors(means, -slope);
    }
    const Number count = Number(means.size());
    Number level = -infinity;
    for (std::size_t i = 0; i < means.size(); ++i)
        level = std::max(level, means[i] / count - slope * Number(i));
    for (int round = 0; round < 100; ++round) {
        Number excess = -count;
        Number fall = 0.0;
        for (std::size_t i = 0; i < means.size(); ++i) {
            const Number line = level + slope * Number(i);
            excess += means[i] / line;
            fall += means[i] / square(line);
        }
        const Number next = level + excess / fall;
        if (!(next > level))
            break;
        level = next;
    }
    return level;
}

/// The state before the first value: a line through the means of the first seasons, and how each place in them differs from it.
/// More of them would tell less about the beginning, fewer would take chance for a trend.
static State stateBefore(const Series &series, std::size_t period, Smoothing::Season season)
{
    const std::size_t seasons = std::min(series.size() / period, std::max<std::size_t>(4, 12 / period));
    const Number middle = Number(seasons - 1) / 2.0;
    Series means(period, 0.0);
    Number moment = 0.0;
    for (std::size_t i = 0; i < seasons * period; ++i) {
        means[i % period] += series[i] / Number(seasons);
        moment += series[i] * (Number(i / period) - middle);
    }
    const Number length = Number(period);
    const Number slope = moment * 12.0 / (square(length) * Number(seasons) * (square(Number(seasons)) - 1.0));

    Number level = 0.0; // of the line at the first mean
    if (season == Smoothing::Additive) {
        level = std::accumulate(means.begin(), means.end(), 0.0) / length - slope * (length - 1.0) / 2.0;
        for (std::size_t i = 0; i < period; ++i)
            means[i] -= level + slope * Number(i);
    } else {
        level = levelBelowFactors(means, slope);
        for (std::size_t i = 0; i < period; ++i)
            means[i] /= level + slope * Number(i);
    }
    return {level - slope * (middle * length + 1.0), slope, means};
}

/// Goes through the series as long as `visit`, which gets each value and its forecast, wants to go on.
template<Smoothing::Season season, typename Visitor>
static State follow(const Series &series, const Weights &weights, State state, Visitor visit)
{
    constexpr bool isAdditive = season == Smoothing::Additive;
    auto place = state.seasons.begin();
    for (Number value : series) {
        const Number line = state.level + state.trend;
        const Number expected = isAdditive ? line + *place : line * *place;
        if (!visit(value, expected))
            break;
        const Number error = value - expected;
        const Number correction = weights.level * (isAdditive ? error : error / *place);
        state.level = line + correction;
        state.trend += weights.trend * correction;
        *place += weights.season * (isAdditive ? error : error / line);
        if (++place == state.seasons.end())
            place = state.seasons.begin();
    }
    std::rotate(state.seasons.begin(), place, state.seasons.end());
    return state;
}

/// The weights with the least squared errors: the best of a coarse grid, then steps from there that become smaller and smaller.
template<Smoothing::Season season>
static Weights bestWeights(const Series &series, const State &start)
{
    Weights best{0.0, 0.0, 0.0};
    Number least = infinity;
    const auto improves = [&](const Weights &weights) {
        Number sum = 0.0;
        follow<season>(series, weights, start, [&](Number value, Number expected) {
            sum += square(value - expected);
            return sum < least;
        });
        if (!(sum < least))
            return false;
        least = sum;
        best = weights;
        return true;
    };

    constexpr Number roundingErrors = 1e-20;
    if (improves(best) && least <= roundingErrors * sumOfSquares(series))
        return best;
    const bool hasSeasons = start.seasons.size() > 1;
    constexpr Number grid[] = {0.0, 0.1, 0.3, 0.6, 0.9};
    for (Number level : grid) {
        for (Number trend : grid) {
            for (Number ofSeason : grid) {
                if (hasSeasons || ofSeason == 0.0)
                    improves({level, trend, ofSeason});
            }
        }
    }
    for (Number step = 0.1; step > 1e-4; step /= 2.0) {
        bool isBetter = true;
        while (isBetter) {
            isBetter = false;
            for (Number Weights::*weight : {&Weights::level, &Weights::trend, &Weights::season}) {
                for (Number change : {step, -step}) {
                    Weights weights = best;
                    weights.*weight = std::clamp(weights.*weight + change, 0.0, 1.0);
                    if (weights.*weight != best.*weight && (hasSeasons || weight != &Weights::season))
                        isBetter |= improves(weights);
                }
            }
        }
    }
    return best;
}

template<Smoothing::Season season>
static State smooth(const Series &series, const State &start, Weights &weights, Smoothing::Errors &errors)
{
    weights = bestWeights<season>(series, start);
    errors = {0.0, 0.0, 0.0, 0.0};
    Number changes = 0.0;
    Number previous = series.front();
    const State end = follow<season>(series, weights, start, [&](Number value, Number expected) {
        const Number error = std::abs(value - expected);
        errors.absolute += error;
        errors.rootMeanSquare += square(error);
        errors.relative += 2.0 * error / (std::abs(value) + std::abs(expected));
        changes += std::abs(value - previous);
        previous = value;
        return true;
    });
    const Number count = Number(series.size());
    errors.absolute /= count;
    errors.rootMeanSquare = std::sqrt(errors.rootMeanSquare / count);
    errors.relative /= count;
    errors.scaled = errors.absolute * (count - 1.0) / changes;
    return end;
}

Smoothing::Smoothing(const std::vector<Number> &values, int period, Season season)
    : m_season(season)
{
    const State start = stateBefore(values, std::size_t(period), season);
    m_state = season == Additive ? smooth<Additive>(values, start, m_weights, m_errors) : smooth<Multiplicative>(values, start, m_weights, m_errors);
}

Number Smoothing::season(Number steps) const
{
    return m_state.seasons[std::size_t(std::fmod(steps - 1.0, Number(m_state.seasons.size())))];
}

Number Smoothing::forecast(Number steps) const
{
    const Number line = m_state.level + steps * m_state.trend;
    return m_season == Additive ? line + season(steps) : line * season(steps);
}

/// Each of the errors on the way there, all as great as those of the series, would have changed this forecast.
Number Smoothing::deviation(int steps) const
{
    Number variance = 1.0;
    for (int i = 1; i < steps; ++i) {
        const int distance = steps - i;
        Number ofLine = m_weights.level * (1.0 + m_weights.trend * distance);
        Number ofSeason = distance % period() == 0 ? m_weights.season : 0.0;
        if (m_season == Multiplicative) {
            ofLine *= season(steps) / season(i);
            ofSeason *= (m_state.level + steps * m_state.trend) / (m_state.level + i * m_state.trend);
        }
        variance += square(ofLine + ofSeason);
    }
    return m_errors.rootMeanSquare * std::sqrt(variance);
}

/**
 * Tries all lengths on the changes from value to value, in which a trend is only a constant: the means of the places in
 * a season must explain more of them than as many numbers do by chance (Schwarz's criterion).
 */
int seasonLength(const std::vector<Number> &values)
{
    constexpr std::size_t enough = 1 << 14; // the work grows with the square
    const auto first = values.end() - std::ptrdiff_t(std::min(values.size(), enough));
    Series changes(first, values.end());
    std::adjacent_difference(changes.begin(), changes.end(), changes.begin());
    changes.erase(changes.begin());

    const std::size_t count = changes.size();
    const Number total = sumOfSquares(changes);
    const Number roundingErrors = 1e-12 * total + 1e-24 * sumOfSquares(values);
    int best = 1;
    Number least = infinity;
    for (std::size_t length = 1; 2 * length <= count + 1; ++length) {
        Series sums(length, 0.0);
        for (std::size_t start = 0; start < count; start += length) {
            const std::size_t end = std::min(length, count - start);
            for (std::size_t i = 0; i < end; ++i)
                sums[i] += changes[start + i];
        }
        Number rest = total;
        for (std::size_t i = 0; i < length; ++i)
            rest -= square(sums[i]) / Number((count - i + length - 1) / length);
        const Number variance = std::max(rest, roundingErrors) / Number(count - length);
        const Number criterion = Number(count) * std::log(variance) + Number(length) * std::log(Number(count));
        if (criterion < least) {
            least = criterion;
            best = int(length);
        }
    }
    return best;
}
}
