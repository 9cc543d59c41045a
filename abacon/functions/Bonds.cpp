// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Tables.h"

#include "DayCount.h"
#include "RootFinder.h"

#include <cmath>

namespace Orvanta::Abacon::Functions
{
/// Payments of interest in a year.
static bool isFrequency(int frequency)
{
    return frequency == 1 || frequency == 2 || frequency == 4;
}

static bool isAtEndOfMonth(const QDate &date)
{
    return date.day() == date.daysInMonth();
}

/// A bond that pays at the end of a month does so at the end of the others, too.
static QDate paymentDate(const QDate &known, int months, bool paysAtEndOfMonth)
{
    // addMonths() cuts the day down where the month is shorter: 31 August less six months is 28
    // February. Six months on from there is 28 August, which the next line moves to the 31st.
    const QDate date = known.addMonths(months);
    return paysAtEndOfMonth ? QDate(date.year(), date.month(), date.daysInMonth()) : date;
}

namespace
{
/**
 * The dates at which a bond pays its interest, counted back from its maturity, and the days around a settlement.
 */
class Coupons
{
public:
    // Finds the payments around the settlement by counting back from the maturity. With a maturity
    // on 15 November 2030, two payments a year and a settlement on 20 January 2030, 15 May 2030 is
    // still later than the settlement and 15 November 2029 is not: number is 2, and these two are
    // next and previous. Invalid input leaves number at 0 and both dates null, so ask isValid()
    // first.
    Coupons(const QDate &settlement, const QDate &maturity, int frequency, std::optional<int> basis)
        : m_count(basis.value_or(0))
        , m_settlement(settlement)
        , m_maturity(maturity)
        , m_frequency(frequency)
    {
        m_isValid = m_count.isValid() && isFrequency(frequency) && settlement < maturity;
        if (!m_isValid)
            return;
        // The settlement lies before the maturity, so this runs at least once and date(number - 1)
        // exists. Afterwards previous <= settlement < next: a settlement on a payment day belongs
        // to the period that begins there.
        while (date(number) > settlement)
            ++number;
        previous = date(number);
        next = date(number - 1);
    }

    bool isValid() const { return m_isValid; }
    int frequency() const { return m_frequency; }

    Number daysBefore() const { return m_count.days(previous, m_settlement); }
    // With months of 30 days this is the remainder of the nominal period, so that both parts add
    // up to days(); other bases count the calendar's days.
    Number daysAfter() const { return isBy30Days() ? days() - daysBefore() : Number(m_settlement.daysTo(next)); }
    Number days() const { return m_count.basis() == 1 ? Number(previous.daysTo(next)) : m_count.daysInYear(previous) / m_frequency; }

    /// Until the maturity, in periods of interest. By months of 30 days they are those of YEARFRAC, which may end on a 31st.
    Number periodsLeft() const
    {
        // The whole periods after the next payment plus the unexpired part of the current one:
        // number 3 with 45 of 180 days left gives 2.25.
        return isBy30Days() ? m_count.yearFraction(m_settlement, m_maturity) * m_frequency : number - 1 + daysAfter() / days();
    }

    /// Payments still to come.
    int number = 0;
    QDate previous;
    QDate next;

private:
    bool isBy30Days() const { return m_count.basis() == 0 || m_count.basis() == 4; }
    // Counted from the maturity each time, not from the neighbouring date: a maturity on 30 August
    // gives 28 February and then 30 August again, where a chain of steps would stay on the 28th.
    QDate date(int beforeMaturity) const { return paymentDate(m_maturity, -beforeMaturity * 12 / m_frequency, isAtEndOfMonth(m_maturity)); }

