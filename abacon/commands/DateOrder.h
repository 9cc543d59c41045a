// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

#include <optional>

namespace Orvanta::Abacon
{
class Localization;

/// In which order a column's dates name day, month and year. One of them tells it for all: "13/1/2024" says what "5/1/2024" means.
class DateOrder
{
public:
    explicit DateOrder(const Localization *locale);

    void look(const QString &date);
    /// The date as every locale reads it, with its month named; unchanged where it says the same anyway, or is no such date.
    QString readable(const QString &date) const;

private:
    enum Order {
        DayFirst = 1,
        MonthFirst = 2,
        YearFirst = 4,
    };
    struct Numbers;
    static std::optional<Numbers> numbersOf(const QString &date);

    int m_usual; ///< where nothing tells; 0: as typed dates are read
    int m_possible = DayFirst | MonthFirst; ///< of those that end with their year
};
}
