// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StyleReference.h"

#include "Dom.h"

#include <VyOdfStylesReader.h>

namespace
{
// These kinds are compared in find() as well as listed in the tables, so they are constants.
constexpr const char *listStyle = "list-style";
constexpr const char *fontFace = "font-face";
constexpr const char *dataStyle = "data-style";
constexpr const char *pageLayout = "page-layout";
constexpr const char *drawingPage = "drawing-page";

struct NamingAttribute {
    // With its prefix. In familiesOfElements this is the name of an element instead.
    const char *attribute;
    const char *kind;
};
// For these the attribute alone settles the kind, whatever element it stands on.
constexpr NamingAttribute namingAttributes[] = {
    {"chart:style-name", "chart"},
    {"draw:fill-gradient-name", "gradient"},
    {"draw:fill-hatch-name", "hatch"},
    {"draw:fill-image-name", "fill-image"},
    {"draw:marker-end", "marker"},
    {"draw:marker-start", "marker"},
    {"draw:opacity-name", "opacity"},
    {"draw:stroke-dash", "stroke-dash"},
    {"draw:text-style-name", "paragraph"},
    {"presentation:style-name", "presentation"},
    {"style:data-style-name", dataStyle},
    {"style:font-name", fontFace},
    {"style:font-name-asian", fontFace},
    {"style:font-name-complex", fontFace},
    {"style:list-style-name", listStyle},
    {"style:page-layout-name", pageLayout},
    {"table:default-cell-style-name", "table-cell"},
    {"text:cond-style-name", "paragraph"},
    {"text:style-override", listStyle},
    {"text:visited-style-name", "text"},
};

/// These say "style-name" for everything; the element tells which family is meant.
constexpr NamingAttribute familiesOfElements[] = {
    {"draw:page", drawingPage},
    {"presentation:notes", drawingPage},
    {"style:handout-master", drawingPage},
    {"style:master-page", drawingPage},
    {"table:covered-table-cell", "table-cell"},
    {"table:table", "table"},
    {"table:table-cell", "table-cell"},
    {"table:table-column", "table-column"},
    {"table:table-row", "table-row"},
    {"text:h", "paragraph"},
    {"text:list", listStyle},
    {"text:numbered-paragraph", listStyle},
    {"text:p", "paragraph"},
    {"text:ruby", "ruby"},
    {"text:section", "section"},
};

/// Every attribute of every drawing is looked up.
template<std::size_t size> QHash<QString, QString> hashed(const NamingAttribute (&table)[size])
{
    // The keys become QString here once, so that later lookups needn't convert the table again.
    QHash<QString, QString> kinds;
    for (const NamingAttribute &row : table)
        kinds.insert(row.attribute, row.kind);
    return kinds;
}

// Goes from the certain to the dependent: first the attribute alone, then the attribute together
// with its owner. An empty result makes the reference null, which is how attributes that name no
// style are told apart.
QString kindOf(const QDomElement &owner, const QString &attribute)
{
    static const QHash<QString, QString> kinds = hashed(namingAttributes);
    static const QHash<QString, QString> families = hashed(familiesOfElements);
    const auto kind = kinds.constFind(attribute);
    if (kind != kinds.cend())
        return *kind;
    // Lets the many attributes that have nothing to do with styles leave before the comparisons
    // below.
    if (!attribute.endsWith(QLatin1String("style-name")))
        return QString();

    // On "draw:page" this gives "drawing-page"; on an element that isn't in the table, such as
    // "draw:frame", it gives "graphic".
    if (attribute == QLatin1String("draw:style-name"))
        return families.value(Dom::name(owner), "graphic");
    // Likewise "text:p" gives "paragraph", and "text:span" falls back to "text".
    if (attribute == QLatin1String("text:style-name"))
        return families.value(Dom::name(owner), "text");
    // No fallback here: on an element outside the table the kind stays empty.
    if (attribute == QLatin1String("table:style-name"))
        return families.value(Dom::name(owner));
    // A parent is looked for in the family of the style that names it.
    if (attribute == QLatin1String("style:parent-style-name"))
        return Dom::attribute(owner, "style:family");
    // A condition inside a "style:style" leads to another style of the same family. Under any
    // other parent it is taken to lead to a data style.
    if (attribute == QLatin1String("style:apply-style-name")) {
        const QDomElement style = owner.parentNode().toElement();
        return Dom::name(style) == "style:style" ? Dom::attribute(style, "style:family") : QString(dataStyle);
    }
    return QString();
}

// Lookup by name alone may hit an element of another sort, which counts as not found. Null is let
// through.
const VyXmlElement *ifCalled(const VyXmlElement *style, const QString &localName)
{
    return style && style->localName() == localName ? style : nullptr;
}
}

StyleReference StyleReference::of(const QDomElement &owner, const QDomAttr &attribute)
{
    return {kindOf(owner, Dom::name(attribute)), attribute.value()};
}

// The kind decides which lookup of the reader is used, so a new kind in the tables may need a
// branch here too. Null means that nothing fits.
const VyXmlElement *StyleReference::find(const VyOdfStylesReader &styles) const
{
    // These have no family to search in, so the element's own name is checked afterwards.
    if (kind == listStyle || kind == fontFace || kind == pageLayout)
        return ifCalled(styles.findStyle(name), kind);
    if (kind == dataStyle) {
        const auto format = styles.dataFormats().constFind(name);
        return format == styles.dataFormats().constEnd() ? nullptr : &format->second;
    }
    // One kind stands for three elements. They are tried in this order, and the first hit wins.
    if (kind == "gradient") {
        for (const char *element : {"gradient", "linearGradient", "radialGradient"}) {
            if (const VyXmlElement *gradient = styles.drawStyle(element, name))
                return gradient;
        }
        return nullptr;
    }
    // For these the kind is also the name of the element; for what remains it is the family.
    static const QStringList drawKinds{"hatch", "fill-image", "marker", "opacity", "stroke-dash"};
    return drawKinds.contains(kind) ? styles.drawStyle(kind, name) : styles.findStyle(name, kind);
}
