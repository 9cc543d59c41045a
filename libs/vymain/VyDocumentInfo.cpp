// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyDocumentInfo.h"

#include "VyComponentData.h"

#include <KConfigGroup>
#include <QMap>
#include <VyOdfWriteStore.h>
#include <VyStore.h>
#include <VyStoreDevice.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

namespace
{
/// Where the information stands in meta.xml.
struct MetaElement {
    const char *key;
    const char *element;
};
// Read in both directions: load looks for the element, save goes through the keys in this order. A
// key that is not listed here can be set and asked for, but is not written.
constexpr MetaElement aboutElements[] = {
    {"title", "dc:title"},
    {"comments", "dc:description"},
    {"subject", "dc:subject"},
    {"keyword", "meta:keyword"}, // one element each
    {"creation-date", "meta:creation-date"},
    {"date", "dc:date"},
    {"print-date", "meta:print-date"},
    {"editing-cycles", "meta:editing-cycles"},
};
constexpr const char *creatorElement = "dc:creator";
constexpr const char *generatorElement = "meta:generator";
constexpr const char *userDefinedElement = "meta:user-defined";
// Entries of this kind with another name are kept as markup and not as author information.
constexpr const char *userDefinedAuthorKeys[] = {"email", "company"};

/// The name with the suite's own prefixes, whatever the file uses.
QByteArray elementName(const VyXmlElement &element)
{
    return QByteArray(VyXmlNS::prefix(element.namespaceURI())) + ':' + element.localName().toUtf8();
}

void writeElement(VyXmlWriter &writer, const char *name, const QString &text)
{
    writer.startElement(name);
    writer.addTextNode(text);
    writer.endElement();
}
}

// A keyword is held twice: joined under "keyword" in the first map, which is what callers see and
// set, and one by one in the list, which only load fills. save compares the two to find out
// whether the text was changed since.
struct VyDocumentInfo::Private {
    QMap<QString, QString> about;
    QMap<QString, QString> author;
    QStringList keywords; // of the file: one may hold a comma
    QString originalGenerator;
    QByteArray otherElements; // markup

    // Sorts one child of office:meta into the maps. What it does not know is kept as markup, so
    // that saving does not lose it.
    void load(const VyXmlElement &element)
    {
        const QByteArray name = elementName(element);
        if (name == creatorElement) {
            author.insert("creator", element.text());
            return;
        }
        // Dropped, because save writes a generator of its own; kept as markup it would stand there
        // twice.
        if (name == generatorElement)
            return;
        for (const MetaElement &known : aboutElements) {
            if (name == known.element) {
                QString &value = about[known.key];
                // Repeated elements are joined: "one" and then "two" give "one, two". An empty
                // first value leaves no comma in front.
                value = value.isEmpty() ? element.text() : value + ", " + element.text();
                if (qstrcmp(known.key, "keyword") == 0)
                    keywords.append(element.text());
                return;
            }
        }
        if (name == userDefinedElement) {
            const QString key = element.attributeNS(VyXmlNS::meta, "name");
            for (const char *known : userDefinedAuthorKeys) {
                if (key == known) {
                    author.insert(key, element.text());
                    return;
                }
            }
        }
        otherElements += VyXml::toXml(element);
    }

    void save(VyXmlWriter &writer) const
    {
        const QString generator = "Orvanta/" ORVANTA_VERSION;
        // With "some filter" as the original generator, the version is followed by " (some
        // filter)".
        writeElement(writer, generatorElement,
                     originalGenerator.isEmpty() ? generator : generator + " (" + originalGenerator + ')');
        for (const MetaElement &known : aboutElements) {
            // A key set to an empty text is still contained, and gives an empty element.
            if (!about.contains(known.key))
                continue;
            const QString value = about.value(known.key);
            if (qstrcmp(known.key, "keyword") != 0) {
                writeElement(writer, known.element, value);
                continue;
            }
            // A single keyword "a, b" read from a file equals its joined text and goes back as one
            // element. Once the text is set to "one, two" it no longer matches, is split at the
            // comma, and becomes two elements without the blank.
            const bool isUnchanged = value == keywords.join(", ");
            const QStringList words = isUnchanged ? keywords : value.split(',', Qt::SkipEmptyParts);
            for (const QString &keyword : words)
                writeElement(writer, known.element, keyword.trimmed());
        }
        if (author.contains("creator"))
            writeElement(writer, creatorElement, author.value("creator"));
        for (const char *key : userDefinedAuthorKeys) {
            // Looks only into the document's own map, so the user's settings that authorInfo falls
            // back to do not get into the file.
            if (!author.contains(key))
                continue;
            writer.startElement(userDefinedElement);
            writer.addAttribute("meta:name", key);
            writer.addTextNode(author.value(key));
            writer.endElement();
        }
        writer.addCompleteElement(otherElements);
    }
};

VyDocumentInfo::VyDocumentInfo(QObject *parent)
    : QObject(parent)
    , d(new Private)
{
}

VyDocumentInfo::~VyDocumentInfo() = default;

QString VyDocumentInfo::aboutInfo(const QString &key) const
{
    return d->about.value(key);
}

void VyDocumentInfo::setAboutInfo(const QString &key, const QString &text)
{
    d->about.insert(key, text);
}

QString VyDocumentInfo::authorInfo(const QString &key) const
{
    // An empty text that was set counts as well, and hides the one from the settings.
    if (d->author.contains(key))
        return d->author.value(key);
    return VyComponentData().config()->group("Author").readEntry(key, QString());
}

void VyDocumentInfo::setAuthorInfo(const QString &key, const QString &text)
{
    d->author.insert(key, text);
}

void VyDocumentInfo::setOriginalGenerator(const QString &generator)
{
    d->originalGenerator = generator;
}

void VyDocumentInfo::loadOdf(const VyXmlDocument &meta)
{
    *d = Private();
    const VyXmlElement information = VyXml::namedItemNS(meta.documentElement(), VyXmlNS::office, "meta");
    for (VyXmlElement child = information.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        d->load(child);
}

// Writes the entry and then names it in the manifest. False if the entry cannot be opened or
// closed.
bool VyDocumentInfo::saveOdf(VyStore *store, VyXmlWriter *manifest) const
{
    if (!store->open("meta.xml"))
        return false;
    VyStoreDevice device(store);
    std::unique_ptr<VyXmlWriter> writer(VyOdfWriteStore::createOasisXmlWriter(&device, "office:document-meta"));
    writer->startElement("office:meta");
    d->save(*writer);
    writer->endElement();
    // The first end belongs to office:meta, this one to the root that the writer was created with.
    writer->endElement();
    writer->endDocument();
    // The writer works through the device into the open entry, so it has to go before the store
    // closes that entry.
    writer.reset();
    manifest->addManifestEntry("meta.xml", "text/xml");
    return store->close();
}
