// SPDX-License-Identifier: LGPL-2.0-or-later
#include "KeptLook.h"

#include "Util.h"

#include <VyGenStyle.h>
#include <VyOdfStylesReader.h>
#include <VyXml.h>
#include <VyXmlNS.h>

#include <QMap>
#include <QSet>
#include <QStringList>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
/// What is usual need only be said where a parent has it otherwise.
struct Property {
    // Decides, through elementOf(), which properties element the attribute is read from.
    VyGenStyle::PropertyType type;
    const char *name;
    // changesTo() drops a line with this value if the inherited look has no line of that name. An
    // empty one matches no real value, so such a property is dropped only where the parent says
    // the same.
    const char *usual = "none";
};
// load() reads and write() puts back what is listed here, so one row serves both ways. Borders and
// the fonts of other scripts are not in it and are handled apart.
constexpr Property properties[] = {
    {VyGenStyle::DefaultType, "fo:padding"},
    {VyGenStyle::DefaultType, "fo:padding-left"},
    {VyGenStyle::DefaultType, "fo:padding-right"},
    {VyGenStyle::DefaultType, "fo:padding-top"},
    {VyGenStyle::DefaultType, "fo:padding-bottom"},
    {VyGenStyle::DefaultType, "style:glyph-orientation-vertical", "0"},
    {VyGenStyle::DefaultType, "style:repeat-content", "false"},
    {VyGenStyle::DefaultType, "style:rotation-align"},
    {VyGenStyle::DefaultType, "style:shadow"},
    {VyGenStyle::ParagraphType, "css3t:text-justify", "auto"},
    {VyGenStyle::ParagraphType, "fo:margin-right", ""},
    {VyGenStyle::ParagraphType, "style:tab-stop-distance", ""},
    {VyGenStyle::ParagraphType, "style:writing-mode", "page"},
    {VyGenStyle::TextType, "fo:hyphenate", "false"},
    {VyGenStyle::TextType, "fo:language"},
    {VyGenStyle::TextType, "fo:script"},
    {VyGenStyle::TextType, "fo:country"},
    {VyGenStyle::TextType, "style:rfc-language-tag"},
    {VyGenStyle::TextType, "style:language-asian"},
    {VyGenStyle::TextType, "style:script-asian"},
    {VyGenStyle::TextType, "style:country-asian"},
    {VyGenStyle::TextType, "style:rfc-language-tag-asian"},
    {VyGenStyle::TextType, "style:language-complex"},
    {VyGenStyle::TextType, "style:script-complex"},
    {VyGenStyle::TextType, "style:country-complex"},
    {VyGenStyle::TextType, "style:rfc-language-tag-complex"},
    {VyGenStyle::TextType, "fo:letter-spacing", "normal"},
    {VyGenStyle::TextType, "fo:text-shadow"},
    {VyGenStyle::TextType, "style:font-relief"},
    {VyGenStyle::TextType, "style:text-emphasize"},
    {VyGenStyle::TextType, "style:text-outline", "false"},
    {VyGenStyle::TextType, "style:text-overline-color", "font-color"},
    {VyGenStyle::TextType, "style:text-overline-mode", "continuous"},
    {VyGenStyle::TextType, "style:text-overline-style"},
    {VyGenStyle::TextType, "style:text-overline-type", "single"},
    {VyGenStyle::TextType, "style:text-overline-width", "auto"},
    {VyGenStyle::TextType, "style:text-position", "0% 100%"},
    {VyGenStyle::TextType, "style:text-line-through-mode", "continuous"},
    {VyGenStyle::TextType, "style:text-line-through-text", ""},
    {VyGenStyle::TextType, "style:text-line-through-type", "single"},
    {VyGenStyle::TextType, "style:text-line-through-width", "auto"},
    {VyGenStyle::TextType, "style:text-underline-color", "font-color"},
    {VyGenStyle::TextType, "style:text-underline-mode", "continuous"},
    {VyGenStyle::TextType, "style:text-underline-style", "solid"},
    {VyGenStyle::TextType, "style:text-underline-type", "single"},
    {VyGenStyle::TextType, "style:text-underline-width", "auto"},
};

const QString underline = QStringLiteral("style:text-underline");

