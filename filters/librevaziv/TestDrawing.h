// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VmlReader.h"

#include <QDomDocument>
#include <QTemporaryDir>
#include <RevaZivImport.h>
#include <RevaZivRelationships.h>
#include <RevaZivThemesReader.h>
#include <testing/FullDisk.h>
#include <VyFilterChain.h>
#include <VyStore.h>
#include <VyXmlWriter.h>

/// Drawings on their way from a package into an ODF document, with the least of a document around them.
namespace TestDrawing
{
/// Reads what stands in "w:document" as text documents do, in "p:sld" as slides do.
class Host : public REVAZIV::VmlReader
{
public:
    using VmlReader::VmlReader;

    VyFilter::ConversionStatus read(REVAZIV::RevaZivReaderContext *context) override
    {
        m_context = static_cast<REVAZIV::DrawingReaderContext *>(context);
        readNextStartElement();
        m_isSlide = name() == "sld";
        const auto readChild = [this] {
            if (isElement("w:pict"))
                return read_pict();
            if (isElement("a:graphic"))
                return read_graphic();
            if (isElement("p:sp"))
                return read_sp();
            if (isElement("p:cxnSp"))
                return read_cxnSp();
            if (isElement("p:grpSp"))
                return read_grpSp();
            if (isElement("p:pic"))
                return read_pic();
            return VyFilter::StatusOk;
        };
        return readElement(qualifiedName().toLatin1(), readChild);
    }

protected:
    const char *shapePrefix() const override { return m_isSlide ? "p" : "pic"; }
    int defaultListLevel() const override { return m_isSlide ? 1 : 0; }
    bool pictureNeedsFrame() const override { return m_isSlide || VmlReader::pictureNeedsFrame(); }

    Status read_textbox() override
    {
        const auto readText = [this] {
            m_bodyWriter->startElement("text:p");
            m_bodyWriter->addTextSpan(readElementText(IncludeChildElements));
            m_bodyWriter->endElement();
            m_currentVmlProperties.hasText = true;
            return VyFilter::StatusOk;
        };
        return readElement("v:textbox", readText);
    }

private:
    bool m_isSlide = false;
};

class Import : public REVAZIV::RevaZivImport
{
public:
    explicit Import(VyFilterChain *chain)
        : RevaZivImport("text", nullptr)
    {
        setChain(chain);
    }

protected:
    bool acceptsSourceMimeType(const QByteArray &) const override { return true; }
    bool acceptsDestinationMimeType(const QByteArray &) const override { return true; }
    Status parseParts(VyOdfWriters *writers, REVAZIV::RevaZivRelationships *relationships, QString &error) override
    {
        REVAZIV::DrawingMLTheme theme;
        REVAZIV::RevaZivThemesReader themeReader(writers);
        REVAZIV::RevaZivThemesReaderContext themeContext(theme, relationships, this, "word", "theme.xml");
        loadAndParseDocumentFromFileIfExists("word/theme.xml", &themeReader, writers, error, &themeContext);
        Host host(writers);
        REVAZIV::DrawingReaderContext context(this, "word", "document.xml", relationships, &theme);
        context.colorMap = {{"tx1", "dk2"}};
        return loadAndParseDocument(&host, "word/document.xml", error, &context);
    }
};

struct Package {
    QByteArray body; ///< The children of the document or slide.
    const char *root = "w:document";
    QMap<QString, QByteArray> parts; ///< Under "word/"; those whose name ends with the number n have the id "rIdn".
    QByteArray damagedPart = {};
    bool isDiskFull = false; ///< For what the document becomes.
};

struct Result {
    int status = -1;
    QString error;
    QDomDocument content;
    QMap<QString, QByteArray> files;

    QList<QDomElement> all(const QString &tag) const
    {
        const QDomNodeList nodes = content.elementsByTagName(tag);
        QList<QDomElement> elements;
        for (int i = 0; i < nodes.size(); ++i)
            elements << nodes.at(i).toElement();
        return elements;
    }
    QDomElement first(const QString &tag) const { return all(tag).value(0); }

    /// A property of the automatic style that the element names, whatever group it stands in.
    QString property(const QDomElement &element, const QString &name) const
    {
        const QString style = element.attribute(element.hasAttribute("draw:style-name") ? "draw:style-name" : "text:style-name");
        for (const QDomElement &candidate : all("style:style")) {
            for (QDomElement group = candidate.firstChildElement(); !group.isNull(); group = group.nextSiblingElement()) {
                if (candidate.attribute("style:name") == style && group.hasAttribute(name))
                    return group.attribute(name);
            }
        }
        return QString();
    }
};

inline Result convert(const Package &package)
{
    // clang-format off
    static const QByteArray namespaces =
        " xmlns:w=\"w\" xmlns:p=\"p\" xmlns:a=\"http://schemas.openxmlformats.org/drawingml/2006/main\" xmlns:pic=\"pic\" xmlns:v=\"v\""
        " xmlns:o=\"o\" xmlns:w10=\"w10\" xmlns:r=\"r\" xmlns:c=\"c\" xmlns:lc=\"lc\" xmlns:mc=\"mc\"";
    // clang-format on
    QTemporaryDir folder;
    const QString input = folder.filePath("in.docx"), output = folder.filePath("out.odt");
    {
        QByteArray relationships = "<Relationships>";
        const std::unique_ptr<VyStore> store(VyStore::createStore(input, VyStore::Write));
        for (auto part = package.parts.begin(); part != package.parts.end(); ++part) {
            const QString number = part.key().section('.', 0, 0).right(1);
            if (!part.key().contains("_rels/"))
                relationships += "<Relationship Id=\"rId" + number.toLatin1() + "\" Type=\"t\" Target=\"" + part.key().toLatin1() + "\"/>";
            QByteArray data = part.value();
            if (data.startsWith("<c:chartSpace"))
                data.insert(int(qstrlen("<c:chartSpace")), namespaces);
            store->addDataToFile(data, "word/" + part.key());
        }
        relationships += "<Relationship Id=\"rId9\" Type=\"t\" Target=\"http://example.org/a b\" TargetMode=\"External\"/></Relationships>";
        store->addDataToFile("<Types/>", "[Content_Types].xml");
        store->addDataToFile(relationships, "word/_rels/document.xml.rels");
        const QByteArray root(package.root);
        store->addDataToFile('<' + root + namespaces + '>' + package.body + "</" + root + '>', "word/document.xml");
        store->finalize();
    }
    if (!package.damagedPart.isEmpty()) {
        QFile file(input);
        file.open(QIODevice::ReadWrite);
        const QByteArray name = "word/" + package.damagedPart;
        file.seek(file.readAll().indexOf(name) + name.size());
        file.putChar('\xff'); // no compressed data starts with it
    }
    VyFilterChain chain(input, output);
    Import import(&chain);
    Result result;
    std::optional<FullDisk> disk;
    if (package.isDiskFull)
        disk.emplace();
    result.status = import.convert("application/in", "application/vnd.oasis.opendocument.text");
    disk.reset();
    result.error = import.errorMessage();
    if (result.status != VyFilter::StatusOk)
        return result;
    const std::unique_ptr<VyStore> store(VyStore::createStore(output, VyStore::Read));
    for (const QString &name : store->fileNames())
        store->extractFile(name, result.files[name]);
    QString message;
    if (!result.content.setContent(result.files.value("content.xml"), &message))
        result.error = message;
    return result;
}

inline Result convert(const QByteArray &body, const char *root = "w:document")
{
    return convert(Package{body, root, {}});
}
}