    DayCount m_count;
    QDate m_settlement;
    QDate m_maturity;
    int m_frequency;
    bool m_isValid;
};
}

// Coupon dates

static Value daysBefore(QDate settlement, QDate maturity, int frequency, std::optional<int> basis)
{
    const Coupons coupons(settlement, maturity, frequency, basis);
    return coupons.isValid() ? Value(coupons.daysBefore()) : Value::errorNUM();
}

static Value daysOfPeriod(QDate settlement, QDate maturity, int frequency, std::optional<int> basis)
{
    const Coupons coupons(settlement, maturity, frequency, basis);
    return coupons.isValid() ? Value(coupons.days()) : Value::errorNUM();
}

static Value daysAfter(QDate settlement, QDate maturity, int frequency, std::optional<int> basis)
{
    const Coupons coupons(settlement, maturity, frequency, basis);
    return coupons.isValid() ? Value(coupons.daysAfter()) : Value::errorNUM();
}

static Value nextDate(const Call &call, QDate settlement, QDate maturity, int frequency, std::optional<int> basis)
{
    const Coupons coupons(settlement, maturity, frequency, basis);
    return coupons.isValid() ? Value(coupons.next, call.settings()) : Value::errorNUM();
}

static Value previousDate(const Call &call, QDate settlement, QDate maturity, int frequency, std::optional<int> basis)
{
    const Coupons coupons(settlement, maturity, frequency, basis);
    return coupons.isValid() ? Value(coupons.previous, call.settings()) : Value::errorNUM();
}

static Value couponCount(QDate settlement, QDate maturity, int frequency, std::optional<int> basis)
{
    const Coupons coupons(settlement, maturity, frequency, basis);
    return coupons.isValid() ? Value(coupons.number) : Value::errorNUM();
}

// Bonds with regular interest; prices are for 100 of the nominal value

static Number priceOf(const Coupons &coupons, Number rate, Number yield, Number redemption)
{
    // Discounts all payments to the settlement and takes off the interest accrued since the
    // previous one. With rate and yield at 5 %, two payments a year, two left and a settlement on
    // a payment day, coupon is 2.5, rest 1 and growth 1.025: 100 / 1.050625 + 2.5 / 1.025 + 2.5 /
    // 1.050625 = 100.
    const Number coupon = 100.0 * rate / coupons.frequency();
    const Number rest = coupons.daysAfter() / coupons.days();
    const Number accrued = coupon * coupons.daysBefore() / coupons.days();
    const Number growth = 1.0 + yield / coupons.frequency();
    // With one payment left the interest is simple: rest scales the yield instead of being an
    // exponent.
    if (coupons.number == 1)
        return (redemption + coupon) / (1.0 + rest * yield / coupons.frequency()) - accrued;
    Number price = redemption / std::pow(growth, coupons.number - 1.0 + rest) - accrued;
    for (int i = 0; i < coupons.number; ++i)
        price += coupon / std::pow(growth, i + rest);
    return price;
}

static Value price(QDate settlement, QDate maturity, Number rate, Number yield, Number redemption, int frequency, std::optional<int> basis)
{
    const Coupons coupons(settlement, maturity, frequency, basis);
    return coupons.isValid() && rate >= 0.0 && yield >= 0.0 && redemption > 0.0 ? Value(priceOf(coupons, rate, yield, redemption)) : Value::errorNUM();
}

static Value yield(QDate settlement, QDate maturity, Number rate, Number price, Number redemption, int frequency, std::optional<int> basis)
{
    const Coupons coupons(settlement, maturity, frequency, basis);
    if (!coupons.isValid() || rate < 0.0 || price <= 0.0 || redemption <= 0.0)
        return Value::errorNUM();
    // Seeks the yield whose price is the given one. It calls priceOf(), as price() would refuse
    // the negative yields that a very high price needs. A rate below 1 % is replaced by 1 % for
    // the finder's second argument.
    return Value(root([&](Number yield) { return priceOf(coupons, rate, yield, redemption) - price; }, qMax(rate, 0.01)));
}

static Value duration(QDate settlement, QDate maturity, Number rate, Number yield, int frequency, std::optional<int> basis)
{
    const Coupons coupons(settlement, maturity, frequency, basis);
    if (!coupons.isValid() || rate < 0.0 || yield < 0.0)
        return Value::errorNUM();
    const Number growth = 1.0 + yield / frequency;
    Number weighted = 0.0;
    Number total = 0.0;
    // Runs backwards from the maturity: i = 0 is the last payment, which also brings the nominal
    // 100, and each further one lies a period earlier.
    for (int i = 0; i < coupons.number; ++i) {
        const Number time = coupons.periodsLeft() - i;
        const Number payment = (100.0 * rate / frequency + (i == 0 ? 100.0 : 0.0)) / std::pow(growth, time);
        weighted += time * payment;
        total += payment;
    }
    // The weighted mean is in periods; dividing by the frequency makes it years.
    return Value(weighted / total / frequency);
}

static Value modifiedDuration(const Call &call, QDate settlement, QDate maturity, Number rate, Number yield, int frequency, std::optional<int> basis)
{
    return call.calc->div(duration(settlement, maturity, rate, yield, frequency, basis), 1.0 + yield / frequency);
}

// An odd first or last period of interest

namespace
{
/**
 * An odd period is measured in usual ones, which are counted from its regular end: back from the first
 * payment of interest, or on from the last.
 */
class OddPeriod
{
public:
    // Negative months count back from the regular end, positive ones on from it. With 0 the loop
    // in periods() might not end, so callers check the frequency before they derive the months.
    OddPeriod(const QDate &regularEnd, int months, bool paysAtEndOfMonth, std::optional<int> basis)
        : m_count(basis.value_or(0)), m_regularEnd(regularEnd), m_months(months), m_paysAtEndOfMonth(paysAtEndOfMonth) { }

