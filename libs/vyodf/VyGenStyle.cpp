// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyGenStyle.h"

#include "NumberText.h"
#include "VyGenStyleData.h"

#include <algorithm>

namespace
{
// Kinds with this have no property set of their own: resolve() returns DefaultType for them, and
// addProperty() then writes plain attributes.
constexpr auto none = VyGenStyle::DefaultType;

// By the number of the type; an element is missing where there is no such type.
constexpr StyleKind kinds[] = {
    {"style:page-layout", nullptr, VyGenStyle::PageLayoutType, "pm"},
    {"style:style", "text", VyGenStyle::TextType, "T"},
    {"style:style", "text", VyGenStyle::TextType, "T"},
    {"style:style", "paragraph", VyGenStyle::ParagraphType, "P"},
    {"style:style", "paragraph", VyGenStyle::ParagraphType, "P"},
    {"style:style", "section", VyGenStyle::SectionType, "Sect"},
    {"style:style", "section", VyGenStyle::SectionType, "Sect"},
    {},
    {},
    {"style:style", "table", VyGenStyle::TableType, "ta"},
    {"style:style", "table", VyGenStyle::TableType, "ta"},
    {"style:style", "table-column", VyGenStyle::TableColumnType, "co"},
    {"style:style", "table-column", VyGenStyle::TableColumnType, "co"},
    {"style:style", "table-row", VyGenStyle::TableRowType, "ro"},
    {"style:style", "table-row", VyGenStyle::TableRowType, "ro"},
    {"style:style", "table-cell", VyGenStyle::TableCellType, "ce"},
    {"style:style", "table-cell", VyGenStyle::TableCellType, "ce"},
    {"style:style", "graphic", VyGenStyle::GraphicType, "gr"},
    {"style:style", "graphic", VyGenStyle::GraphicType, "gr"},
    {"style:style", "presentation", VyGenStyle::GraphicType, "pr"},
    {"style:style", "presentation", VyGenStyle::GraphicType, "pr"},
    {"style:style", "drawing-page", VyGenStyle::DrawingPageType, "dp"},
    {"style:style", "drawing-page", VyGenStyle::DrawingPageType, "dp"},
    {"style:style", "chart", VyGenStyle::ChartType, "ch"},
    {"style:style", "chart", VyGenStyle::ChartType, "ch"},
    {"text:list-style", nullptr, none, "L"},
    {"text:list-style", nullptr, none, "L"},
    {"number:number-style", nullptr, VyGenStyle::TextType, "N"},
    {"number:date-style", nullptr, VyGenStyle::TextType, "N"},
    {"number:time-style", nullptr, VyGenStyle::TextType, "N"},
    {"number:number-style", nullptr, VyGenStyle::TextType, "N"},
    {"number:percentage-style", nullptr, VyGenStyle::TextType, "N"},
    {"number:number-style", nullptr, VyGenStyle::TextType, "N"},
    {"number:currency-style", nullptr, VyGenStyle::TextType, "N"},
    {"number:text-style", nullptr, VyGenStyle::TextType, "N"},
    {"draw:hatch", nullptr, none, "hatch"},
    {"draw:stroke-dash", nullptr, none, "dash"},
    {"draw:gradient", nullptr, none, "gradient"},
    {"svg:linearGradient", nullptr, none, "gradient"},
    {"svg:radialGradient", nullptr, none, "gradient"},
    {},
    {"draw:fill-image", nullptr, none, "picture"},
    {"number:boolean-style", nullptr, VyGenStyle::TextType, "N"},
    {"draw:opacity", nullptr, none, "opacity"},
    {"draw:marker", nullptr, none, "marker"},
    {"style:presentation-page-layout", nullptr, none, "PPL"},
    {},
    {"style:master-page", nullptr, none, "Standard"},
};

/// The name of the element with which markup starts.
QStringView elementOf(const QString &markup)
{
    // Without a '<' indexOf() gives -1, so start is 0 and the text is read from its beginning.
    // "<style:tab-stops/>" gives "style:tab-stops".
    const int start = markup.indexOf('<') + 1;
    int end = start;
    while (end < markup.size() && !markup[end].isSpace() && markup[end] != '>' && markup[end] != '/')
        ++end;
    // A view into the caller's string, valid only as long as that string lives unchanged.
    return QStringView(markup).mid(start, end - start);
}

/// Runs of digits compare as numbers: "2" comes before "10".
bool comesBefore(const QString &left, const QString &right)
{
    int l = 0;
    int r = 0;
    while (l < left.size() && r < right.size()) {
        if (left[l].isDigit() && right[r].isDigit()) {
            // Skips leading zeros and returns the digits after them, so "007" and "7" give the
            // same view. The position moves behind the whole run, ready for the next comparison.
            const auto takeNumber = [](const QString &text, int &position) {
                while (position < text.size() && text[position] == '0')
                    ++position;
                const int start = position;
                while (position < text.size() && text[position].isDigit())
                    ++position;
                return QStringView(text).mid(start, position - start);
            };
            const QStringView a = takeNumber(left, l);
            const QStringView b = takeNumber(right, r);
            // Without leading zeros the longer run is the greater number. Nothing is converted, so
            // long runs can't overflow.
            if (a.size() != b.size())
                return a.size() < b.size();
            // With equal length, the order of the text is the order of the numbers.
            if (a != b)
                return a < b;
        } else if (left[l] != right[r]) {
            return left[l] < right[r];
        } else {
            ++l;
            ++r;
        }
    }
    // At least one text is used up here, and the one with nothing left comes first: "a" before
    // "a1". For "a7" and "a07" neither comes before the other, though they differ.
    return left.size() - l < right.size() - r;
}
}

