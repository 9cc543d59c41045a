// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOdfStylesReader.h"

#include "VyXmlDocument.h"
#include "VyXmlNS.h"

#include <deque>

namespace
{
using ByName = QHash<QString, VyXmlElement *>;

/// Styles of one origin, by family and name, in the order of the document as well.
class Families
{
public:
    void add(const QString &family, const QString &name, VyXmlElement *style)
    {
        Family &styles = m_families[family];
        if (!styles.byName.contains(name))
            styles.byName.insert(name, style);
        styles.inOrder << *style;
    }
    VyXmlElement *find(const QString &name, const QString &family) const
    {
        const auto found = m_families.constFind(family);
        return found == m_families.constEnd() ? nullptr : found->byName.value(name);
    }
    VyXmlElement *find(const QString &name) const
    {
        for (const Family &styles : m_families) {
            if (VyXmlElement *style = styles.byName.value(name))
                return style;
        }
        return nullptr;
    }
    QList<VyXmlElement> all(const QString &family) const { return m_families.value(family).inOrder; }

private:
    struct Family {
        ByName byName;
        QList<VyXmlElement> inOrder;
    };
    QHash<QString, Family> m_families;
};

void addFirst(ByName &styles, const QString &name, VyXmlElement *style)
{
    if (!styles.contains(name))
        styles.insert(name, style);
}
}

class VyOdfStylesReader::Private
{
public:
    void readStyle(const VyXmlElement &element, Families &families, bool stylesDotXml);
    /// Where both files have a style of this name, the content's counts.
    void addNamed(ByName &styles, const QString &name, VyXmlElement *style, bool stylesDotXml)
    {
        if (stylesDotXml)
            addFirst(styles, name, style);
        else
            styles.insert(name, style);
    }

    void dropSigns();

    std::deque<VyXmlElement> elements; // never move
    Families common;
    Families contentAutomatic;
    Families stylesAutomatic;
    ByName defaults;
    ByName pageLayouts;
    ByName fontFaces;
    ByName lists;
    ByName masterPages;
    QHash<QString, ByName> draw;
    QHash<QString, QPair<VyOdfNumberStyles::NumericStyleFormat, VyXmlElement>> dataFormats;
    QStringList formatsOfNegatives; // of the document that is being read
};

void VyOdfStylesReader::Private::readStyle(const VyXmlElement &element, Families &families, bool stylesDotXml)
{
    elements.push_back(element);
    VyXmlElement *style = &elements.back();
    const QString &ns = element.namespaceURI();
    const QString &kind = element.localName();
    const QString name = element.attributeNS(VyXmlNS::style, "name");
    if (ns == VyXmlNS::number) {
        if (stylesDotXml && dataFormats.contains(name))
            return;
        const VyOdfNumberStyles::NumericStyleFormat format = VyOdfNumberStyles::loadOdfNumberStyle(element);
        for (const auto &[condition, target] : format.styleMaps) {
            if (QString(condition).remove(' ') == "value()<0")
                formatsOfNegatives << target;
        }
        dataFormats.insert(name, {format, element});
    } else if (ns == VyXmlNS::draw || ns == VyXmlNS::svg) {
        addNamed(draw[kind], element.attributeNS(VyXmlNS::draw, "name"), style, stylesDotXml);
    } else if (element.is(VyXmlNS::text, "list-style")) {
        addNamed(lists, name, style, stylesDotXml);
    } else if (element.is(VyXmlNS::style, "style")) {
        families.add(element.attributeNS(VyXmlNS::style, "family"), name, style);
    } else if (element.is(VyXmlNS::style, "default-style")) {
        defaults.insert(element.attributeNS(VyXmlNS::style, "family"), style);
    } else if (element.is(VyXmlNS::style, "page-layout")) {
        addNamed(pageLayouts, name, style, stylesDotXml);
    } else if (element.is(VyXmlNS::style, "font-face")) {
        addNamed(fontFaces, name, style, stylesDotXml);
    } else if (element.is(VyXmlNS::style, "master-page")) {
        addNamed(masterPages, name, style, stylesDotXml);
    }
}

/// Formats that apply only to negative numbers have the sign as a text, but a number shows its own.
void VyOdfStylesReader::Private::dropSigns()
{
    formatsOfNegatives.removeDuplicates();
    for (const QString &name : qAsConst(formatsOfNegatives)) {
        const auto found = dataFormats.find(name);
        if (found != dataFormats.end() && found->first.prefix.startsWith('-') && !found->second.hasAttributeNS(VyXmlNS::orvanta, "prefix"))
            found->first.prefix.remove(0, 1);
    }
    formatsOfNegatives.clear();
}

VyOdfStylesReader::VyOdfStylesReader()
    : d(new Private)
{
}

VyOdfStylesReader::~VyOdfStylesReader() = default;

void VyOdfStylesReader::createStyleMap(const VyXmlDocument &document, bool stylesDotXml)
{
    Families &automatic = stylesDotXml ? d->stylesAutomatic : d->contentAutomatic;
    for (VyXmlElement part = document.documentElement().firstChildElement(); !part.isNull(); part = part.nextSiblingElement()) {
        const bool isAutomatic = part.is(VyXmlNS::office, "automatic-styles");
        if (!isAutomatic && !part.is(VyXmlNS::office, "styles") && !part.is(VyXmlNS::office, "master-styles") && !part.is(VyXmlNS::office, "font-face-decls"))
            continue;
        for (VyXmlElement style = part.firstChildElement(); !style.isNull(); style = style.nextSiblingElement())
            d->readStyle(style, isAutomatic ? automatic : d->common, stylesDotXml);
    }
    d->dropSigns();
}

const VyXmlElement *VyOdfStylesReader::findStyle(const QString &name) const
{
    for (const ByName *styles : {&d->pageLayouts, &d->fontFaces, &d->lists}) {
        if (const VyXmlElement *style = styles->value(name))
            return style;
    }
    const auto dataFormat = d->dataFormats.constFind(name);
    if (dataFormat != d->dataFormats.constEnd())
        return &dataFormat->second;
    for (const Families *families : {&d->contentAutomatic, &d->common, &d->stylesAutomatic}) {
        if (const VyXmlElement *style = families->find(name))
            return style;
    }
    return d->masterPages.value(name);
}

const VyXmlElement *VyOdfStylesReader::findStyle(const QString &name, const QString &family) const
{
    for (const Families *families : {&d->contentAutomatic, &d->common, &d->stylesAutomatic}) {
        if (const VyXmlElement *style = families->find(name, family))
            return style;
    }
    return nullptr;
}

const VyXmlElement *VyOdfStylesReader::defaultStyle(const QString &family) const
{
    return d->defaults.value(family);
}

const VyXmlElement *VyOdfStylesReader::drawStyle(const QString &localName, const QString &name) const
{
    return d->draw.value(localName).value(name);
}

QList<VyXmlElement> VyOdfStylesReader::customStyles(const QString &family) const
{
    return d->common.all(family);
}

QList<VyXmlElement> VyOdfStylesReader::autoStyles(const QString &family, bool stylesDotXml) const
{
    return (stylesDotXml ? d->stylesAutomatic : d->contentAutomatic).all(family);
}

const QHash<QString, VyXmlElement *> &VyOdfStylesReader::masterPages() const
{
    return d->masterPages;
}

const QHash<QString, QPair<VyOdfNumberStyles::NumericStyleFormat, VyXmlElement>> &VyOdfStylesReader::dataFormats() const
{
    return d->dataFormats;
}
