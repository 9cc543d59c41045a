// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DatePattern.h"

#include "VyXmlElement.h"
#include "VyXmlNS.h"
#include "VyXmlWriter.h"

namespace DatePattern
{
// Translates between patterns like dd.MM.yyyy and the elements of date styles in OpenDocument. One
// table serves both ways: split() finds letters in a pattern and makes parts that write() turns
// into elements, and fromStyle() finds the letters for each element. A backslash makes the next
// character plain text, so text from styles and locale formats passes through escaped() on its way
// into a pattern. In the table longer letters must stand before shorter ones that they begin with,
// or dd would be read as d twice.
struct Element {
    // Case matters: M is a month, m a minute.
    const char *letters;
    const char *name;
    bool isLong;
    bool isTextual;
    // If set, reading back looks at this alone and not at the two flags above.
    bool isExtraShort;
};
}

namespace
{
using DatePattern::Element;

// Of several entries for the same element the first is what is read back.
constexpr Element elements[] = {
    {"dddd", "day-of-week", true, false, false},
    {"ddd", "day-of-week", false, false, false},
    {"dd", "day", true, false, false},
    {"d", "day", false, false, false},
    {"X", "month", false, true, true}, // the first letter of its name
    {"MMMMM", "month", false, true, true},
    {"MMMM", "month", true, true, false},
    {"MMM", "month", false, true, false},
    {"MM", "month", true, false, false},
    {"M", "month", false, false, false},
    {"yyyy", "year", true, false, false},
    {"yy", "year", false, false, false},
    {"hh", "hours", true, false, false},
    {"HH", "hours", true, false, false},
    {"h", "hours", false, false, false},
    {"H", "hours", false, false, false},
    {"mm", "minutes", true, false, false},
    {"m", "minutes", false, false, false},
    {"ss", "seconds", true, false, false},
    {"s", "seconds", false, false, false},
    {"AP", "am-pm", false, false, false},
    {"ap", "am-pm", false, false, false},
};

constexpr struct {
    char code;
    const char *letters;
    // clang-format off
} localeCodes[] = {
    {'Y', "yyyy"}, {'y', "yy"}, {'n', "M"},  {'m', "MM"}, {'e', "d"},  {'d', "dd"}, {'b', "MMM"}, {'B', "MMMM"}, {'a', "ddd"},
    {'A', "dddd"}, {'H', "hh"}, {'k', "h"},  {'I', "hh"}, {'l', "h"},  {'M', "mm"}, {'S', "ss"},  {'p', "AP"},
};
// clang-format on

bool isLetter(QChar c)
{
    // Letters beyond ASCII need no backslash, since no entry of the table contains one.
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

QString escaped(const QString &text)
{
    QString pattern;
    for (const QChar c : text) {
        // Escapes letters without a meaning, too, so that new entries in the table can't change
        // old text: "Uhr" becomes \U\h\r.
        if (isLetter(c) || c == '\\')
            pattern += '\\';
        pattern += c;
    }
    return pattern;
}

const Element *elementAt(const QString &pattern, int position)
{
    // The first entry that fits wins. At "ddddd" that is dddd, and the last d is found as a day of
    // its own.
    for (const Element &element : elements) {
        if (QStringView(pattern).mid(position).startsWith(QLatin1String(element.letters)))
            return &element;
    }
    return nullptr;
}

/// Null for parts that no pattern can express.
const char *lettersFor(const VyXmlElement &part)
{
    const bool isLong = part.attributeNS(VyXmlNS::number, "style") == "long";
    const bool isTextual = part.attributeNS(VyXmlNS::number, "textual") == "true";
    const bool isExtraShort = part.attributeNS(VyXmlNS::orvanta, "number-length") == "extra-short";
    for (const Element &element : elements) {
        if (part.localName() != element.name)
            continue;
        // An extra short month fits X before MMMMM, so a pattern with MMMMM comes back with X
        // after saving and loading.
        if (element.isExtraShort ? isExtraShort : element.isLong == isLong && element.isTextual == isTextual)
            return element.letters;
    }
    // AP also stands for an am-pm whose attributes fit no entry.
    return part.localName() == "am-pm" ? "AP" : nullptr;
}
}

// Meant for parts with an element; in text parts the pointer is null.
void DatePattern::Part::write(VyXmlWriter &writer) const
{
    writer.startElement(QByteArray("number:") + element->name);
    if (element->isLong)
        writer.addAttribute("number:style", "long");
    if (element->isTextual)
        writer.addAttribute("number:textual", true);
    if (element->isExtraShort)
        writer.addAttribute("orvanta:number-length", "extra-short");
    writer.endElement();
}

std::vector<DatePattern::Part> DatePattern::split(const QString &pattern)
{
    std::vector<Part> parts;
    // Characters in a row share one part: "d. M" gives the day, the text ". " and the month.
    const auto addText = [&](QChar c) {
        if (parts.empty() || !parts.back().isText())
            parts.push_back({nullptr, QString()});
        parts.back().text += c;
    };
    for (int i = 0; i < pattern.size();) {
        // A backslash at the very end has nothing to protect and is kept as text below.
        if (pattern[i] == '\\' && i + 1 < pattern.size()) {
            addText(pattern[i + 1]);
            i += 2;
        } else if (const Element *element = elementAt(pattern, i)) {
            parts.push_back({element, QString()});
            i += int(qstrlen(element->letters));
        } else {
            addText(pattern[i]);
            ++i;
        }
    }
    return parts;
}

QString DatePattern::fromLocaleFormat(const QString &format)
{
    QString pattern;
    for (int i = 0; i < format.size(); ++i) {
        // A percent sign at the end begins no code and stays as it is.
        if (format[i] != '%' || i + 1 == format.size()) {
            pattern += escaped(format[i]);
            continue;
        }
        ++i;
        // Turns %d.%m.%Y into dd.MM.yyyy. A code that isn't in the table adds nothing.
        for (const auto &entry : localeCodes) {
            if (format[i] == entry.code)
                pattern += entry.letters;
        }
        if (format[i] == '%')
            pattern += '%';
    }
    return pattern;
}

QString DatePattern::fromStyle(const VyXmlElement &dataStyle, const QString &prefix, const QString &suffix, bool elapsed)
{
    QString pattern;
    // Where lettersFor() returns null, nothing is added, since QString takes a null pointer for an
    // empty text.
    for (VyXmlElement part = dataStyle.firstChildElement(); !part.isNull(); part = part.nextSiblingElement()) {
        if (part.is(VyXmlNS::number, "text"))
            pattern += escaped(part.text());
        else if (part.namespaceURI() == VyXmlNS::number)
            pattern += lettersFor(part);
    }
    // Escaped like the text in the pattern, or they wouldn't match: the prefix "am" is looked for
    // as \a\m and a space.
    const QString before = escaped(prefix + ' ');
    const QString after = escaped(' ' + suffix);
    // The check for an empty prefix matters: `before` would be a single space then and cut one
    // that belongs to the pattern. The same goes for the suffix.
    if (!prefix.isEmpty() && pattern.startsWith(before))
        pattern.remove(0, before.size());
    if (!suffix.isEmpty() && pattern.endsWith(after))
        pattern.chop(after.size());

    if (elapsed || !isElapsed(pattern))
        return pattern;
    // The same letters would be saved as a sum of hours or minutes. H is an hour of the day, too, and a colon may have a backslash.
    if (pattern.startsWith('h'))
        return pattern.replace(0, 1, "H");
    // Left are m, s and m:ss. The last becomes m\:ss, which splits into the same parts, and the
    // others are doubled to mm and ss.
    return pattern.contains(':') ? pattern.replace(':', "\\:") : QString(2, pattern[0]);
}

bool DatePattern::isElapsed(const QString &pattern)
{
    // Compared as a whole: h:mm counts as elapsed time, hh:mm doesn't.
    static const QStringList patterns{"h", "m", "s", "m:ss", "h:mm:ss", "h:mm"};
    return patterns.contains(pattern);
}