// The number of the type is the index of its row, so the table must keep the order of the enum,
// gaps included; the index isn't checked. For a gap the element is null.
const StyleKind &StyleKind::of(VyGenStyle::Type type)
{
    return kinds[type];
}

// A gap in the table gives false, since qstrncmp() accepts a null pointer.
bool StyleKind::isDataStyle() const
{
    return qstrncmp(element, "number:", 7) == 0;
}

// Gradients written as svg: elements are named by draw:name too, like the draw: ones; the rest use
// style:name.
const char *StyleKind::nameAttribute() const
{
    return qstrncmp(element, "draw:", 5) == 0 || qstrncmp(element, "svg:", 4) == 0 ? "draw:name" : "style:name";
}

// Relies on the values being sorted by set and, within a set, by the bytes of the name. Returns
// the first entry that isn't before the wanted one, which is either the entry itself or the place
// to insert it.
VyGenStyleData::Values::iterator VyGenStyleData::lowerBound(Values &values, VyGenStyle::PropertyType set, const char *name)
{
    return std::lower_bound(values.begin(), values.end(), name, [set](const Value &value, const char *wanted) {
        return value.set != set ? value.set < set : qstrcmp(value.name.constData(), wanted) < 0;
    });
}

// Keeps one entry for a name in a set: a second value overwrites the first. Inserting at the found
// place keeps the list sorted, so styles filled in a different order still compare equal and have
// the same hash.
void VyGenStyleData::replace(Values &values, VyGenStyle::PropertyType set, const char *name, const QString &text)
{
    const auto place = lowerBound(values, set, name);
    if (place != values.end() && place->set == set && place->name == name)
        place->text = text;
    else
        values.insert(place, {set, name, text});
}

// Children are identified by key and element together, so two different elements may share a key,
// while the same element under the same key is replaced.
void VyGenStyleData::replace(Children &children, const QString &key, const QString &markup)
{
    auto place = children.begin();
    // Entries with an equal key aren't passed over by the stop condition, so they are looked at
    // before the loop ends.
    for (; place != children.end() && !comesBefore(key, place->key); ++place) {
        if (place->key == key && elementOf(place->markup) == elementOf(markup)) {
            place->markup = markup;
            return;
        }
    }
    // The place is before the first greater key: "3" goes between "2" and "10". A new element
    // under an existing key comes after those already there.
    children.insert(place, {key, markup});
}

