// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ListNumbers.h"

#include <Numeral.h>
#include <VyXmlElement.h>
#include <VyXmlNS.h>

namespace
{
// Numbers list items and headings and puts the numbers into words as the document shows them.
// counterOf finds or creates the counter of a list, count moves it on to an item, and label or
// fullLabel turns the result into text. Parts of one list share a counter through a shared
// pointer, so counting in one part carries on in the next. fullLabel reads the counter up to the
// given level, so count must have run for that level before.
QString numeralOf(uint number, const QString &cssName)
{
    const QString format = cssName.endsWith("alpha") ? QStringLiteral("a") : (cssName.endsWith("roman") ? QStringLiteral("i") : QStringLiteral("1"));
    return numeral(int(number), cssName.startsWith("upper") ? format.toUpper() : format);
}
}

ListNumbers::ListNumbers(const BookStyles &styles)
    : m_styles(styles)
{
}

ListNumbers::Counter ListNumbers::counterOf(const VyXmlElement &list)
{
    const QString style = list.attributeNS(VyXmlNS::text, "style-name");
    // An id that is unknown or missing gives a null pointer. A list named by continue-list goes
    // before the last one of the same style.
    Counter counter = m_byId.value(list.attributeNS(VyXmlNS::text, "continue-list"));
    if (!counter && list.attributeNS(VyXmlNS::text, "continue-numbering") == "true")
        counter = m_byStyle.value(style);
    if (!counter)
        counter = std::make_shared<QVector<uint>>();
    // Done for continued lists too, so that continue-numbering picks up from the latest list of
    // the style.
    m_byStyle.insert(style, counter);
    const QString id = list.attribute("xml:id");
    if (!id.isEmpty())
        m_byId.insert(id, counter);
    return counter;
}

// From [3], an item at level 2 gives [3, 1] if that level starts at 1, the next one [3, 2], and an
// item at level 1 then [4]. A start-value on the item replaces the number whether or not it is the
// first.
uint ListNumbers::count(const Counter &counter, const VyXmlElement &item, const QString &listStyleName, int level) const
{
    QVector<uint> &numbers = *counter;
    // Taken before the list is filled up, because a new level already holds its start number and
    // must not be raised.
    const bool isFirst = numbers.size() < level;
    while (numbers.size() < level) // levels that were skipped count as if they had an item
        numbers.append(m_styles.listLevel(listStyleName, numbers.size() + 1).start);
    numbers.resize(level); // deeper ones start afresh
    const QString start = item.attributeNS(VyXmlNS::text, "start-value");
    if (!start.isEmpty())
        numbers.last() = start.toUInt();
    else if (!isFirst)
        ++numbers.last();
    return numbers.last();
}

QString ListNumbers::label(uint number, const QString &cssName)
{
    return numeralOf(number, cssName) + '.';
}

QString ListNumbers::fullLabel(const Counter &counter, const QString &listStyleName, int level) const
{
    const ListLevel own = m_styles.listLevel(listStyleName, level);
    if (own.numbers.isEmpty())
        return QString();
    QString label = own.label;
    QStringList numerals;
    for (int shown = 1; shown <= level; ++shown) {
        const ListLevel info = m_styles.listLevel(listStyleName, shown);
        const QString text = info.numbers.isEmpty() ? QString() : numeralOf(counter->at(shown - 1), info.numbers);
        // A pattern "Chapter %1%" with 2 at the first level becomes "Chapter 2". Levels without
        // numbers leave nothing in their place.
        label.replace('%' + QString::number(shown) + '%', text);
        // At level 3 with two levels shown, only levels 2 and 3 pass, giving "2.1" for the join
        // below. It is used only when the level has no pattern of its own.
        if (shown > level - own.shownLevels && !text.isEmpty())
            numerals.append(text);
    }
    return label.isEmpty() ? own.prefix + numerals.join('.') + own.suffix : label;
}

// A missing outline level reads as 0 and gets no number. Headings turned away here don't move the
// counter, so those after them go on without a gap.
QString ListNumbers::countHeading(const VyXmlElement &heading)
{
    constexpr int mostLevels = 10; // that documents know
    const int level = heading.attributeNS(VyXmlNS::text, "outline-level").toInt();
    const StyleInfo *style = m_styles.find(heading.attributeNS(VyXmlNS::text, "style-name"));
    if (level < 1 || level > mostLevels || (style && style->isInNoList)
        || heading.attributeNS(VyXmlNS::text, "is-list-header") == "true")
        return QString();
    // Counts even if this level shows no number, since deeper headings may show it as part of
    // theirs.
    count(m_headings, heading, QString(), level);
    return fullLabel(m_headings, QString(), level);
}
