// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EpubFile.h"

#include "OdfParser.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <QUuid>
#include <VyStoreDevice.h>
#include <VyXmlWriter.h>

namespace
{
// Writes the collected files as one EPUB 2 package: the container entry, the package description,
// the table of contents, then the files themselves. writeEpub works out the book's identity once
// and hands it to both writeOpf and writeNcx, so that the identifier in the two entries agrees.
// The XML entries go through writeXml, which opens, fills and closes one store entry at a time.
// The first step that fails ends the chain, and its status goes to the caller. Files have to be
// added beforehand, because manifest, spine and contents are built from files().
constexpr const char *pageType = "application/xhtml+xml";
constexpr const char *opfNamespace = "http://www.idpf.org/2007/opf";

// The entry is closed even when the XML writer reports an error, because close() is evaluated
// first; success needs both. `write` only has to produce the elements and never touches the store.
VyFilter::ConversionStatus writeXml(VyStore &store, const QString &name, const std::function<void(VyXmlWriter &)> &write)
{
    if (!store.open(name))
        return VyFilter::StatusWriteFailed;
    VyStoreDevice device(&store);
    VyXmlWriter xml(&device);
    write(xml);
    const bool isWritten = !xml.hasError();
    return store.close() && isWritten ? VyFilter::StatusOk : VyFilter::StatusWriteFailed;
}

void writeText(VyXmlWriter &xml, const char *element, const QString &text)
{
    xml.startElement(element);
    xml.addTextNode(text);
    xml.endElement();
}

void writeMeta(VyXmlWriter &xml, const char *name, const QString &content)
{
    xml.startElement("meta");
    xml.addAttribute("name", name);
    xml.addAttribute("content", content);
    xml.endElement();
}
}

VyFilter::ConversionStatus EpubFile::writeEpub(const QString &fileName, const QByteArray &mimeType,
                                               const OdfParser &document) const
{
    const std::unique_ptr<VyStore> store(VyStore::createStore(fileName, VyStore::Write, mimeType));
    if (store->bad())
        return VyFilter::StatusFileNotFound;
    const Identity identity = identityOf(document);
    VyFilter::ConversionStatus status = writeMetaInf(*store);
    if (status == VyFilter::StatusOk)
        status = writeOpf(*store, identity);
    if (status == VyFilter::StatusOk)
        status = writeNcx(*store, identity);
    if (status == VyFilter::StatusOk)
        status = writeFiles(*store);
    // Finalized only after all entries succeeded. After a failure the store is just destroyed and
    // the earlier status is kept.
    if (status == VyFilter::StatusOk && !store->finalize())
        status = VyFilter::StatusWriteFailed;
    return status;
}

// The title has already fallen back to the file name in OdfParser, and the author has been trimmed
// there. Only the language needs a default here, because writeOpf writes dc:language in any case.
EpubFile::Identity EpubFile::identityOf(const OdfParser &document)
{
    Identity identity;
    identity.title = document.metadata().value("title").trimmed();
    identity.author = document.metadata().value("author");
    identity.language = document.metadata().value("language").trimmed();
    if (identity.language.isEmpty())
        identity.language = "en";
    const QString traits = identity.title + '\n' + identity.author + '\n' + document.fileName();
    // A version 5 UUID is a hash, not a random number: the same title, author and file name give
    // the same identifier on each conversion, and changing one of them gives another. The text
    // takes no part, so an edited document keeps its identifier. The line breaks in `traits` keep
    // "ab" by "c" apart from "a" by "bc".
    identity.identifier = "urn:uuid:" + QUuid::createUuidV5(QUuid(), traits).toString(QUuid::WithoutBraces);
    return identity;
}

// content.opf and toc.ncx lie in the prefix folder themselves, so their links must be relative to
// it: "OEBPS/chapter1.xhtml" becomes "chapter1.xhtml". A name without the prefix is passed on as
// it is.
QString EpubFile::hrefOf(const CollectedFile &file) const
{
    return file.fileName.startsWith(storePrefix()) ? file.fileName.mid(storePrefix().size()) : file.fileName;
}

VyFilter::ConversionStatus EpubFile::writeMetaInf(VyStore &store) const
{
    return writeXml(store, "META-INF/container.xml", [this](VyXmlWriter &xml) {
        xml.startElement("container");
        xml.addAttribute("version", "1.0");
        xml.addAttribute("xmlns", "urn:oasis:names:tc:opendocument:xmlns:container");
        xml.startElement("rootfiles");
        xml.startElement("rootfile");
        // This path counts from the root of the package, so the prefix stays, unlike in the links
        // that hrefOf makes.
        xml.addAttribute("full-path", storePrefix() + "content.opf");
        xml.addAttribute("media-type", "application/oebps-package+xml");
        xml.endElement();
        xml.endElement();
        xml.endElement();
    });
}