VyGenStyle::PropertyType VyGenStyleData::resolve(VyGenStyle::PropertyType set) const
{
    // A set that the caller names is taken as it is; DefaultType means the one that fits the
    // style.
    if (set != VyGenStyle::DefaultType)
        return set;
    const StyleKind &kind = StyleKind::of(type);
    // A family given to the constructor may differ from that of the type, and then it decides: a
    // paragraph type with the family "table-cell" gives TableCellType. An unknown family falls
    // through to the set of the type.
    if (kind.isStyleElement() && !family.isEmpty() && family != kind.family) {
        for (const StyleKind &other : kinds) {
            if (other.family && family == other.family)
                return other.properties;
        }
    }
    return kind.properties;
}

VyGenStyle::VyGenStyle(Type type, const char *family, const QString &parentName)
    : d(new VyGenStyleData)
{
    // A number that falls on a gap in the table becomes a page layout, so that later lookups by
    // d->type find an element.
    d->type = StyleKind::of(type).element ? type : PageLayoutStyle;
    d->family = family;
    d->parentName = parentName;
}

// These are defaulted here and not in the class because destroying or copying the data behind d
// needs VyGenStyleData to be complete.
VyGenStyle::~VyGenStyle() = default;
VyGenStyle::VyGenStyle(const VyGenStyle &other) = default;
VyGenStyle::VyGenStyle(VyGenStyle &&other) noexcept = default;
VyGenStyle &VyGenStyle::operator=(const VyGenStyle &other) = default;
VyGenStyle &VyGenStyle::operator=(VyGenStyle &&other) noexcept = default;

VyGenStyle::Type VyGenStyle::type() const
{
    return d->type;
}

// The family given to the constructor comes first, then that of the type; for kinds that have
// none, such as list styles, the result is empty.
QByteArray VyGenStyle::family() const
{
    return d->family.isEmpty() ? QByteArray(StyleKind::of(d->type).family) : d->family;
}

QString VyGenStyle::parentName() const
{
    return d->parentName;
}

void VyGenStyle::setParentName(const QString &name)
{
    d->parentName = name;
}

bool VyGenStyle::isDefaultStyle() const
{
    return d->isDefault;
}

void VyGenStyle::setDefaultStyle(bool on)
{
    d->isDefault = on;
}

bool VyGenStyle::autoStyleInStylesDotXml() const
{
    return d->inStylesDotXml;
}

void VyGenStyle::setAutoStyleInStylesDotXml(bool on)
{
    d->inStylesDotXml = on;
}

// The resolved set decides where the value goes: to the child elements, where the name is the key
// and the value the whole markup, to the plain attributes, or to the sorted properties under that
// set.
void VyGenStyle::addProperty(const char *name, const QString &value, PropertyType type)
{
    const PropertyType set = d.constData()->resolve(type);
    if (set == ChildElement)
        addChildElement(name, value);
    else if (set == DefaultType)
        addAttribute(name, value);
    else
        VyGenStyleData::replace(d->properties, set, name, value);
}

void VyGenStyle::addPropertyPt(const char *name, qreal points, PropertyType type)
{
    // The explicit QString settles which overload is meant: where QStringBuilder is in use, the
    // sum has a type of its own.
    addProperty(name, QString(NumberText(points).toString() + "pt"), type);
}

void VyGenStyle::addFontProperty(const QString &name, const QString &value)
{
    // "font-size" becomes fo:font-size, style:font-size-asian and style:font-size-complex, one for
    // each group of scripts. TextType is named because the style's own set may be another one, as
    // in a paragraph style.
    for (const QString &attribute : {"fo:" + name, "style:" + name + "-asian", "style:" + name + "-complex"})
        addProperty(attribute.toLatin1().constData(), value, TextType);
}

QString VyGenStyle::property(const char *name, PropertyType type) const
{
    // Resolved in the same way as in addProperty(), so a value is looked for where it was put. The
    // result is a null string if there is none.
    const PropertyType set = d->resolve(type);
    if (set == DefaultType)
        return attribute(name);
    if (set == ChildElement) {
        // Where several elements share a key, the first one stored is returned.
        for (const VyGenStyleData::Child &child : d->children) {
            if (child.key == name)
                return child.markup;
        }
        return QString();
    }
    for (const VyGenStyleData::Value &value : d->properties) {
        if (value.set == set && value.name == name)
            return value.text;
    }
    return QString();
}

QString VyGenStyle::property(const QString &name, PropertyType type) const
{
    return property(name.toUtf8().constData(), type);
}