    /// How many usual periods lie between two dates.
    Number periods(const QDate &from, const QDate &to) const
    {
        // Adds up, for each usual period, the share of it that lies between the two dates. Going
        // back from 15 November by 6 months at a time, with months of 30 days, a range from 15
        // February to 15 November gives 180 / 180 and then 90 / 180, together 1.5.
        Number sum = 0.0;
        for (int i = 0;; ++i) {
            const QDate near = paymentDate(m_regularEnd, i * m_months, m_paysAtEndOfMonth);
            const QDate far = paymentDate(m_regularEnd, (i + 1) * m_months, m_paysAtEndOfMonth);
            const QDate start = qMax(from, qMin(near, far));
            const QDate end = qMin(to, qMax(near, far));
            const Number length = m_count.basis() == 1 ? Number(std::abs(near.daysTo(far))) : m_count.daysInYear(near) * std::abs(m_months) / 12.0;
            if (start < end)
                sum += m_count.days(start, end) / length;
            // Stops at the period that reaches the far end of the range. Days beyond the regular
            // end are not counted, so the range must not cross it.
            if (m_months < 0 ? far <= from : far >= to)
                return sum;
        }
    }

private:
    DayCount m_count;
    QDate m_regularEnd;
    int m_months;
    bool m_paysAtEndOfMonth;
};
}

static Value oddFirstPrice(QDate settlement, QDate maturity, QDate issue, QDate first, Number rate, Number yield, Number redemption, int frequency, std::optional<int> basis)
{
    // The first payment serves as settlement here, so number counts the regular payments after it,
    // and isValid() covers the frequency and the order of both dates.
    const Coupons later(first, maturity, frequency, basis);
    if (!later.isValid() || !(issue < settlement && settlement < first) || rate < 0.0 || yield < 0.0)
        return Value::errorNUM();
    const OddPeriod odd(first, -12 / frequency, isAtEndOfMonth(maturity), basis);
    const Number coupon = 100.0 * rate / frequency;
    const Number growth = 1.0 + yield / frequency;
    const Number untilFirst = odd.periods(settlement, first);
    // An odd period of 1.5 usual ones pays 1.5 coupons; the interest from issue to settlement is
    // taken off.
    Number price = coupon * odd.periods(issue, first) / std::pow(growth, untilFirst) - coupon * odd.periods(issue, settlement);
    for (int i = 1; i <= later.number; ++i)
        price += coupon / std::pow(growth, untilFirst + i);
    return Value(price + redemption / std::pow(growth, untilFirst + later.number));
}

static Value oddFirstYield(QDate settlement, QDate maturity, QDate issue, QDate first, Number rate, Number price, Number redemption, int frequency, std::optional<int> basis)
{
    const auto priceFor = [&](Number yield) { return oddFirstPrice(settlement, maturity, issue, first, rate, yield, redemption, frequency, basis); };
    // For yields from 0 up, a refusal depends on the other arguments alone, so one trial is enough
    // before asFloat() is used below.
    if (priceFor(0.0).isError())
        return priceFor(0.0);
    // The finder may try negative yields, which oddFirstPrice() refuses; they are priced like 0
    // instead.
    return Value(root([&](Number yield) { return priceFor(qMax(0.0, yield)).asFloat() - price; }, qMax(rate, 0.01)));
}

static Value oddLastPrice(QDate settlement, QDate maturity, QDate last, Number rate, Number yield, Number redemption, int frequency, std::optional<int> basis)
{
    if (!isFrequency(frequency) || !(last < settlement && settlement < maturity) || rate < 0.0 || yield < 0.0)
        return Value::errorNUM();
    const OddPeriod odd(last, 12 / frequency, isAtEndOfMonth(last), basis);
    const Number coupon = 100.0 * rate / frequency;
    const Number paid = redemption + coupon * odd.periods(last, maturity);
    // One payment is left, discounted by simple interest. With a redemption of 100, a coupon of 3,
    // half a period gone and one to come, paid is 104.5; at a yield of 6 % and two payments a year
    // the price is 104.5 / 1.03 - 1.5 = 99.96.
    return Value(paid / (1.0 + yield / frequency * odd.periods(settlement, maturity)) - coupon * odd.periods(last, settlement));
}

static Value oddLastYield(QDate settlement, QDate maturity, QDate last, Number rate, Number price, Number redemption, int frequency, std::optional<int> basis)
{
    if (!isFrequency(frequency) || !(last < settlement && settlement < maturity) || rate < 0.0 || price <= 0.0)
        return Value::errorNUM();
    const OddPeriod odd(last, 12 / frequency, isAtEndOfMonth(last), basis);
    const Number coupon = 100.0 * rate / frequency;
    const Number paid = redemption + coupon * odd.periods(last, maturity);
    const Number invested = price + coupon * odd.periods(last, settlement);
    // The formula of oddLastPrice() solved for the yield; simple interest needs no root finder.
    return Value((paid / invested - 1.0) * frequency / odd.periods(settlement, maturity));
}

// Interest paid at maturity, or none

/// The part of a year between two dates; not a number when they are the wrong way round.
static Number years(const QDate &start, const QDate &end, std::optional<int> basis)
{
    const DayCount count(basis.value_or(0));
    return count.isValid() && start <= end ? count.yearFraction(start, end) : notANumber;
}

// The second date and the last flag have no influence: interest runs from issue to settlement in
// any case.
static Number accruedInterest(QDate issue, QDate, QDate settlement, Number rate, std::optional<Number> nominal, int frequency, std::optional<int> basis, std::optional<bool>)
{
    if (frequency != 1 && frequency != 2 && frequency != 4)
        return notANumber;
    return nominal.value_or(1000.0) * rate * years(issue, settlement, basis);
}

static Number accruedAtMaturity(QDate issue, QDate settlement, Number rate, std::optional<Number> nominal, std::optional<int> basis)
{
    return nominal.value_or(1000.0) * rate * years(issue, settlement, basis);
}

// Dates in the wrong order or an invalid basis make years() not a number, and the arithmetic
// carries that into the result without a check here. A price of 96 for 100 in half a year gives
// 0.04 / 0.5 = 8 %.
static Number discount(QDate settlement, QDate maturity, Number price, Number redemption, std::optional<int> basis)
{
    return (1.0 - price / redemption) / years(settlement, maturity, basis);
}

// Relates the gain to the money invested: 96 growing to 100 in half a year gives 8.33 %, where
// discount() gives 8 %. YIELDDISC uses it with the price as investment.
static Number interestRate(QDate settlement, QDate maturity, Number investment, Number redemption, std::optional<int> basis)
{
    return (redemption / investment - 1.0) / years(settlement, maturity, basis);
}

static Number received(QDate settlement, QDate maturity, Number investment, Number discount, std::optional<int> basis)
{
    return investment / (1.0 - discount * years(settlement, maturity, basis));
}

static Number discountedPrice(QDate settlement, QDate maturity, Number discount, Number redemption, std::optional<int> basis)
{
    return redemption * (1.0 - discount * years(settlement, maturity, basis));
}

static Number priceAtMaturity(QDate settlement, QDate maturity, QDate issue, Number rate, Number yield, std::optional<int> basis)
{
    const Number paid = 100.0 * (1.0 + rate * years(issue, maturity, basis));
    return paid / (1.0 + yield * years(settlement, maturity, basis)) - 100.0 * rate * years(issue, settlement, basis);
}

static Number yieldAtMaturity(QDate settlement, QDate maturity, QDate issue, Number rate, Number price, std::optional<int> basis)
{
    const Number paid = 1.0 + rate * years(issue, maturity, basis);
    // The formula of priceAtMaturity() solved for the yield, per 1 of the nominal value, hence
    // price / 100.
    return (paid / (price / 100.0 + rate * years(issue, settlement, basis)) - 1.0) / years(settlement, maturity, basis);
}

// Treasury bills run for a year at most

static Number billDays(const QDate &settlement, const QDate &maturity)
{
    return settlement < maturity && maturity <= settlement.addYears(1) ? Number(settlement.daysTo(maturity)) : notANumber;
}

static Number billPrice(QDate settlement, QDate maturity, Number discount)
{
    return 100.0 * (1.0 - discount * billDays(settlement, maturity) / 360.0);
}

static Number billYield(QDate settlement, QDate maturity, Number price)
{
    return (100.0 - price) / price * 360.0 / billDays(settlement, maturity);
}

/// The yield of a bond that pays twice a year and brings as much.
static Number billEquivalent(QDate settlement, QDate maturity, Number discount)
{
    const Number days = billDays(settlement, maturity);
    // Up to half a year simple interest on the price is enough: 90 days at a discount of 4 % give
    // 14.6 / 356.4 = 4.10 %. Days that are not a number fail this comparison and pass through the
    // formula below.
    if (days <= 182.0)
        return 365.0 * discount / (360.0 - discount * days);
    const Number price = 1.0 - discount * days / 360.0;
    const Number year = days / (days == 366.0 ? 366.0 : 365.0);
    // Solves price * (1 + y / 2) * (1 + y * (year - 1 / 2)) = 1 for y: interest for half a year,
    // then for the rest. From 183 days on, 2 * year - 1 is at least 1 / 365, so the divisor is not
    // 0.
    return 2.0 * (std::sqrt(year * year - (2.0 * year - 1.0) * (1.0 - 1.0 / price)) - year) / (2.0 * year - 1.0);
}

// Depreciation by French rules

static Number linearDepreciation(Number cost, QDate purchase, QDate firstEnd, Number salvage, int period, Number rate, std::optional<int> basis)
{
    // A purchase that is not before the end of the first period counts as a whole year.
    const Number first = cost * rate * (purchase < firstEnd ? years(purchase, firstEnd, basis) : 1.0);
    const Number full = cost * rate;
    const Number rest = cost - salvage - first;
    const int fullPeriods = int(rest / full);
    if (period == 0)
        return first;
    // With a cost of 1000, a salvage value of 50, a rate of 20 % and half a first year, first is
    // 100, full 200 and rest 850: periods 1 to 4 get 200, period 5 the last 50 and later ones 0.
    // qMax() covers a first period that already exceeds what may be written off.
    return period <= fullPeriods ? full : (period == fullPeriods + 1 ? qMax(0.0, rest - full * fullPeriods) : 0.0);
}

static Number degressiveDepreciation(Number cost, QDate purchase, QDate firstEnd, Number salvage, int period, Number rate, std::optional<int> basis)
{
    if (period > mostSteps)
        return notANumber;
    const Number life = 1.0 / rate;
    // A rate of 20 % means a life of 5 years, so the factor is 2 and the rate becomes 40 %.
    rate *= life < 3.0 ? 1.0 : (life < 5.0 ? 1.5 : (life <= 6.0 ? 2.0 : 2.5));
    Number depreciation = std::round(cost * rate * (purchase < firstEnd ? years(purchase, firstEnd, basis) : 1.0));
    cost -= depreciation;
    Number rest = cost - salvage;
    // From here cost is the remaining book value. A cost of 1000 at 40 %, with a salvage value of
    // 100 and half a first year, loses 200 at first, then 320, 192, 115 and 69, which leaves 104.
    for (int i = 0; i < period; ++i) {
        depreciation = std::round(cost * rate);
        rest -= depreciation;
        // The period in which rest falls below 0 gets half of the book value instead, in that
        // example 52 rather than 42, and later periods get 0.
        if (rest < 0.0)
            return period - i <= 1 ? std::round(cost * 0.5) : 0.0;
        cost -= depreciation;
    }
    return depreciation;
}

Table bondFunctions()
{
    return {
        entry<accruedInterest>("ACCRINT"),
        entry<accruedAtMaturity>("ACCRINTM"),
        entry<degressiveDepreciation>("AMORDEGRC"),
        entry<linearDepreciation>("AMORLINC"),
        entry<daysBefore>("COUPDAYBS"),
        entry<daysOfPeriod>("COUPDAYS"),
        entry<daysAfter>("COUPDAYSNC"),
        entry<nextDate>("COUPNCD"),
        entry<couponCount>("COUPNUM"),
        entry<previousDate>("COUPPCD"),
        entry<discount>("DISC"),
        entry<duration>("DURATION"),
        entry<interestRate>("INTRATE"),
        entry<modifiedDuration>("MDURATION"),
        entry<oddFirstPrice>("ODDFPRICE"),
        entry<oddFirstYield>("ODDFYIELD"),
        entry<oddLastPrice>("ODDLPRICE"),
        entry<oddLastYield>("ODDLYIELD"),
        entry<price>("PRICE"),
        entry<discountedPrice>("PRICEDISC"),
        entry<priceAtMaturity>("PRICEMAT"),
        entry<received>("RECEIVED"),
        entry<billEquivalent>("TBILLEQ"),
        entry<billPrice>("TBILLPRICE"),
        entry<billYield>("TBILLYIELD"),
        entry<yield>("YIELD"),
        entry<interestRate>("YIELDDISC"),
        entry<yieldAtMaturity>("YIELDMAT"),
    };
}
}