const char *elementOf(VyGenStyle::PropertyType type)
{
    return type == VyGenStyle::DefaultType ? "table-cell-properties" : (type == VyGenStyle::ParagraphType ? "paragraph-properties" : "text-properties");
}

/// What a style says of its fonts, itself or by naming a declared one.
QString fontProperty(const VyXmlElement &text, const VyOdfStylesReader &reader, const QString &property, const QString &script = QString())
{
    // A declared face goes before the attributes of the text. For the family of "-asian",
    // style:font-name-asian leads to a face and its svg:font-family; style:font-family-asian
    // counts only if there is no such face or it says nothing.
    const VyXmlElement *face = reader.findStyle(text.attributeNS(VyXmlNS::style, "font-name" + script));
    const QString declared = face ? face->attributeNS(property == "font-family" ? VyXmlNS::svg : VyXmlNS::style, property) : QString();
    return KeptLook::unquoted(declared.isEmpty() ? text.attributeNS(VyXmlNS::style, property + script) : declared);
}

const Property *find(const QString &name)
{
    const auto property = std::find_if(std::begin(properties), std::end(properties), [&](const Property &p) { return name == p.name; });
    return property == std::end(properties) ? nullptr : property;
}

/// Where a file turns a text and names no edge, that is the lower one: frames lean with the text.
bool leansByItself(const VyXmlElement &style, const VyOdfStylesReader &reader)
{
    const auto property = [](const VyXmlElement &style, const char *name) {
        return VyXml::namedItemNS(style, VyXmlNS::style, "table-cell-properties").attributeNS(VyXmlNS::style, name);
    };
    // A missing angle reads as 0, so a style that only inherits its turn doesn't count.
    if (property(style, "rotation-angle").toInt() == 0)
        return false;
    QSet<QString> known; // a damaged file may lead back
    // Goes from the style up through its parents until one names an edge. A style that is its own
    // parent is looked at twice: the first round notes the name, the second finds it noted and
    // ends.
    for (const VyXmlElement *next = &style; next;) {
        if (!property(*next, "rotation-align").isEmpty())
            return false;
        const QString parent = next->attributeNS(VyXmlNS::style, "parent-style-name");
        next = parent.isEmpty() || known.contains(parent) ? nullptr : reader.findStyle(parent, "table-cell");
        known.insert(parent);
    }
    return true;
}

/// What a pen can't say: lines of other kinds, double ones of unequal width, widths by a word, and that there is none.
QStringList borderLines(const VyXmlElement &cell)
{
    QStringList lines;
    for (const char *side : KeptLook::sides) {
        // The attribute of a side goes before the one for all sides: border-left before border.
        const auto property = [&](const QString &ns, const QString &name) { return cell.attributeNS(ns, name + '-' + side, cell.attributeNS(ns, name)); };
        const QString border = property(VyXmlNS::fo, "border"), widths = property(VyXmlNS::style, "border-line-width");
        const bool isWord = !border.isEmpty() && border.at(0).isLetter(); // "thin" is as wide as the program has it
        // The second word of a border is its kind of line. If another word comes back from the
        // pen, the pen can't hold that kind and the text is kept. Given widths keep it too, as
        // they need their border beside them.
        if (isWord || !widths.isEmpty() || Odf::encodePen(Odf::decodePen(border)).section(' ', 1, 1) != border.section(' ', 1, 1))
            lines += QString("fo:border-") + side + ' ' + border;
        if (!widths.isEmpty())
            lines += QString("style:border-line-width-") + side + ' ' + widths;
    }
    return lines;
}

QString nameIn(const QString &line)
{
    return line.section(' ', 0, 0);
}

QString valueIn(const QString &line)
{
    // Takes all after the first blank, as values have blanks of their own: "style:text-position 0%
    // 100%" gives "0% 100%". A line that ends with its first blank has an empty value.
    return line.section(' ', 1);
}
}

