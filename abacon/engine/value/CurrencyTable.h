// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

namespace Orvanta::Abacon
{
/// Texts in UTF-8, country and name in English.
struct CurrencyEntry {
    const char *code;
    const char *country;
    const char *name;
    const char *symbol;
};

/// Entries from here on have three-letter codes and are listed by country.
constexpr int firstCurrencyCode = 29;
constexpr int unknownCurrency = 1;

int currencyCount();
/// The entry at `index`; for an index outside the table the one of no currency.
const CurrencyEntry &currencyEntry(int index);
}
