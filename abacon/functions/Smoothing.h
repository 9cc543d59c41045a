// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Number.h"

#include <vector>

namespace Orvanta::Abacon::Functions
{
/**
 * Exponential smoothing of a series with a level, a trend and a season.
 *
 * Each value corrects all three by a part of the error that its forecast had. How great these parts are is chosen so
 * that the squared errors of the whole series add up to as little as possible.
 */
class Smoothing
{
public:
    enum Season { Additive,
                  Multiplicative };

    /// The parts of an error that the level and the season take over, and the part of the level's correction that the trend does.
    struct Weights {
        Number level;
        Number trend;
        Number season;
    };

    /// How far the series was from the forecasts for its next value.
    struct Errors {
        Number absolute; ///< their mean
        Number rootMeanSquare;
        Number scaled; ///< the mean relative to that of forecasts that say "as before"
        Number relative; ///< the mean of the errors relative to the middle of value and forecast
    };

    /// What is known after a value. The first season is that of the next one.
    struct State {
        Number level;
        Number trend;
        std::vector<Number> seasons;
    };

    /// `period` is how many values a season has, 1 if there is none. The series must have two seasons at least.
    Smoothing(const std::vector<Number> &values, int period, Season season);

    /// The value so many steps after the last one, from 1 on.
    Number forecast(Number steps) const;
    /// The standard deviation of this forecast.
    Number deviation(int steps) const;

    int period() const { return int(m_state.seasons.size()); }
    const Weights &weights() const { return m_weights; }
    const Errors &errors() const { return m_errors; }

private:
    Number season(Number steps) const;

    Season m_season;
    State m_state;
    Weights m_weights;
    Errors m_errors;
};

/// How many values a season of the series has, 1 if none is to be seen.
int seasonLength(const std::vector<Number> &values);
}
