// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractDataManipulator.h"

#include <Value.h>

namespace Orvanta::Abacon
{
/// Writes numbers that grow by a step, or by a factor, into a row or a column.
class ABACONCOMMON_EXPORT SeriesManipulator : public AbstractDataManipulator
{
public:
    enum SeriesDirection {
        InColumn = 0,
        InRow = 1,
    };
    enum SeriesType {
        Linear = 2,
        Geometric = 3,
    };

    SeriesManipulator();

    /// The series ends at the last member that doesn't pass `end`. The sheet has to be set.
    void setupSeries(const QPoint &start, double startValue, double end, double step, SeriesDirection direction, SeriesType type);

protected:
    Value newValue(const Element &element, int column, int row, bool *parse, Format::Type *formatType) override;

private:
    SeriesType m_type = Linear;
    double m_start = 0.0;
    double m_step = 0.0;
    int m_steps = 0; // to the last written member
};
}
