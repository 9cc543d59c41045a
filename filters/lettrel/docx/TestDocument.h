// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DocxReader.h"

#include <QDomDocument>
#include <QFile>
#include <QTemporaryDir>
#include <VyFilterChain.h>
#include <VyStore.h>

/// Small word-processing documents and what becomes of them.
namespace TestDocument
{
// What is left of a conversion once its temporary folder is gone. `files` has the entries of the
// output by name, and the two documents are parsed from them; without output they stay empty.
struct Result {
    int status = -1;
    QString error;
    bool hasOutput = false;
    QMap<QString, QByteArray> files;
    QDomDocument content, styles;

    QString text() const; ///< The whole text in one line; see `outline`.
    QList<QDomElement> all(const QString &tag) const;
    /// A property of the automatic style that the element names, whatever group it stands in.
    QString property(const QDomElement &element, const QString &name) const;
};

struct Document {
    // Used only when `parts` has no "document.xml".
    QByteArray body; ///< The children of w:body.
    /// Under "word/", with their root elements. Each has the id of its name without ending, and its type is that without number.
    QMap<QString, QByteArray> parts;
    // This type goes into the package's list of types, while `sourceType` is what the reader is
    // told from outside, so the two can be made to disagree.
    QByteArray mainType = "application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml";
    QByteArray moreTypes; ///< Of other parts.
    QByteArray sourceType = "application/vnd.openxmlformats-officedocument.wordprocessingml.document";
};

// clang-format off
const QByteArray namespaces =
    " xmlns:w=\"http://schemas.openxmlformats.org/wordprocessingml/2006/main\" xmlns:r=\"r\" xmlns:mc=\"mc\" xmlns:v=\"v\" xmlns:o=\"o\""
    " xmlns:wp=\"wp\" xmlns:a=\"http://schemas.openxmlformats.org/drawingml/2006/main\" xmlns:pic=\"pic\" xmlns:m=\"math\"";
// clang-format on

inline QByteArray element(const QByteArray &name, const QByteArray &content)
{
    // The prefixes are declared on the root, so fragments can use them freely. Content goes in as
    // it is and must be escaped already.
    return '<' + name + namespaces + '>' + content + "</" + name + '>';
}

inline QByteArray run(const QByteArray &text)
{
    return "<w:r><w:t>" + text + "</w:t></w:r>";
}

inline QByteArray paragraph(const QByteArray &text, const QByteArray &properties = QByteArray())
{
    return "<w:p><w:pPr>" + properties + "</w:pPr>" + run(text) + "</w:p>";
}

/// Ends a section with pages of this width.
inline QByteArray section(const QByteArray &width, const QByteArray &more = QByteArray())
{
    // Lengths are in twips: a width of 12240 leaves 10800 for the text between the two margins of
    // 720. `more` comes first, where the format wants references to headers and footers.
    return "<w:sectPr>" + more + "<w:pgSz w:w=\"" + width + "\" w:h=\"15000\"/><w:pgMar w:top=\"1440\" w:left=\"720\" w:right=\"720\" w:bottom=\"1440\" w:header=\"720\" w:footer=\"720\"/></w:sectPr>";
}

inline void write(const Document &document, const QString &path)
{
    const QByteArray office = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/";
    const std::unique_ptr<VyStore> store(VyStore::createStore(path, VyStore::Write));
    QByteArray relationships;
    for (auto part = document.parts.begin(); part != document.parts.end(); ++part) {
        // "header1.xml" gives the id "header1", and without its digits the type "header".
        const QByteArray name = part.key().toUtf8(), id = name.left(name.indexOf('.'));
        QByteArray type = id;
        while (!type.isEmpty() && isdigit(type.back()))
            type.chop(1);
        relationships += "<Relationship Id=\"" + id + "\" Type=\"" + office + type + "\" Target=\"" + name + "\"/>";
        store->addDataToFile(part.value(), "word/" + part.key());
    }
    // These two are in each document under fixed ids: an address with a bare blank, and a target
    // whose blank is encoded.
    relationships += "<Relationship Id=\"web\" Type=\"" + office + "hyperlink\" Target=\"http://example.org/a b\" TargetMode=\"External\"/>";
    relationships += "<Relationship Id=\"encoded\" Type=\"" + office + "image\" Target=\"my%20picture.png\"/>";
    const QByteArray list = "<Relationships>" + relationships + "</Relationships>";
    store->addDataToFile(list, "word/_rels/document.xml.rels");
    // Ids are looked up beside the part that uses them, so a part called "header.xml" gets the
    // same list as the main text.
    store->addDataToFile(list, "word/_rels/header.xml.rels");
    store->addDataToFile("<Types><Override PartName=\"/word/document.xml\" ContentType=\"" + document.mainType + "\"/>" + document.moreTypes + "</Types>", "[Content_Types].xml");
    store->addDataToFile("<Relationships><Relationship Id=\"d\" Type=\"" + office + "officeDocument\" Target=\"word/document.xml\"/></Relationships>", "_rels/.rels");
    if (!document.parts.contains("document.xml"))
        store->addDataToFile(element("w:document", "<w:body>" + document.body + "</w:body>"), "word/document.xml");
    store->finalize();
}

inline Result convertFile(const QString &input, const QByteArray &sourceType)
{
    // The folder is deleted on return, so everything that a test may ask for is copied into the
    // result before.
    QTemporaryDir folder;
    const QString output = folder.filePath("out.odt");
    VyFilterChain chain(input, output);
    DocxReader reader;
    reader.setChain(&chain);
    Result result;
    result.status = reader.convert(sourceType, "application/vnd.oasis.opendocument.text");
    result.error = reader.errorMessage();
    result.hasOutput = QFile::exists(output);
    if (!result.hasOutput)
        return result;
    const std::unique_ptr<VyStore> store(VyStore::createStore(output, VyStore::Read));
    for (const QString &name : store->fileNames())
        store->extractFile(name, result.files[name]);
    // Both parts must be there and be XML. A failure shows in `error` alone, while `status` keeps
    // what the reader returned.
    if (!result.content.setContent(result.files.value("content.xml")) || !result.styles.setContent(result.files.value("styles.xml")))
        result.error = "not well-formed";
    return result;
}

inline Result convert(const Document &document)
{
    QTemporaryDir folder;
    // The input's folder lives until convertFile has returned.
    const QString input = folder.filePath("in.docx");
    write(document, input);
    return convertFile(input, document.sourceType);
}

inline Result convert(const QByteArray &body)
{
    Document document;
    document.body = body;
    return convert(document);
}

/// Text as it is, paragraphs end with "|", links are "<target:text>", everything else with content "{element:text}".
inline QString outline(const QDomNode &node)
{
    QString inside;
    // Children are turned into text first, and the element then decides whether to pass them on,
    // wrap them or drop them.
    for (QDomNode child = node.firstChild(); !child.isNull(); child = child.nextSibling())
        inside += outline(child);
    if (node.isText())
        return node.nodeValue();
    // Takes the name behind the prefix, so text:p and text:h are "p" and "h".
    const QString tag = node.nodeName().section(':', 1);
    // A text:s counts as one blank here, whatever number it carries.
    if (tag == "tab" || tag == "line-break" || tag == "s")
        return tag == "tab" ? "\t" : (tag == "s" ? " " : "\n");
    if (tag == "p" || tag == "h")
        return inside + '|';
    if (tag == "a")
        return '<' + node.toElement().attribute("xlink:href") + ':' + inside + '>';
    static const QStringList transparent{"span", "text", "list", "list-item", "section"};
    static const QStringList silent{"soft-page-break", "bookmark-start", "bookmark-end", "table-column", "note-citation"};
    // An unlisted element shows up in braces with its content, so output that a test didn't expect
    // can't go unnoticed.
    return transparent.contains(tag) ? inside : (silent.contains(tag) ? QString() : '{' + tag + ':' + inside + '}');
}

inline QString Result::text() const
{
    // Without an office:text the node is null, and the outline is "{:}".
    return outline(content.elementsByTagName("office:text").at(0));
}

inline QList<QDomElement> Result::all(const QString &tag) const
{
    const QDomNodeList nodes = content.elementsByTagName(tag);
    QList<QDomElement> elements;
    for (int i = 0; i < nodes.size(); ++i)
        elements << nodes.at(i).toElement();
    return elements;
}

inline QString Result::property(const QDomElement &element, const QString &name) const
{
    // The attributes are tried in this order, and the first style that has the property wins.
    for (const char *attribute : {"text:style-name", "draw:style-name", "table:style-name"}) {
        // Looks through content.xml only. Neither parent styles nor those in styles.xml are asked.
        for (const QDomElement &style : all("style:style")) {
            if (!element.hasAttribute(attribute) || style.attribute("style:name") != element.attribute(attribute))
                continue;
            // The style's own attributes come first, such as its parent or master page, then those
            // of its property groups.
            if (style.hasAttribute(name))
                return style.attribute(name);
            for (QDomElement group = style.firstChildElement(); !group.isNull(); group = group.nextSiblingElement()) {
                if (group.hasAttribute(name))
                    return group.attribute(name);
            }
        }
    }
    // An empty string stands for an unknown style as well as for a property that isn't set.
    return QString();
}
}
