// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Number.h"

#include <QDate>

namespace Orvanta::Abacon::Functions
{
/**
 * How banks count days: 0 American months of 30 days, 1 as they are, 2 real days over 360,
 * 3 real days over 365, 4 European months of 30 days.
 */
class DayCount
{
public:
    explicit DayCount(int basis) : m_basis(basis) { }

    bool isValid() const { return m_basis >= 0 && m_basis <= 4; }
    int basis() const { return m_basis; }

    int days(const QDate &start, const QDate &end) const;
    /// How many days a year has that begins at `start`.
    Number daysInYear(const QDate &start) const;
    Number yearFraction(const QDate &start, const QDate &end) const;

    static int american30(QDate start, QDate end);
    static int european30(const QDate &start, const QDate &end);

private:
    int m_basis;
};
}
