// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Hatching.h"

#include <algorithm>
#include <iterator>
#include <VyGenStyles.h>

namespace REVAZIV
{
namespace
{
// Writes a pattern filling as properties of an ODF style. Hatching::fill looks the pattern up in
// `lines` first: what is found there becomes a hatch of its own in the foreground colour, laid
// over the background colour. Everything else becomes a solid filling with the colour from
// mixedColor, which weighs foreground and background by the table `shares`, by the number in a
// "pct" name or by a fixed share.
struct Lines {
    const char *pattern, *style;
    int angle; ///< Degrees, counter-clockwise.
    double distance; ///< Millimetres.
};
// clang-format off
constexpr Lines lines[] = {
    {"ltHorz", "single", 0, 1},          {"horz", "single", 0, 1.5},         {"narHorz", "single", 0, 0.5},       {"dkHorz", "single", 0, 0.5},
    {"dashHorz", "single", 0, 1.5},      {"ltVert", "single", 90, 1},        {"vert", "single", 90, 1.5},         {"narVert", "single", 90, 0.5},
    {"dkVert", "single", 90, 0.5},       {"dashVert", "single", 90, 1.5},    {"ltUpDiag", "single", 45, 1},       {"upDiag", "single", 45, 1.5},
    {"dkUpDiag", "single", 45, 0.5},     {"wdUpDiag", "single", 45, 1},      {"dashUpDiag", "single", 45, 1.5},   {"ltDnDiag", "single", 135, 1},
    {"dnDiag", "single", 135, 1.5},      {"dkDnDiag", "single", 135, 0.5},   {"wdDnDiag", "single", 135, 1},      {"dashDnDiag", "single", 135, 1.5},
    {"cross", "double", 0, 1.5},         {"lgGrid", "double", 0, 2},         {"smGrid", "double", 0, 1},          {"dotGrid", "double", 0, 2},
    {"diagCross", "double", 45, 1.5},    {"openDmnd", "double", 45, 2},      {"dotDmnd", "double", 45, 2},
};
// For patterns without an entry in `lines`. The share is the weight of the foreground in
// mixedColor.
struct Share {
    const char *pattern;
    int percent; ///< Of the foreground.
};
constexpr Share shares[] = {
    {"lgCheck", 50},   {"smCheck", 50},   {"lgConfetti", 45}, {"smConfetti", 25}, {"solidDmnd", 50}, {"plaid", 55},    {"sphere", 60},
    {"weave", 45},     {"divot", 10},     {"shingle", 25},    {"wave", 30},       {"trellis", 75},   {"zigZag", 25},   {"horzBrick", 35},
    {"diagBrick", 30},
};
// clang-format on

template<class Entry, std::size_t count>
const Entry *find(const Entry (&entries)[count], const QString &pattern)
{
    // A linear search, so the tables need no order.
    const auto found = std::find_if(std::begin(entries), std::end(entries), [&](const Entry &entry) { return pattern == QLatin1String(entry.pattern); });
    return found == std::end(entries) ? nullptr : found;
}
}

// Invalid colours become black on white, so mixing and name() have real channels to work with.
Hatching::Hatching(const QString &pattern, const QColor &foreground, const QColor &background)
    : m_pattern(pattern)
    , m_foreground(foreground.isValid() ? foreground : QColor(Qt::black))
    , m_background(background.isValid() ? background : QColor(Qt::white))
{
}

QColor Hatching::mixedColor() const
{
    const Share *const known = find(shares, m_pattern);
    // "pct25" gives 0.25. A "pct" without a readable number gives 0, just the background; names
    // found nowhere get 0.35, and so do those of `lines` when asked for directly.
    const double share = (known ? known->percent : (m_pattern.startsWith("pct") ? qBound(0, m_pattern.midRef(3).toInt(), 100) : 35)) / 100.0;
    // Black on white at 0.25 gives 0.25 * 0 + 0.75 * 255 = 191.25, so 191 for red, green and blue.
    // Alpha is mixed the same way.
    const auto mixed = [&](int (QColor::*channel)() const) { return qRound(share * (m_foreground.*channel)() + (1 - share) * (m_background.*channel)()); };
    return QColor(mixed(&QColor::red), mixed(&QColor::green), mixed(&QColor::blue), mixed(&QColor::alpha));
}

void Hatching::fill(VyGenStyle &target, VyGenStyles &styles, VyGenStyle::PropertyType type) const
{
    const Lines *const drawn = find(lines, m_pattern);
    const QColor color = drawn ? m_background : mixedColor();
    target.addProperty("draw:fill", drawn ? "hatch" : "solid", type);
    target.addProperty("draw:fill-color", color.name(), type);
    // name() leaves out alpha, so it needs a property of its own: 128 of 255 becomes "50%".
    if (color.alpha() < 255)
        target.addProperty("draw:opacity", QString::number(qRound(color.alphaF() * 100)) + '%', type);
    if (!drawn)
        return;
    VyGenStyle hatch(VyGenStyle::HatchStyle);
    hatch.addAttribute("draw:style", drawn->style);
    hatch.addAttribute("draw:color", m_foreground.name());
    hatch.addAttribute("draw:distance", QString::number(drawn->distance) + "mm");
    // Counted in tenths of a degree: 45 becomes 450.
    hatch.addAttribute("draw:rotation", drawn->angle * 10);
    target.addProperty("draw:fill-hatch-name", styles.insert(hatch, "hatch"), type);
    // A background that is fully transparent leaves only the lines.
    target.addProperty("draw:fill-hatch-solid", m_background.alpha() > 0, type);
}
}