VyFilter::ConversionStatus EpubFile::writeOpf(VyStore &store, const Identity &identity) const
{
    const auto writeItem = [](VyXmlWriter &xml, const QString &id, const QString &href, const QByteArray &mimeType) {
        xml.startElement("item");
        xml.addAttribute("id", id);
        xml.addAttribute("href", href);
        xml.addAttribute("media-type", mimeType);
        xml.endElement();
    };
    return writeXml(store, storePrefix() + "content.opf", [&](VyXmlWriter &xml) {
        xml.startElement("package");
        xml.addAttribute("version", "2.0");
        xml.addAttribute("xmlns", opfNamespace);
        xml.addAttribute("xmlns:dc", "http://purl.org/dc/elements/1.1/");
        xml.addAttribute("xmlns:opf", opfNamespace);
        // Refers to the id of the dc:identifier element below; the two have to change together.
        xml.addAttribute("unique-identifier", "BookId");

        xml.startElement("metadata");
        writeText(xml, "dc:title", identity.title);
        if (!identity.author.isEmpty())
            writeText(xml, "dc:creator", identity.author);
        writeText(xml, "dc:language", identity.language);
        xml.startElement("dc:identifier");
        xml.addAttribute("id", "BookId");
        xml.addAttribute("opf:scheme", "UUID");
        xml.addTextNode(identity.identifier);
        xml.endElement();
        xml.endElement();

        xml.startElement("manifest");
        for (const CollectedFile &file : files())
            writeItem(xml, file.id, hrefOf(file), file.mimeType);
        // The contents are not among files(), so they are listed by hand. The spine refers to this
        // id, and no collected file may use it as well.
        writeItem(xml, "ncx", "toc.ncx", "application/x-dtbncx+xml");
        xml.endElement();

        xml.startElement("spine");
        xml.addAttribute("toc", "ncx");
        // The spine is the reading order, which makes the order of the addFile calls matter.
        // Pictures and other files that are not pages appear in the manifest only.
        for (const CollectedFile &file : files()) {
            if (file.mimeType != pageType)
                continue;
            xml.startElement("itemref");
            xml.addAttribute("idref", file.id);
            xml.endElement();
        }
        xml.endElement();
        xml.endElement();
    });
}

VyFilter::ConversionStatus EpubFile::writeNcx(VyStore &store, const Identity &identity) const
{
    const auto writeLabel = [](VyXmlWriter &xml, const char *element, const QString &text) {
        xml.startElement(element);
        writeText(xml, "text", text);
        xml.endElement();
    };
    // One entry of the contents. The list is flat and in reading order; the nesting is worked out
    // from the levels when it is written.
    struct Point {
        int level;
        QString label, target;
    };
    std::vector<Point> points;
    const CollectedFile *firstPage = nullptr;
    bool leadsToText = false;
    for (const CollectedFile &file : files()) {
        if (!firstPage && file.mimeType == pageType)
            firstPage = &file;
        if (!file.label.isEmpty())
            points.push_back({1, file.label, hrefOf(file)});
        for (const BookHeading &heading : file.headings)
            points.push_back({heading.level, heading.label, hrefOf(file) + '#' + heading.id});
        // Looks at the points gathered so far. If a chapter has no label and the end notes, added
        // last, have one, the list is still empty at the chapter and the end notes are passed
        // over, so this stays false and the first page gets an entry under the book's title.
        leadsToText |= !points.empty() && file.id != endnotesId();
    }
    if (!leadsToText && firstPage) // no reader opens a book without contents
        points.insert(points.begin(), {1, identity.title, hrefOf(*firstPage)});

    const auto writePoints = [&](VyXmlWriter &xml) { // each inside the one before that stands above it
        // Levels of the navPoint elements not yet ended, outermost first. They rise strictly,
        // because closeFrom removes equal and deeper ones before a new one is added.
        std::vector<int> open;
        const auto closeFrom = [&](int level) {
            for (; !open.empty() && open.back() >= level; open.pop_back())
                xml.endElement();
        };
        int count = 0;
        for (const Point &point : points) {
            // An element stays open after its content so that deeper points can go inside. For
            // levels 1, 2, 3, 2 the last point ends the 3 and the earlier 2 and lands inside the
            // 1. After a jump from 1 to 3, the 3 sits directly in the 1.
            closeFrom(point.level);
            open.push_back(point.level);
            xml.startElement("navPoint");
            xml.addAttribute("id", "navpoint-" + QString::number(++count));
            xml.addAttribute("playOrder", count);
            writeLabel(xml, "navLabel", point.label);
            xml.startElement("content");
            xml.addAttribute("src", point.target);
            xml.endElement();
        }
        // No level is below 1, so this ends whatever is still open before navMap itself is ended.
        closeFrom(1);
    };
    const auto isDeeper = [](const Point &point, const Point &other) { return point.level < other.level; };
    // For an empty list max_element returns end(), which must not be dereferenced, hence the
    // separate case.
    const int depth = points.empty() ? 1 : std::max_element(points.begin(), points.end(), isDeeper)->level;
    return writeXml(store, storePrefix() + "toc.ncx", [&](VyXmlWriter &xml) {
        xml.startElement("ncx");
        xml.addAttribute("version", "2005-1");
        xml.addAttribute("xml:lang", identity.language);
        xml.addAttribute("xmlns", "http://www.daisy.org/z3986/2005/ncx/");
        xml.startElement("head");
        writeMeta(xml, "dtb:uid", identity.identifier);
        writeMeta(xml, "dtb:depth", QString::number(depth));
        writeMeta(xml, "dtb:totalPageCount", "0");
        writeMeta(xml, "dtb:maxPageNumber", "0");
        xml.endElement();
        writeLabel(xml, "docTitle", identity.title);
        writeLabel(xml, "docAuthor", identity.author);

        xml.startElement("navMap");
        writePoints(xml);
        xml.endElement();
        xml.endElement();
    });
}
