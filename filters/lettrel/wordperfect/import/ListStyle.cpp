// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ListStyle.h"

#include "Markup.h"

#include <QTextBoundaryFinder>

namespace
{
// Gathers what becomes known about the levels of a list and writes it as a text:list-style.
// updateListLevel() fills the map, and write() hands its entries to writeLevel() one after
// another. Levels count from 0 in the map and from 1 in ODF. Bullets are cut to one character on
// the way.
QString firstCharacter(const QString &text)
{
    // A grapheme may take several QChars, such as a surrogate pair or a letter with a combining
    // accent, and must not be torn apart. Empty text stays empty.
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
    return text.left(finder.toNextBoundary());
}
}

ListStyle::ListStyle(Kind kind, const QString &name, int id)
    : m_kind(kind)
    , m_name(name)
    , m_id(id)
{
}

void ListStyle::updateListLevel(int level, const Properties &properties)
{
    // A level outside 0 to 7 is dropped without a word, and one that is known already keeps its
    // properties.
    if (level >= 0 && level < levelCount && !m_levels.contains(level))
        m_levels.insert(level, properties);
}

void ListStyle::write(Markup &output) const
{
    output.start("text:list-style", {{"style:name", m_name}});
    // The map is sorted, so levels come out in rising order. Unknown ones are left out: keys 0 and
    // 2 become levels 1 and 3.
    for (auto level = m_levels.begin(); level != m_levels.end(); ++level)
        writeLevel(output, level.key() + 1, level.value());
    output.end();
}

void ListStyle::writeLevel(Markup &output, int level, const Properties &properties) const
{
    const bool isOrdered = m_kind == Ordered;
    Properties symbol{{"text:level", QString::number(level)}};
    if (isOrdered) {
        symbol = symbol.with(properties.only({"style:num-prefix", "style:num-suffix", "style:num-format"}));
        symbol.set("text:style-name", "Numbering_Symbols");
        // A start below 1 is raised to 1, and a fraction is cut off.
        if (properties.has("text:start-value"))
            symbol.set("text:start-value", QString::number(qMax(1, int(properties.number("text:start-value")))));
    } else {
        const QString bullet = firstCharacter(properties.text("text:bullet-char"));
        symbol.set("text:style-name", "Bullet_Symbols");
        // ODF wants exactly one character here, so a missing bullet becomes a dot.
        symbol.set("text:bullet-char", bullet.isEmpty() ? QStringLiteral(".") : bullet);
    }
    output.start(isOrdered ? "text:list-level-style-number" : "text:list-level-style-bullet", symbol);

    Properties place;
    for (const char *name : {"text:space-before", "text:min-label-width", "text:min-label-distance"}) {
        // Lengths of zero or less are left out. The others are copied as text, which keeps their
        // units.
        if (properties.number(name) > 0)
            place.set(name, properties.text(name));
    }
    if (!isOrdered)
        place.set("style:font-name", "OpenSymbol");
    output.empty("style:list-level-properties", place);
    output.end();
}