void VyGenStyle::removeProperty(const char *name, PropertyType type)
{
    // constData() reads without detaching shared data.
    const PropertyType set = d.constData()->resolve(type);
    const auto isMeant = [&](const VyGenStyleData::Value &value) { return value.set == set && value.name == name; };
    auto &values = set == DefaultType ? d->attributes : d->properties;
    values.erase(std::remove_if(values.begin(), values.end(), isMeant), values.end());
    // A child is never stored among the properties, so the pass above finds nothing for this set.
    // Here every child with the key goes, whatever its element.
    if (set == ChildElement) {
        auto &children = d->children;
        children.erase(std::remove_if(children.begin(), children.end(), [&](const auto &child) { return child.key == name; }), children.end());
    }
}

void VyGenStyle::removeAllProperties(PropertyType type)
{
    // For kinds without a property set of their own, DefaultType stays DefaultType, and this
    // clears the attributes.
    const PropertyType set = d.constData()->resolve(type);
    auto &values = set == DefaultType ? d->attributes : d->properties;
    values.erase(std::remove_if(values.begin(), values.end(), [&](const auto &value) { return value.set == set; }), values.end());
    if (set == ChildElement)
        d->children.clear();
}

void VyGenStyle::copyPropertiesFromStyle(const VyGenStyle &source, VyGenStyle &target, PropertyType type)
{
    // Resolved for the source alone; the target gets the unresolved type and resolves it for
    // itself. So with DefaultType, the cell properties of a table-cell style become paragraph
    // properties in a paragraph style.
    const PropertyType from = source.d->resolve(type);
    if (from == ChildElement) {
        for (const VyGenStyleData::Child &child : source.d->children)
            target.addChildElement(child.key, child.markup);
        return;
    }
    const VyGenStyle copy(source); // it may be the target itself
    for (const VyGenStyleData::Value &value : from == DefaultType ? copy.d->attributes : copy.d->properties) {
        if (value.set == from)
            target.addProperty(value.name.constData(), value.text, type);
    }
}

// Attributes are stored under DefaultType, which removeProperty() and copyPropertiesFromStyle()
// compare with.
void VyGenStyle::addAttribute(const char *name, const QString &value)
{
    VyGenStyleData::replace(d->attributes, DefaultType, name, value);
}

void VyGenStyle::addAttributePt(const char *name, qreal points)
{
    addAttribute(name, QString(NumberText(points).toString() + "pt"));
}

QString VyGenStyle::attribute(const char *name) const
{
    for (const VyGenStyleData::Value &value : d->attributes) {
        if (value.name == name)
            return value.text;
    }
    return QString();
}

QString VyGenStyle::attribute(const QString &name) const
{
    return attribute(name.toUtf8().constData());
}

void VyGenStyle::addChildElement(const QString &key, const QString &markup)
{
    // The element decides and not the key: styles of headers and footers go to a list of their
    // own, which property() doesn't search.
    const QStringView element = elementOf(markup);
    if (element == QLatin1String("style:header-style") || element == QLatin1String("style:footer-style"))
        addStyleChildElement(key, markup);
    else
        VyGenStyleData::replace(d->children, key, markup);
}

void VyGenStyle::addStyleChildElement(const QString &key, const QString &markup)
{
    VyGenStyleData::replace(d->styleChildren, key, markup);
}

void VyGenStyle::addStyleMap(const QMap<QString, QString> &attributes)
{
    // Maps are kept in the order of the calls, also when two are equal, and that order counts in a
    // comparison.
    d->maps.push_back(attributes);
}

// Looks at content alone: a style with just a parent name, a family or the default flag is still
// empty.
bool VyGenStyle::isEmpty() const
{
    return d->attributes.empty() && d->properties.empty() && d->children.empty() && d->styleChildren.empty() && d->maps.empty();
}

bool VyGenStyle::operator==(const VyGenStyle &other) const
{
    const VyGenStyleData &a = *d;
    const VyGenStyleData &b = *other.d;
    // Styles that share their data are equal without a closer look. Families are compared through
    // family(), so one that was given explicitly equals the same one taken from the type.
    return &a == &b
        || (a.type == b.type && family() == other.family() && a.parentName == b.parentName && a.isDefault == b.isDefault
            && a.inStylesDotXml == b.inStylesDotXml && a.attributes == b.attributes && a.properties == b.properties
            && a.children == b.children && a.styleChildren == b.styleChildren && a.maps == b.maps);
}

