// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Tables.h"

#include "FinancialMath.h"
#include "RootFinder.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace Orvanta::Abacon::Functions
{
// Loans and savings. Money paid out is negative, money received positive.

/// What one payment in each period grows to.
static Number growthOfPayments(Number rate, Number periods, bool inAdvance)
{
    // The quotient below would be 0/0 without interest; its limit is one unit for each period.
    if (rate == 0.0)
        return periods;
    // This is ((1 + rate)^periods - 1) / rate, written with expm1 and log1p because subtracting 1
    // from a power close to 1 loses digits at small rates. At 0.1 over 2 periods it is 0.21 / 0.1
    // = 2.1; in advance each payment earns one period more, so 2.31.
    return std::expm1(periods * std::log1p(rate)) / rate * (inAdvance ? 1.0 + rate : 1.0);
}

// The equation that the loan functions share: present and payments, grown to the end, plus the
// future value make zero. With rate 0.1, 2 periods and payments of -100 it gives 210. The
// functions below solve it for another term, so a change of sign or timing here must be made there
// too.
static Amount futureValue(Number rate, Number periods, Number payment, std::optional<Number> present, std::optional<bool> inAdvance)
{
    return -present.value_or(0.0) * std::pow(1.0 + rate, periods) - payment * growthOfPayments(rate, periods, inAdvance.value_or(false));
}

/// What one payment in each period is worth before the first; unlike what they grow to, never beyond all numbers.
static Number worthOfPayments(Number rate, Number periods, bool inAdvance)
{
    if (rate == 0.0)
        return periods;
    // This is (1 - (1 + rate)^-periods) / rate. At 0.1 over 2 periods it is 0.173554 / 0.1 =
    // 1.73554.
    return -std::expm1(-periods * std::log1p(rate)) / rate * (inAdvance ? 1.0 + rate : 1.0);
}

// Solves the equation of futureValue for the present by discounting both the future value and the
// payments to the start.
static Amount presentValue(Number rate, Number periods, Number payment, std::optional<Number> future, std::optional<bool> inAdvance)
{
    return -future.value_or(0.0) * std::pow(1.0 + rate, -periods) - payment * worthOfPayments(rate, periods, inAdvance.value_or(false));
}

// Solves the same equation for the payment. Discounting to the start keeps long loans finite: at a
// positive rate the power goes to zero, and the payment approaches the bare interest on the
// present.
static Amount payment(Number rate, Number periods, Number present, std::optional<Number> future, std::optional<bool> inAdvance)
{
    return -(present + future.value_or(0.0) * std::pow(1.0 + rate, -periods)) / worthOfPayments(rate, periods, inAdvance.value_or(false));
}

static Number periods(Number rate, Number payment, Number present, std::optional<Number> future, std::optional<bool> inAdvance)
{
    // Without interest the amounts just add up: 1000 paid back by -100 each takes 10 periods. The
    // formula below would divide by zero.
    if (rate == 0.0)
        return -(present + future.value_or(0.0)) / payment;
    // With perpetual = payment / rate the equation becomes (1 + rate)^n = (perpetual - future) /
    // (present + perpetual), and the logarithm yields n. For rate 0.1, payment -100 and present
    // 173.55 this is -1000 / -826.45 = 1.21, so 2 periods.
    const Number perpetual = payment * (inAdvance.value_or(false) ? 1.0 + rate : 1.0) / rate;
    // If the payment just covers the interest, as -100 does for 1000 at 0.1, the divisor is zero
    // and no finite count comes out.
    return std::log((perpetual - future.value_or(0.0)) / (present + perpetual)) / std::log1p(rate);
}

static Rate rate(Number periods, Number payment, Number present, std::optional<Number> future, std::optional<bool> inAdvance, std::optional<Number> guess)
{
    // The equation has no general closed form for the rate, so the root of its difference from the
    // wanted future value is searched, with 0.1 as the guess if none is given.
    return root([&](Number rate) { return futureValue(rate, periods, payment, present, inAdvance) - future.value_or(0.0); }, guess.value_or(0.1));
}

/// The interest in one of the equal payments.
static Amount interestPart(Number rate, Number period, Number periods, Number present, std::optional<Number> future, std::optional<bool> inAdvance)
{
    const bool advance = inAdvance.value_or(false);
    // Periods count from 1 and may be fractional, so anything below periods + 1 is accepted, such
    // as 12.5 of 12.
    if (period < 1.0 || period >= periods + 1.0)
        return notANumber;
    // A first payment in advance is made before any interest has accrued.
    if (advance && period == 1.0)
        return 0.0;
    const Number amount = payment(rate, periods, present, future, advance);
    // The balance after the earlier payments carries the interest. It is negative for a loan, and
    // so is the result: 1000 at 0.1 over 2 periods has payments of -576.19, with interest of -100
    // and then -52.38.
    const Number interest = futureValue(rate, period - 1.0, amount, present, advance) * rate;
    // In advance, the balance already contains the interest of the period just ended, so that
    // factor is taken out again. In the example above the payment is -523.81, which leaves 476.19
    // owed and -47.62 as interest in period 2.
    return advance ? interest / (1.0 + rate) : interest;
}

// What the interest leaves of the payment, so both parts add up to it by construction: -476.19 and
// -523.81 in the example of interestPart, together -1000. The range of the period is checked there
// alone.
static Amount principalPart(Number rate, Number period, Number periods, Number present, std::optional<Number> future, std::optional<bool> inAdvance)
{
    return payment(rate, periods, present, future, inAdvance) - interestPart(rate, period, periods, present, future, inAdvance);
}

// The part is a template argument, so interest and principal share one check and one loop, and
// each instance is a plain function that the table can hold.
template<Amount (*part)(Number, Number, Number, Number, std::optional<Number>, std::optional<bool>)>
static Amount cumulated(Number rate, int periods, Number present, int first, int last, bool inAdvance)
{
    // The order matters: once first >= 1 and last >= first hold, last - first can't overflow. Its
    // limit bounds the loop.
    if (rate <= 0.0 || periods < 1 || present <= 0.0 || first < 1 || last < first || last > periods || last - first > mostSteps)
        return notANumber;
    Number sum = 0.0;
    for (int step = 0; step <= last - first; ++step)
        sum += part(rate, Number(first) + step, periods, present, std::nullopt, inAdvance);
    return sum;
}

/// The interest of a loan that is paid back in equal parts.
static Number interestOfEqualParts(Number rate, Number period, Number periods, Number present)
{
    // The principal falls by the same amount each period, and period 0 still bears interest on all
    // of it. For 1200 at 0.01 over 12 periods, period 3 gives 12 * (0.25 - 1) = -9.
    return present * rate * (period / periods - 1.0);
}

static Rate growthRate(Number periods, Number present, Number future)
{
    // The constant rate that leads from present to future: 100 to 121 in 2 periods gives 0.1.
    return std::pow(future / present, 1.0 / periods) - 1.0;
}

static Number growthPeriods(Number rate, Number present, Number future)
{
    // The inverse of growthRate: log(1.21) / log(1.1) = 2. A rate of zero would make the divisor
    // zero.
    return rate > 0.0 ? std::log(future / present) / std::log1p(rate) : notANumber;
}

static Rate effectiveRate(Number nominal, int periods)
{
    // Divides the nominal rate among the periods and compounds it: 0.2 in 2 periods becomes 1.1^2
    // - 1 = 0.21. Its counterpart nominalRate leads from 0.21 back to 0.2.
    return nominal > 0.0 && periods >= 1 ? pow1pm1(nominal / periods, periods) : notANumber;
}

static Rate nominalRate(Number effective, int periods)
{
    return effective > 0.0 && periods >= 1 ? periods * std::expm1(std::log1p(effective) / periods) : notANumber;
}

static Number futureOfSchedule(Number present, Numbers rates)
{
    // The parameter is the running value: 100 with rates 0.1 and 0.2 becomes 132. No rates leave
    // it unchanged.
    for (Number rate : rates)
        present *= 1.0 + rate;
    return present;
}

// Series of payments

static Number discounted(Number rate, const Numbers &payments)
{
    Number sum = 0.0;
    // The first payment isn't discounted, so -100 and 110 at 0.1 make zero. Callers that count
    // differently have to correct for it.
    for (std::size_t i = 0; i < payments.size(); ++i)
        sum += payments[i] / std::pow(1.0 + rate, Number(i));
    return sum;
}

// The ranges are joined in their given order, as the place in the whole series decides how far a
// payment is discounted.
static Amount netPresentValue(Number rate, QVector<Numbers> ranges)
{
    Numbers payments;
    for (const Numbers &range : ranges)
        payments.insert(payments.end(), range.begin(), range.end());
    // Here the first payment comes at the end of the first period, one later than in discounted: a
    // single 110 at 0.1 is worth 100.
    return discounted(rate, payments) / (1.0 + rate);
}

// Payments of one sign never sum to zero at a rate above -1, so there is no internal rate to find.
// Zeros count for neither sign, and an empty series fails.
static bool hasBothSigns(const Numbers &payments)
{
    const auto isPositive = [](Number payment) { return payment > 0.0; };
    const auto isNegative = [](Number payment) { return payment < 0.0; };
    return std::any_of(payments.begin(), payments.end(), isPositive) && std::any_of(payments.begin(), payments.end(), isNegative);
}

static Rate internalRate(Numbers payments, std::optional<Number> guess)
{
    return hasBothSigns(payments) ? root([&](Number rate) { return discounted(rate, payments); }, guess.value_or(0.1)) : notANumber;
}

static Value modifiedInternalRate(const Call &call, Numbers payments, Number financing, Number reinvestment)
{
    if (!hasBothSigns(payments))
        return Value::errorDIV0();
    Numbers income = payments;
    Numbers expenses = payments;
    // Each payment is set to zero in the copy where it doesn't belong rather than removed, since
    // its index is its time.
    for (std::size_t i = 0; i < payments.size(); ++i)
        (payments[i] > 0.0 ? expenses[i] : income[i]) = 0.0;
    // Both signs occur, so there are at least two payments and this is at least 1.
    const Number periods = Number(payments.size()) - 1.0;
    // Income is discounted to the first payment and then grown to the last. For -100, 50 and 66,
    // both rates being 0.1, that is 55 + 66 = 121, and the result sqrt(121 / 100) - 1 = 0.1.
    const Number future = discounted(reinvestment, income) * std::pow(1.0 + reinvestment, periods);
    return toValue(call, Rate(std::pow(-future / discounted(financing, expenses), 1.0 / periods) - 1.0));
}

// Time is counted in years of 365 days from the first date in the list, which needn't be the
// earliest. There must be a date for each payment.
static Number discountedByDate(Number rate, const Numbers &payments, const Numbers &dates)
{
    Number sum = 0.0;
    for (std::size_t i = 0; i < payments.size(); ++i)
        sum += payments[i] / std::pow(1.0 + rate, (dates[i] - dates[0]) / 365.0);
    return sum;
}

static Value netPresentValueByDate(Number rate, Numbers payments, Numbers dates)
{
    return payments.size() != dates.size() || payments.empty() ? Value::errorVALUE() : Value(discountedByDate(rate, payments, dates));
}

static Value internalRateByDate(Numbers payments, Numbers dates, std::optional<Number> guess)
{
    if (payments.size() != dates.size() || payments.size() < 2)
        return Value::errorVALUE();
    // With equal dates every exponent is zero, the rate has no effect on the sum, and there is
    // nothing to search for.
    const bool isOneDay = std::all_of(dates.begin(), dates.end(), [&](Number date) { return date == dates.front(); }); // without interest
    if (!hasBothSigns(payments) || isOneDay)
        return Value::errorNUM();
    return Value(root([&](Number rate) { return discountedByDate(rate, payments, dates); }, guess.value_or(0.1)));
}

// Depreciation

static Amount straightLine(Number cost, Number salvage, Number life)
{
    return (cost - salvage) / life;
}

static Amount sumOfYears(Number cost, Number salvage, Number life, Number period)
{
    // The weights fall from life to 1 and are divided by their sum, life * (life + 1) / 2. For 900
    // over 5 years the first year gets 900 * 5 / 15 = 300, the last 60.
    return period < 1.0 || period > life ? notANumber : (cost - salvage) * (life - period + 1.0) * 2.0 / (life * (life + 1.0));
}

/// By a fixed rate, which is rounded to three decimals; the first year may be short.
static Amount decliningBalance(Number cost, Number salvage, Number life, int period, std::optional<Number> months)
{
    const Number firstYear = months.value_or(12.0) / 12.0;
    // A period after the end of life is allowed, as it takes the months that a short first year
    // left over. The limit on period bounds the loop.
    if (cost < 0.0 || salvage < 0.0 || life <= 0.0 || period < 1 || period > life + 1.0 || period > mostSteps || firstYear <= 0.0 || firstYear > 1.0)
        return notANumber;
    // For cost 1000, salvage 100 and life 6 this is 0.318708, rounded to 0.319. The first full
    // year then loses 319 and the second 681 * 0.319 = 217.239.
    const Number rate = std::round((1.0 - std::pow(salvage / cost, 1.0 / life)) * 1000.0) / 1000.0;
    Number value = cost;
    Number depreciation = 0.0;
    for (int year = 1; year <= period; ++year) {
        // With 7 months the first year counts 7/12 and the one after the end of life 5/12; with 12
        // months that last one is zero.
        const Number part = year == 1 ? firstYear : (year > life ? 1.0 - firstYear : 1.0);
        depreciation = value * rate * part;
        value -= depreciation;
    }
    return depreciation;
}

/// The value left after some periods of double declining balance.
static Number decliningValue(Number cost, Number salvage, Number life, Number periods, Number factor)
{
    const Number rate = qMin(1.0, factor / life);
    // The value never falls below the salvage. Cost 1000, salvage 100 and life 5 give 600, 360,
    // 216, 129.6 and then 100 instead of 77.76.
    return qMax(salvage, rate >= 1.0 && periods > 0.0 ? 0.0 : cost * std::pow(1.0 - rate, periods));
}

static Amount doubleDecliningBalance(Number cost, Number salvage, Number life, Number period, std::optional<Number> factor)
{
    if (cost < 0.0 || salvage < 0.0 || period < 1.0 || period > life || factor.value_or(2.0) <= 0.0)
        return notANumber;
    // The loss in one period is the difference between the values at its two ends: 129.6 - 100 =
    // 29.6 for period 5 of that example.
    return qMax(0.0, decliningValue(cost, salvage, life, period - 1.0, factor.value_or(2.0)) - decliningValue(cost, salvage, life, period, factor.value_or(2.0)));
}

/// From `start` to `end`; as soon as equal parts of the rest are more, these are taken.
static Amount variableDecliningBalance(Number cost, Number salvage, Number life, Number start, Number end, std::optional<Number> factor, std::optional<bool> noSwitch)
{
    if (start < 0.0 || end < start || end > life || cost < 0.0 || salvage > cost || life > mostSteps)
        return notANumber;
    Number value = cost;
    Number sum = 0.0;
    // Runs from period 0 even if start is later, because the value at start depends on all
    // depreciation before it.
    for (Number period = 0.0; period < end; ++period) {
        Number depreciation = qMin(value * qMin(1.0, factor.value_or(2.0) / life), value - salvage);
        // For cost 1000, no salvage and life 5, 216 are left after three periods: declining would
        // take 86.4, equal parts 216 / 2 = 108, so 108 is taken. The divisor stays at least 1 in
        // the last piece of a fractional life.
        if (!noSwitch.value_or(false))
            depreciation = qMax(depreciation, (value - salvage) / qMax(1.0, life - period));
        depreciation = qMin(depreciation, value - salvage);
        // Only the overlap of this period with the wanted span counts: from 0.5 to 2 that is half
        // of 400 and all of 240, so 440. The value still drops by the whole depreciation.
        sum += depreciation * qMax(0.0, qMin(end, period + 1.0) - qMax(start, period));
        value -= depreciation;
    }
    return sum;
}

// Prices in fractions: 1.02 are 1 2/16 where a dollar has sixteenths

static Number fractionScale(int fraction)
{
    // The least power of ten that isn't below the fraction: 10 for 8 and for 10, 100 for 16. It
    // tells how many decimals the numerator takes. Callers must rule out fractions below 1 first.
    return std::pow(10.0, std::ceil(std::log10(Number(fraction))));
}

static Value fromFraction(Number price, int fraction)
{
    if (fraction < 1)
        return fraction < 0 ? Value::errorNUM() : Value::errorDIV0();
    // Truncation keeps the sign in the remainder, so -1.02 in sixteenths becomes -1 - 0.02 * 100 /
    // 16 = -1.125.
    const Number whole = std::trunc(price);
    return Value(whole + (price - whole) * fractionScale(fraction) / fraction);
}

static Value toFraction(Number price, int fraction)
{
    if (fraction < 1)
        return fraction < 0 ? Value::errorNUM() : Value::errorDIV0();
    const Number whole = std::trunc(price);
    // The inverse of fromFraction: 1.125 becomes 1 + 0.125 * 16 / 100 = 1.02.
    return Value(whole + (price - whole) * fraction / fractionScale(fraction));
}

/// Between the currencies that the euro replaced, by their fixed rates.
static Value convertEuro(Number amount, QString from, QString to, std::optional<bool> isExact, std::optional<int> digits)
{
    // The euro has to stay the first entry of the table, as the rounding below recognizes it by
    // its place.
    struct Currency {
        const char *code;
        Number perEuro;
        int decimals;
    };
    // clang-format off
    static const Currency currencies[] = {
        {"EUR", 1.0, 2},       {"ATS", 13.7603, 2}, {"BEF", 40.3399, 0},  {"CYP", 0.585274, 2}, {"DEM", 1.95583, 2}, {"EEK", 15.6466, 2}, {"ESP", 166.386, 0},
        {"FIM", 5.94573, 2},   {"FRF", 6.55957, 2}, {"GRD", 340.75, 0},   {"HRK", 7.5345, 2},   {"IEP", 0.787564, 2}, {"ITL", 1936.27, 0}, {"LTL", 3.4528, 2},
        {"LUF", 40.3399, 0},   {"LVL", 0.702804, 2}, {"MTL", 0.4293, 2},  {"NLG", 2.20371, 2},  {"PTE", 200.482, 0}, {"SIT", 239.64, 2},  {"SKK", 30.126, 2},
    };
    // clang-format on
    const auto find = [](const QString &code) {
        return std::find_if(std::begin(currencies), std::end(currencies), [&](const Currency &currency) { return code.toUpper() == currency.code; });
    };
    const Currency *source = find(from);
    const Currency *target = find(to);
    if (source == std::end(currencies) || target == std::end(currencies))
        return Value::errorVALUE();
    Number euros = amount / source->perEuro;
    // All conversions go through the euro, and digits round this intermediate amount: 100 DEM are
    // 51.1292 euros, with 3 digits 51.129. An amount that is in euros already isn't rounded.
    if (digits && source != std::begin(currencies))
        euros = std::round(euros * std::pow(10.0, *digits)) / std::pow(10.0, *digits);
    const Number result = euros * target->perEuro;
    const Number scale = std::pow(10.0, target->decimals);
    // An exact result skips just this last rounding to the decimals of the target; the one by
    // digits has still happened. 1 EUR gives 166 ESP, or exactly 166.386.
    return Value(isExact.value_or(false) ? result : std::round(result * scale) / scale);
}

// The functions above are static, so other files reach them through this table alone. The
// cumulated sums appear once for each part.
Table financialFunctions()
{
    return {
        entry<cumulated<interestPart>>("CUMIPMT"),
        entry<cumulated<principalPart>>("CUMPRINC"),
        entry<decliningBalance>("DB"),
        entry<doubleDecliningBalance>("DDB"),
        entry<fromFraction>("DOLLARDE"),
        entry<toFraction>("DOLLARFR"),
        entry<effectiveRate>("EFFECT"),
        entry<convertEuro>("EUROCONVERT"),
        entry<futureValue>("FV"),
        entry<futureOfSchedule>("FVSCHEDULE"),
        entry<interestPart>("IPMT"),
        entry<internalRate>("IRR"),
        entry<interestOfEqualParts>("ISPMT"),
        entry<modifiedInternalRate>("MIRR"),
        entry<nominalRate>("NOMINAL"),
        entry<periods>("NPER"),
        entry<netPresentValue>("NPV"),
        entry<growthPeriods>("PDURATION"),
        entry<payment>("PMT"),
        entry<principalPart>("PPMT"),
        entry<presentValue>("PV"),
        entry<rate>("RATE"),
        entry<growthRate>("RRI"),
        entry<straightLine>("SLN"),
        entry<sumOfYears>("SYD"),
        entry<variableDecliningBalance>("VDB"),
        entry<internalRateByDate>("XIRR", CalculatesArrays),
        entry<netPresentValueByDate>("XNPV", CalculatesArrays),
    };
}
}
