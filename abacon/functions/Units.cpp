// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Units.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace Orvanta::Abacon::Functions
{
namespace
{
// Converts a number between two units given as text, such as "km/h" and "mph", by way of constant
// tables. A name is looked up first as it stands and then as a prefix before a metric unit, which
// yields a kind, a size and a zero point. The number goes through the first unit of its kind, so a
// unit needs one size, and a temperature scale perhaps a zero, but no factor for each pair.
// Unknown names and units of different kinds give no result. The tables are constant, so calls
// share no changing state and may come in any order.
enum Kind {
    Mass,
    Length,
    Time,
    Pressure,
    Force,
    Energy,
    Power,
    Magnetism,
    Temperature,
    Volume,
    Area,
    Speed,
    Information,
};

struct Unit {
    const char *name;
    Kind kind;
    // Volumes count in litres, not cubic metres, so "m3" has the size 1000; masses count in grams.
    Number size; ///< in the first unit of its kind
    // Without this mark a prefix is refused: "kft" gives nothing, although "k" and "ft" are both
    // known.
    bool isMetric = false; ///< may have a prefix
    // The prefix factor is raised to this power before it meets the size: "cm3" is 1000 * 0.01^3 =
    // 0.001 litres.
    int power = 1; ///< of a prefix: a square kilometre is a million square metres
};

// In metres. Areas, volumes and speeds in the table are derived from these lengths, so a change
// here reaches them too.
constexpr Number inch = 0.0254;
constexpr Number foot = 12.0 * inch;
constexpr Number yard = 3.0 * foot;
constexpr Number mile = 1760.0 * yard;
constexpr Number nauticalMile = 1852.0;
constexpr Number point = inch / 72.0;
// The metres light covers in 31557600 seconds, the same year that "yr" stands for.
constexpr Number lightYear = 9460730472580800.0;
// In grams, as all masses.
constexpr Number pound = 453.59237;
constexpr Number ounce = pound / 16.0;
// The cubic inches come out in cubic metres; the factor 1000 turns them into about 3.785 litres.
constexpr Number gallon = 231.0 * inch * inch * inch * 1000.0; // in litres, as all volumes
constexpr Number imperialGallon = 4.54609;

// clang-format off
constexpr Unit units[] = {
    {"g", Mass, 1.0, true}, {"sg", Mass, 14593.9029372064}, {"lbm", Mass, pound}, {"u", Mass, 1.660538782e-24, true}, {"ozm", Mass, ounce},
    {"grain", Mass, pound / 7000.0}, {"cwt", Mass, 100.0 * pound}, {"shweight", Mass, 100.0 * pound}, {"lcwt", Mass, 112.0 * pound},
    {"uk_cwt", Mass, 112.0 * pound}, {"stone", Mass, 14.0 * pound}, {"ton", Mass, 2000.0 * pound}, {"uk_ton", Mass, 2240.0 * pound},
    {"LTON", Mass, 2240.0 * pound}, {"brton", Mass, 2240.0 * pound},

    {"m", Length, 1.0, true}, {"mi", Length, mile}, {"Nmi", Length, nauticalMile}, {"in", Length, inch}, {"ft", Length, foot}, {"yd", Length, yard},
    {"ang", Length, 1e-10, true}, {"Pica", Length, point}, {"Picapt", Length, point}, {"picapt", Length, point}, {"pica", Length, 12.0 * point}, {"ell", Length, 45.0 * inch},
    {"ly", Length, lightYear, true}, {"parsec", Length, 3.08567758128155e16, true}, {"pc", Length, 3.08567758128155e16, true},
    {"survey_mi", Length, 1609.347218694}, {"lightyear", Length, lightYear, true},

    {"sec", Time, 1.0, true}, {"s", Time, 1.0, true}, {"mn", Time, 60.0}, {"min", Time, 60.0}, {"hr", Time, 3600.0}, {"day", Time, 86400.0},
    {"d", Time, 86400.0}, {"yr", Time, 31557600.0},

    {"Pa", Pressure, 1.0, true}, {"p", Pressure, 1.0, true}, {"atm", Pressure, 101325.0, true}, {"at", Pressure, 101325.0, true},
    {"mmHg", Pressure, 101325.0 / 760.0, true}, {"Torr", Pressure, 101325.0 / 760.0}, {"psi", Pressure, 6894.75729316836},

    {"N", Force, 1.0, true}, {"dyn", Force, 1e-5, true}, {"dy", Force, 1e-5, true}, {"lbf", Force, 4.4482216152605}, {"pond", Force, 0.00980665, true},

    {"J", Energy, 1.0, true}, {"e", Energy, 1e-7, true}, {"c", Energy, 4.184, true}, {"cal", Energy, 4.1868, true}, {"eV", Energy, 1.602176487e-19, true},
    {"ev", Energy, 1.602176487e-19, true}, {"HPh", Energy, 2684519.53769617}, {"hh", Energy, 2684519.53769617}, {"Wh", Energy, 3600.0, true},
    {"wh", Energy, 3600.0, true}, {"flb", Energy, 1.3558179483314}, {"BTU", Energy, 1055.05585262}, {"btu", Energy, 1055.05585262},

    {"W", Power, 1.0, true}, {"w", Power, 1.0, true}, {"HP", Power, 745.69987158227}, {"h", Power, 745.69987158227}, {"PS", Power, 735.49875},

    {"T", Magnetism, 1.0, true}, {"ga", Magnetism, 1e-4, true},

    // In degrees of their own; the zeros stand below.
    {"K", Temperature, 1.0, true}, {"kel", Temperature, 1.0, true}, {"C", Temperature, 1.0}, {"cel", Temperature, 1.0}, {"F", Temperature, 5.0 / 9.0},
    {"fah", Temperature, 5.0 / 9.0}, {"Rank", Temperature, 5.0 / 9.0}, {"Reau", Temperature, 1.25},

    {"l", Volume, 1.0, true}, {"L", Volume, 1.0, true}, {"lt", Volume, 1.0, true}, {"tsp", Volume, gallon / 768.0}, {"tspm", Volume, 0.005},
    {"tbs", Volume, gallon / 256.0}, {"oz", Volume, gallon / 128.0}, {"cup", Volume, gallon / 16.0}, {"pt", Volume, gallon / 8.0},
    {"us_pt", Volume, gallon / 8.0}, {"uk_pt", Volume, imperialGallon / 8.0}, {"qt", Volume, gallon / 4.0}, {"uk_qt", Volume, imperialGallon / 4.0},
    {"gal", Volume, gallon}, {"uk_gal", Volume, imperialGallon}, {"m3", Volume, 1000.0, true, 3}, {"m^3", Volume, 1000.0, true, 3},
    {"ang3", Volume, 1e-27, true, 3}, {"ang^3", Volume, 1e-27, true, 3}, {"in3", Volume, 1000.0 * inch * inch * inch},
    {"in^3", Volume, 1000.0 * inch * inch * inch}, {"ft3", Volume, 1000.0 * foot * foot * foot}, {"ft^3", Volume, 1000.0 * foot * foot * foot},
    {"yd3", Volume, 1000.0 * yard * yard * yard}, {"yd^3", Volume, 1000.0 * yard * yard * yard}, {"mi3", Volume, 1000.0 * mile * mile * mile},
    {"mi^3", Volume, 1000.0 * mile * mile * mile}, {"barrel", Volume, 42.0 * gallon}, {"bushel", Volume, 35.23907016688},
    {"regton", Volume, 100000.0 * foot * foot * foot}, {"GRT", Volume, 100000.0 * foot * foot * foot}, {"MTON", Volume, 40000.0 * foot * foot * foot},

    {"m2", Area, 1.0, true, 2}, {"m^2", Area, 1.0, true, 2}, {"ar", Area, 100.0, true}, {"ha", Area, 10000.0}, {"uk_acre", Area, 4840.0 * yard * yard},
    {"us_acre", Area, 4046.87260987425}, {"in2", Area, inch * inch}, {"in^2", Area, inch * inch}, {"ft2", Area, foot * foot}, {"ft^2", Area, foot * foot},
    {"yd2", Area, yard * yard}, {"yd^2", Area, yard * yard}, {"mi2", Area, mile * mile}, {"mi^2", Area, mile * mile},
    {"Nmi2", Area, nauticalMile * nauticalMile}, {"Nmi^2", Area, nauticalMile * nauticalMile}, {"Morgen", Area, 2500.0},

    {"m/s", Speed, 1.0, true}, {"m/sec", Speed, 1.0, true}, {"m/h", Speed, 1.0 / 3600.0, true}, {"m/hr", Speed, 1.0 / 3600.0, true},
    {"mph", Speed, mile / 3600.0}, {"kn", Speed, nauticalMile / 3600.0}, {"admkn", Speed, 6080.0 * foot / 3600.0},

    {"bit", Information, 1.0, true}, {"byte", Information, 8.0, true},
};
// clang-format on

struct Prefix {
    const char *name;
    Number factor;
    // Such a prefix goes with units of information only: "kibyte" is 8 * 1024 = 8192 bits, while
    // "kim" is refused.
    bool isBinary = false;
};
// clang-format off
constexpr Prefix prefixes[] = {
    {"Yi", 0x1p80, true}, {"Zi", 0x1p70, true}, {"Ei", 0x1p60, true}, {"Pi", 0x1p50, true}, {"Ti", 0x1p40, true}, {"Gi", 0x1p30, true},
    {"Mi", 0x1p20, true}, {"ki", 0x1p10, true}, {"da", 1e1}, {"Y", 1e24}, {"Z", 1e21}, {"E", 1e18}, {"P", 1e15}, {"T", 1e12}, {"G", 1e9},
    {"M", 1e6}, {"k", 1e3}, {"h", 1e2}, {"e", 1e1}, {"d", 1e-1}, {"c", 1e-2}, {"m", 1e-3}, {"u", 1e-6}, {"n", 1e-9}, {"p", 1e-12},
    {"f", 1e-15}, {"a", 1e-18}, {"z", 1e-21}, {"y", 1e-24},
};
// clang-format on

/// Where the scales of temperature begin, in kelvin.
struct Zero {
    const char *name;
    Number kelvin;
};
// Scales that are not listed, such as K and Rank, begin at absolute zero. Fahrenheit begins at
// about 255.372 K. The names must match those in the table of units, since both are searched with
// the same text.
constexpr Zero zeros[] = {{"C", 273.15}, {"cel", 273.15}, {"F", 459.67 * 5.0 / 9.0}, {"fah", 459.67 * 5.0 / 9.0}, {"Reau", 273.15}};

struct Measure {
    Kind kind;
    Number size;
    // In kelvin. It stays 0 for prefixed units, which holds as long as the only temperatures that
    // take a prefix, K and kel, begin at absolute zero.
    Number zero = 0.0;
};
}

// Compares the whole name and minds the case. The result points into the constant table, so nobody
// has to free it; it is null for an unknown name.
static const Unit *findUnit(const QString &name)
{
    const auto unit = std::find_if(std::begin(units), std::end(units), [&](const Unit &candidate) { return name == candidate.name; });
    return unit == std::end(units) ? nullptr : unit;
}

static std::optional<Measure> measure(const QString &name)
{
    // The plain name has to win over a prefixed reading: "pc" is a parsec here, though "p" before
    // the metric unit "c" would fit as well.
    if (const Unit *const unit = findUnit(name)) {
        const auto zero = std::find_if(std::begin(zeros), std::end(zeros), [&](const Zero &candidate) { return name == candidate.name; });
        return Measure{unit->kind, unit->size, zero == std::end(zeros) ? 0.0 : zero->kelvin};
    }
    // A prefix that fits the beginning but leaves no usable unit doesn't end the search. "dar"
    // fails as "da" and "r", then succeeds as "d" and "ar", which is 0.1 * 100 = 10 square metres.
    // Only one prefix is taken off, so prefixes can't be stacked.
    for (const Prefix &prefix : prefixes) {
        // A prefix alone, such as "k", leaves an empty rest, which matches no unit.
        const Unit *const unit = name.startsWith(prefix.name) ? findUnit(name.mid(int(qstrlen(prefix.name)))) : nullptr;
        if (unit && unit->isMetric && (!prefix.isBinary || unit->kind == Information))
            return Measure{unit->kind, unit->size * std::pow(prefix.factor, unit->power)};
    }
    return std::nullopt;
}

std::optional<Number> convertUnit(Number number, const QString &from, const QString &to)
{
    const std::optional<Measure> source = measure(from);
    const std::optional<Measure> target = measure(to);
    // Both measures must exist before their kinds are compared; the order of the tests guarantees
    // that.
    if (!source || !target || source->kind != target->kind)
        return std::nullopt;
    // The source size and zero lead to the first unit of the kind, the target zero and size lead
    // away from it. For 100 C in F this is (100 * 1 + 273.15 - 255.372) / (5 / 9) = 212. Outside
    // temperature both zeros are 0 and only the ratio of the sizes remains.
    return (number * source->size + source->zero - target->zero) / target->size;
}
}