// Must give equal styles equal hashes, so it may use less than operator== but nothing that
// operator== ignores. Flags, property sets and the keys of children are left out; styles that
// differ just there collide and are told apart by operator==.
uint qHash(const VyGenStyle &style, uint seed)
{
    uint hash = qHash(int(style.d->type), seed) ^ qHash(style.d->parentName, seed);
    for (const VyGenStyleData::Values *values : {&style.d->attributes, &style.d->properties}) {
        // The sum depends on the order, which works because the values are sorted and not kept in
        // the order they were added.
        for (const VyGenStyleData::Value &value : *values)
            hash = 31 * hash + qHash(value.text, qHash(value.name, seed));
    }
    for (const VyGenStyleData::Children *children : {&style.d->children, &style.d->styleChildren}) {
        for (const VyGenStyleData::Child &child : *children)
            hash = 31 * hash + qHash(child.markup, seed);
    }
    for (const auto &map : style.d->maps) {
        for (const QString &value : map)
            hash = 31 * hash + qHash(value, seed);
    }
    return hash;
}

// The same value, whatever type it comes in.

void VyGenStyle::addProperty(const char *name, const char *value, PropertyType type) { addProperty(name, QString::fromUtf8(value), type); }
void VyGenStyle::addProperty(const char *name, const QByteArray &value, PropertyType type) { addProperty(name, QString::fromUtf8(value), type); }
// The text goes to the const char * overload. Without that one, a literal would convert to bool
// sooner than to QString, and this would call itself endlessly.
void VyGenStyle::addProperty(const char *name, bool value, PropertyType type) { addProperty(name, value ? "true" : "false", type); }
void VyGenStyle::addProperty(const char *name, int value, PropertyType type) { addProperty(name, QString::number(value), type); }
void VyGenStyle::addProperty(const char *name, unsigned value, PropertyType type) { addProperty(name, QString::number(value), type); }
// The integer types have an overload each, because a long would otherwise be ambiguous between
// int, unsigned, double and the others.
void VyGenStyle::addProperty(const char *name, long value, PropertyType type) { addProperty(name, QString::number(value), type); }
void VyGenStyle::addProperty(const char *name, unsigned long value, PropertyType type) { addProperty(name, QString::number(value), type); }
void VyGenStyle::addProperty(const char *name, long long value, PropertyType type) { addProperty(name, QString::number(value), type); }
void VyGenStyle::addProperty(const char *name, unsigned long long value, PropertyType type) { addProperty(name, QString::number(value), type); }
// Takes float too, by promotion. The number gets no unit; lengths in points go through
// addPropertyPt().
void VyGenStyle::addProperty(const char *name, double value, PropertyType type) { addProperty(name, NumberText(value).toString(), type); }

void VyGenStyle::addAttribute(const char *name, const char *value) { addAttribute(name, QString::fromUtf8(value)); }
void VyGenStyle::addAttribute(const char *name, const QByteArray &value) { addAttribute(name, QString::fromUtf8(value)); }
// Relies on the const char * overload in the same way as addProperty() for bool.
void VyGenStyle::addAttribute(const char *name, bool value) { addAttribute(name, value ? "true" : "false"); }
void VyGenStyle::addAttribute(const char *name, int value) { addAttribute(name, QString::number(value)); }
void VyGenStyle::addAttribute(const char *name, unsigned value) { addAttribute(name, QString::number(value)); }
void VyGenStyle::addAttribute(const char *name, long value) { addAttribute(name, QString::number(value)); }
void VyGenStyle::addAttribute(const char *name, unsigned long value) { addAttribute(name, QString::number(value)); }
void VyGenStyle::addAttribute(const char *name, long long value) { addAttribute(name, QString::number(value)); }
void VyGenStyle::addAttribute(const char *name, unsigned long long value) { addAttribute(name, QString::number(value)); }
void VyGenStyle::addAttribute(const char *name, double value) { addAttribute(name, NumberText(value).toString()); }