// Collects the look as text, one line for each property with its name, a blank and its value.
// changesTo() can then reduce it to what differs from a parent, merged() can lay it over one, and
// write() turns the lines into properties again. The families of the other scripts are compared
// with font.
QString KeptLook::load(const VyXmlElement &style, const VyOdfStylesReader &reader, const QString &font)
{
    QStringList lines;
    for (const Property &property : properties) {
        const QString name = property.name;
        // The result of uri() is dereferenced at once, so a name in the table needs a prefix that
        // VyXmlNS knows.
        const QString value = VyXml::namedItemNS(style, VyXmlNS::style, elementOf(property.type))
                                  .attributeNS(*VyXmlNS::uri(name.section(':', 0, 0).toLatin1().constData()), name.section(':', 1));
        // An underline style of "none" is dropped here, while an overline style of "none" is kept.
        const bool isNoLine = value == "none" && name.startsWith(underline); // the style says that itself
        if (!value.isEmpty() && !isNoLine)
            lines += name + ' ' + value;
    }
    // This can't double a line from the table, since leansByItself() is false where the style
    // itself names an edge.
    if (leansByItself(style, reader))
        lines += QString("style:rotation-align ") + unsaidEdge;
    lines += borderLines(VyXml::namedItemNS(style, VyXmlNS::style, "table-cell-properties"));
    const VyXmlElement text = VyXml::namedItemNS(style, VyXmlNS::style, "text-properties");
    for (const char *kind : {"font-family-generic", "font-pitch"}) { // for computers without the font
        const QString value = fontProperty(text, reader, kind);
        if (!value.isEmpty())
            lines += QString("style:") + kind + ' ' + value;
    }
    // Of these two one lies upon the other, and may take something back.
    const bool isDefault = style.is(VyXmlNS::style, "default-style") || style.attributeNS(VyXmlNS::style, "name") == "Default";
    for (const char *script : {"-asian", "-complex"}) {
        // With a font-weight of bold, an "-asian" weight of normal is kept as normal, a missing
        // one as a line with an empty value, and bold as the marker asOurs, or not at all in a
        // default style.
        const auto keep = [&](const char *kind, const QString &value, const QString &ours) {
            if (value != ours)
                lines += QString("style:") + kind + script + ' ' + value;
            else if (!value.isEmpty() && !isDefault)
                lines += QString("style:") + kind + script + ' ' + asOurs;
        };
        const QString family = fontProperty(text, reader, "font-family", script);
        // In a default style a family is compared with an empty text, so it is kept by name even
        // if it equals font.
        keep("font-family", family, isDefault && !family.isEmpty() ? QString() : font);
        for (const char *kind : {"font-size", "font-weight", "font-style"})
            keep(kind, text.attributeNS(VyXmlNS::style, kind + QString(script)), text.attributeNS(VyXmlNS::fo, kind));
    }
    return lines.join('\n');
}

QString KeptLook::withoutFont(const QString &look, const QString &font)
{
    QStringList lines = look.split('\n', Qt::SkipEmptyParts);
    // The blank belongs to the match and whole lines are compared, so a family that merely begins
    // with font stays.
    for (const char *script : {"-asian ", "-complex "})
        lines.removeAll(QLatin1String("style:font-family") + script + font);
    return lines.join('\n');
}

void KeptLook::write(const QString &look, bool mayUnderline, VyGenStyle &target)
{
    const QStringList lines = look.split('\n', Qt::SkipEmptyParts);
    for (const QString &line : lines) {
        const QString name = nameIn(line);
        // Both markers are notes within a look and must not reach the file as values.
        if (valueIn(line) == unsaidEdge || valueIn(line) == asOurs)
            continue;
        if (name.startsWith("style:font-")) {
            // The target may have the property already, so write() has to come after whatever else
            // sets it. With an empty value it is removed and nothing takes its place.
            target.removeProperty(name.toLatin1().constData(), VyGenStyle::TextType);
            if (!valueIn(line).isEmpty())
                target.addProperty(name.toLatin1().constData(), valueIn(line), VyGenStyle::TextType);
            continue;
        }
        // Matches fo:border-left and style:border-line-width-left alike. Neither is in the table,
        // so find() gives null for them below.
        if (name.contains(":border-"))
            target.addProperty(name.toLatin1().constData(), valueIn(line));
        const Property *property = find(name);
        if (property && (mayUnderline || !name.startsWith(underline)))
            target.addProperty(property->name, valueIn(line), property->type);
    }
}

