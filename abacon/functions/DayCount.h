// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Number.h"

#include <QDate>

namespace Orvanta::Abacon::Functions
{
/// The days between two dates by the American rule for months of 30 days.
int days360(const QDate &start, const QDate &end);

/**
 * How the functions in cells count days, by the bases of FinancialMath.h.
 *
 * Around the end of February they give what other spreadsheets give, which differs from the common helpers.
 */
class DayCount
{
public:
    explicit DayCount(int basis)
        : m_basis(basis) { }

    bool isValid() const { return m_basis >= 0 && m_basis <= 4; }
    int basis() const { return m_basis; }

    int days(const QDate &start, const QDate &end) const;
    /// How many days a year has that begins at `start`.
    Number daysInYear(const QDate &start) const;
    Number yearFraction(const QDate &start, const QDate &end) const;

private:
    int m_basis;
};
}
