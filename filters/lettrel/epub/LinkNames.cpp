// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LinkNames.h"

#include <QRegularExpression>
#include <QUrl>
#include <VyXmlElement.h>
#include <VyXmlNS.h>

namespace
{
// Brings links and the places they lead to into one form of name, so that the two can be compared
// as strings. linkedName names a place and linkOf builds the same form from a reference; headings
// get theirs from HeadingNames, which has to see them in document order. linkedNames goes the
// other way and lists what an address may mean. A mark at the end, such as "|table", keeps equal
// names of different kinds apart.
const QLatin1String headingMark("|outline");
constexpr int mostLevels = 10; // that documents know

/// Each kind of place counts its names by itself; those of tables and sections stand in addresses as here.
struct Place {
    const QString &ns;
    const char *element;
    const char *nameAttribute;
    const char *mark;
};
const Place places[] = {
    {VyXmlNS::text, "bookmark", "name", ""},
    {VyXmlNS::text, "bookmark-start", "name", ""},
    {VyXmlNS::text, "reference-mark", "name", "|reference"},
    {VyXmlNS::text, "reference-mark-start", "name", "|reference"},
    {VyXmlNS::text, "sequence", "ref-name", "|sequence"},
    {VyXmlNS::text, "note", "id", "|note"},
    {VyXmlNS::text, "section", "name", "|region"},
    {VyXmlNS::table, "table", "name", "|table"},
};
// The marks must equal those in `places`: a reference-ref to "a" and the reference-mark "a" both
// become "a|reference".
const Place references[] = {
    {VyXmlNS::text, "bookmark-ref", "ref-name", ""},
    {VyXmlNS::text, "reference-ref", "ref-name", "|reference"},
    {VyXmlNS::text, "sequence-ref", "ref-name", "|sequence"},
    {VyXmlNS::text, "note-ref", "ref-name", "|note"},
};

template<size_t count> QString nameIn(const Place (&kinds)[count], const VyXmlElement &element)
{
    for (const Place &kind : kinds) {
        if (!element.is(kind.ns, kind.element))
            continue;
        const QString name = element.attributeNS(kind.ns, kind.nameAttribute);
        // An empty name stays empty instead of turning into a bare mark, since callers take empty
        // for "no name".
        return name.isEmpty() ? name : name + kind.mark;
    }
    return QString();
}
}

// Levels 1, 2, 2, 1 give "1.", "1.1.", "1.2.", "2."; a document that begins with level 3 gives
// "1.1.1.". Shortening the list makes deeper levels start again under the next heading.
QStringList HeadingNames::next(int outlineLevel, const QString &title)
{
    const int level = qBound(1, outlineLevel, mostLevels);
    // Has to be found out before the list is filled up: a level that is new already stands at 1
    // and must not be raised again.
    const bool isFirstOfLevel = m_numbers.size() < level;
    while (m_numbers.size() < level)
        m_numbers.append(1); // those that were skipped count as well
    m_numbers.resize(level);
    if (!isFirstOfLevel)
        ++m_numbers.last();
    QString number;
    for (const int part : qAsConst(m_numbers))
        number += QString::number(part) + '.';
    return {number + title + headingMark, title + headingMark};
}

QStringList linkedNames(const QString &href)
{
    QStringList names;
    // Read both as written and decoded, because a percent sign may belong to the name itself. The
    // first character, "#", is dropped.
    for (QString name : {href.mid(1), QUrl::fromPercentEncoding(href.mid(1).toUtf8())}) {
        if (!name.endsWith(headingMark)) {
            names.append(name);
            continue;
        }
        // Any of the numbers may belong to the heading's own text.
        static const QRegularExpression number("^\\d+\\.");
        names.append(name.simplified());
        // Takes one number off at a time: "1.2.Summary|outline" also yields "2.Summary|outline"
        // and "Summary|outline".
        for (int i = 0; i <= mostLevels && number.match(name).hasMatch(); ++i) {
            name.remove(number);
            names.append(name.simplified());
        }
    }
    names.removeDuplicates();
    return names;
}

QString linkedName(const VyXmlElement &place)
{
    return nameIn(places, place);
}

QString linkOf(const VyXmlElement &element)
{
    const QString name = nameIn(references, element);
    return name.isEmpty() ? element.attributeNS(VyXmlNS::xlink, "href") : '#' + name;
}