// The result is empty both for a missing property and for one whose value is empty.
QString KeptLook::value(const QString &look, const QString &property)
{
    const QStringList lines = look.split('\n', Qt::SkipEmptyParts);
    const auto line = std::find_if(lines.begin(), lines.end(), [&](const QString &line) { return nameIn(line) == property; });
    return line == lines.end() ? QString() : valueIn(*line);
}

bool KeptLook::followsOurs(const QString &look, const char *fontProperty)
{
    return value(look, QString("style:") + fontProperty + "-asian") == asOurs || value(look, QString("style:") + fontProperty + "-complex") == asOurs;
}

// For "left" this takes out fo:border-left and style:border-line-width-left together, so that no
// widths stay behind without their border; fo:padding-left stays. An empty side would match every
// border line.
QString KeptLook::withoutBorder(const QString &look, const QString &side)
{
    QStringList lines = look.split('\n', Qt::SkipEmptyParts);
    lines.erase(std::remove_if(lines.begin(), lines.end(), [&](const QString &line) { return nameIn(line).contains(":border-") && nameIn(line).endsWith(side); }), lines.end());
    return lines.join('\n');
}

QString KeptLook::merged(const QString &inherited, const QString &own)
{
    QMap<QString, QString> merged;
    const QStringList lines = inherited.split('\n', Qt::SkipEmptyParts) + own.split('\n', Qt::SkipEmptyParts);
    for (const QString &line : lines) {
        // Own lines come last and so replace inherited ones, but an empty value replaces nothing:
        // it gets in only where the name is still unknown. The map sorts by name, so the order of
        // lines in either look doesn't show in the result.
        if (!valueIn(line).isEmpty() || !merged.contains(nameIn(line)))
            merged[nameIn(line)] = line;
    }
    return QStringList(merged.values()).join('\n');
}

QString KeptLook::changesTo(const QString &inherited, const QString &own, const QStringList &fontProperties)
{
    QMap<QString, QString> known;
    for (const QString &line : inherited.split('\n', Qt::SkipEmptyParts))
        known.insert(nameIn(line), valueIn(line));
    QStringList lines = own.split('\n', Qt::SkipEmptyParts);
    QStringList written = fontProperties; // for all scripts, unless a line says otherwise
    // An own asOurs for style:font-weight-asian over an inherited bold adds "font-weight" to the
    // list. This has to be complete before lines are dropped, since a "-complex" line can be the
    // reason to keep an "-asian" one above it.
    for (const QString &line : qAsConst(lines)) {
        if (valueIn(line) == asOurs && known.value(nameIn(line), asOurs) != asOurs)
            written += nameIn(line).section(':', 1).section('-', 0, 1);
    }
    const auto saysNothing = [&](const QString &line) {
        const QString name = nameIn(line), value = valueIn(line);
        // The marker can go if the parent has it too or says nothing; over any other inherited
        // value it is a change.
        if (value == asOurs)
            return known.value(name, asOurs) == asOurs;
        // For a font property in the list, the lines of both scripts stay even if they repeat the
        // parent or are empty, because writing that property would otherwise reach these scripts
        // as well.
        const auto isWritten = [&](const QString &font) { return name.startsWith("style:" + font + "-asian") || name.startsWith("style:" + font + "-complex"); };
        if (std::any_of(written.begin(), written.end(), isWritten))
            return false;
        const Property *property = find(name);
        // Without an inherited shadow "style:shadow none" is dropped; below a parent that has a
        // shadow it stays, as it takes the shadow away. Names outside the table have no usual
        // value.
        return value.isEmpty() || value == known.value(name, property ? property->usual : QString());
    };
    lines.erase(std::remove_if(lines.begin(), lines.end(), saysNothing), lines.end());
    return lines.join('\n');
}

QString KeptLook::unquoted(const QString &family)
{
    // Only one pair of equal quotes is taken off. The size check leaves a lone quote alone, which
    // would otherwise count as both its own start and end.
    const bool isQuoted = family.size() > 1 && (family.startsWith('\'') || family.startsWith('"')) && family.endsWith(family.at(0));
    return isQuoted ? family.mid(1, family.size() - 2) : family;
}
}
