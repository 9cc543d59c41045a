// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyUnit.h"

#include <KLocalizedString>

#include <QStringList>

#include <charconv>
#include <cmath>

namespace
{
// Everything in the table below is measured in points, 72 to the inch, which makes a millimeter 72
// / 25.4 or about 2.835.
constexpr double inch = 72;
constexpr double millimeter = inch / 25.4;

struct Unit {
    VyUnit::Type type;
    const char *symbol;
    double points; // of Pixel in documents, where an inch has 96
    // ki18n() defers the translation to toString(), because this static table may be built before
    // translations are set up.
    KLocalizedString name;
};

// In the order in which the user sees them.
const Unit units[] = {
    {VyUnit::Millimeter, "mm", millimeter, ki18n("Millimeters (mm)")},
    {VyUnit::Centimeter, "cm", 10 * millimeter, ki18n("Centimeters (cm)")},
    {VyUnit::Decimeter, "dm", 100 * millimeter, ki18n("Decimeters (dm)")},
    {VyUnit::Inch, "in", inch, ki18n("Inches (in)")},
    {VyUnit::Pica, "pi", 12, ki18n("Pica (pi)")},
    {VyUnit::Cicero, "cc", 4.5 * millimeter, ki18n("Cicero (cc)")},
    {VyUnit::Point, "pt", 1, ki18n("Points (pt)")},
    {VyUnit::Pixel, "px", inch / 96, ki18n("Pixels (px)")},
};
constexpr int unitCount = sizeof units / sizeof *units;

const Unit &find(VyUnit::Type type)
{
    for (const Unit &unit : units) {
        if (unit.type == type)
            return unit;
    }
    // A number outside the enum ends up as millimeters, so callers always get a valid entry.
    return units[0];
}

/// Null for an unknown symbol.
const Unit *find(const QString &symbol)
{
    for (const Unit &unit : units) {
        if (symbol == unit.symbol)
            return &unit;
    }
    // These spellings are only read; symbol() gives "in" and "pi" for the same units.
    if (symbol == "inch")
        return &find(VyUnit::Inch);
    if (symbol == "pc")
        return &find(VyUnit::Pica);
    return nullptr;
}
}

VyUnit::VyUnit(Type type, qreal factor)
    : m_type(type)
    , m_pixelsPerPoint(factor)
{
}

QString VyUnit::symbol() const
{
    return find(m_type).symbol;
}

qreal VyUnit::pointsPerUnit() const
{
    // A pixel on screen depends on the factor: with 2 pixels to a point it is 0.5 points. The
    // table's value for Pixel serves parseValue() alone.
    return m_type == Pixel ? 1 / m_pixelsPerPoint : find(m_type).points;
}

qreal VyUnit::toUserValue(qreal points) const
{
    return points / pointsPerUnit();
}

qreal VyUnit::fromUserValue(qreal value) const
{
    return value * pointsPerUnit();
}

bool VyUnit::operator==(const VyUnit &other) const
{
    return m_type == other.m_type && (m_type != Pixel || m_pixelsPerPoint == other.m_pixelsPerPoint);
}

VyUnit VyUnit::fromSymbol(const QString &symbol, bool *ok)
{
    const Unit *unit = find(symbol);
    if (ok)
        *ok = unit;
    // An unknown symbol yields points, which only `ok` tells apart from a real "pt".
    return VyUnit(unit ? unit->type : Point);
}

qreal VyUnit::parseValue(const QString &text, qreal defaultValue)
{
    const QByteArray latin = text.trimmed().toLatin1();
    const char *const end = latin.constData() + latin.size();
    double value = 0;
    // from_chars() ignores the locale, so the decimal sign is always a dot. It rejects a leading
    // plus, which is therefore skipped.
    const auto [rest, error] = std::from_chars(latin.constData() + latin.startsWith('+'), end, value);
    // "nan" and "inf" are parsed without an error, so they need a check of their own.
    if (error != std::errc() || !std::isfinite(value))
        return defaultValue;
    // What follows the number must be a known symbol or nothing. "25.4 mm" leaves "mm", while
    // "1,5cm" stops at the comma and leaves ",5cm", which gives the default.
    const QString symbol = QString::fromLatin1(rest, int(end - rest)).trimmed();
    const Unit *unit = symbol.isEmpty() ? &find(Point) : find(symbol);
    return unit ? value * unit->points : defaultValue;
}

QStringList VyUnit::listOfUnitNameForUi(int options)
{
    QStringList names;
    for (const Unit &unit : units) {
        if (unit.type != Pixel || !(options & HidePixel))
            names << unit.name.toString();
    }
    return names;
}

VyUnit VyUnit::fromListForUi(int index, int options, qreal factor)
{
    // Pixel is last in the table, so hiding it shortens the list by one and moves no other
    // position.
    const int count = options & HidePixel ? unitCount - 1 : unitCount;
    return VyUnit(index >= 0 && index < count ? units[index].type : Point, factor);
}

int VyUnit::indexInListForUi(int options) const
{
    // find() returns a reference into the table, so the distance from its start is the position. A
    // hidden Pixel has none.
    return m_type == Pixel && (options & HidePixel) ? -1 : int(&find(m_type) - units);
}
