// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocBinImport.h"

#include "../WordLayoutRules.h"
#include "Document.h"
#include "MarkupBuffer.h"
#include "Table.h"

#include <KLocalizedString>
#include <LittleEndianInputStream.h>
#include <memory>
#include <Ole2.h>
#include <OlderFile.h>
#include <ParseErrors.h>
#include <records/WordFile.h>
#include <VyFilterChain.h>
#include <VyGenStyles.h>
#include <VyOdfWriteStore.h>
#include <VyStore.h>
#include <VyStoreDevice.h>

namespace
{
constexpr char odfText[] = "application/vnd.oasis.opendocument.text";
constexpr int firstWithTableStream = 0xC1;

VyFilter::ConversionStatus readStreams(const QString &path, WordStreams &streams)
{
    Ole2::Storage storage(path);
    if (!storage.open())
        return VyFilter::StatusUnreadable;
    const auto read = [&storage](const char *name) {
        Ole2::Stream stream(&storage, name);
        return stream.fail() ? QByteArray() : stream.readAll();
    };
    streams.document = read("WordDocument");

    MSO::FibBase fib;
    try {
        LittleEndianInputStream in(streams.document);
        MSO::parse(in, fib);
    } catch (const IOException &) {
        return VyFilter::StatusUnreadable;
    }
    if (fib.fEncrypted)
        return VyFilter::StatusPasswordProtected;
    streams.tables = read(fib.fWhichTblStm ? "1Table" : "0Table");
    if (streams.tables.isEmpty() && fib.nFib >= firstWithTableStream)
        return VyFilter::StatusUnreadable;
    streams.data = read("Data");
    WordBin::modernize(streams.document, streams.tables, streams.data);
    streams.summary = read("SummaryInformation");
    streams.moreSummary = read("DocumentSummaryInformation");
    streams.objects = readEmbeddedObjects(storage);
    return VyFilter::StatusOk;
}

bool writePart(VyStore &store, VyXmlWriter &manifest, const char *name, const char *root, const QByteArray &content)
{
    if (!store.open(name))
        return false;
    VyStoreDevice device(&store);
    const std::unique_ptr<VyXmlWriter> writer(VyOdfWriteStore::createOasisXmlWriter(&device, root));
    writer->addCompleteElement(content);
    writer->endElement();
    writer->endDocument();
    manifest.addManifestEntry(QString::fromLatin1(name), QStringLiteral("text/xml"));
    return !writer->hasError() && store.close();
}

/// How Word breaks lines and pages, where ODF programs would do otherwise.
QByteArray settings(const WordBin::Word97::DOP &document)
{
    MarkupBuffer markup;
    VyXmlWriter &writer = *markup.writer();
    writer.startElement("office:settings");
    writer.startElement("config:config-item-set");
    writer.addAttribute("config:name", "ooo:view-settings");
    writer.addConfigItem(QStringLiteral("ShowRedlineChanges"), document.fRMView);
    writer.endElement();
    writer.startElement("config:config-item-set");
    writer.addAttribute("config:name", "ooo:configuration-settings");
    addWordLayoutRules(writer);
    writer.addConfigItem(QStringLiteral("PrinterIndependentLayout"), document.fPrintMet ? "disabled" : "high-resolution");
    writer.addConfigItem(QStringLiteral("DoNotJustifyLinesWithManualBreak"), !document.fExpShRtn);
    writer.addConfigItem(QStringLiteral("AddExternalLeading"), !document.fNoLeading);
    writer.addConfigItem(QStringLiteral("AddParaTableSpacing"), document.fDontUseHTMLAutoSpacing);
    writer.endElement();
    writer.endElement();
    return markup.bytes();
}
}

DocBinImport::DocBinImport(QObject *parent, const QVariantList &)
    : VyFilter(parent)
{
}

VyFilter::ConversionStatus DocBinImport::convert(const QByteArray &from, const QByteArray &to)
{
    if (to != odfText || from != "application/msword")
        return StatusNotHandled;
    WordStreams streams;
    if (const ConversionStatus status = readStreams(m_chain->inputFile(), streams))
        return status;
    const auto parser = WordBin::ParserFactory::createParser(streams.document, streams.tables, streams.data);
    if (!parser) {
        setErrorMessage(i18n("The document was saved by a version of Word that is older than Word 6. Such files can't be read."));
        return StatusWrongElement;
    }

    const std::unique_ptr<VyStore> store(VyStore::createStore(m_chain->outputFile(), VyStore::Write, odfText, VyStore::Zip));
    if (store->bad())
        return StatusFileNotFound;
    VyGenStyles styles;
    VyOdfWriteStore package(store.get());
    VyXmlWriter *body = package.bodyWriter();
    VyXmlWriter *manifest = package.manifestWriter(odfText);
    if (!body || !manifest)
        return StatusWriteFailed;

    body->startElement("office:body");
    body->startElement("office:text");
    MarkupBuffer metaData, text;
    try {
        Document document(parser, streams, {*store, styles, *text.writer(), *manifest}, [this](int percent) { Q_EMIT sigProgress(percent); });
        if (!document.parse())
            return StatusWriteFailed;
        if (!document.bodyFound()) {
            setErrorMessage(i18n("The file is damaged: the text of the document can't be found in it."));
            return StatusWrongElement;
        }
        if (!document.changes().isEmpty())
            body->addCompleteElement(document.changes().markup());
        body->addCompleteElement(text.bytes());
        metaData.writer()->startElement("office:meta");
        document.writeMetaData(*metaData.writer());
        metaData.writer()->endElement();
    } catch (const InvalidFormatException &) {
        return StatusUnreadable;
    } catch (const std::exception &error) {
        setErrorMessage(QString::fromLocal8Bit(error.what()));
        return StatusFailed;
    }
    body->endElement();
    body->endElement();

    VyXmlWriter *content = package.contentWriter();
    if (!content)
        return StatusWriteFailed;
    styles.saveOdfStyles(VyGenStyles::FontFaceDecls, content);
    styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, content);
    manifest->addManifestEntry(QStringLiteral("content.xml"), QStringLiteral("text/xml"));
    const bool isWritten = package.closeContentWriter() //
        && writePart(*store, *manifest, "settings.xml", "office:document-settings", settings(parser->dop())) //
        && styles.saveOdfStylesDotXml(store.get(), manifest) //
        && writePart(*store, *manifest, "meta.xml", "office:document-meta", metaData.bytes()) //
        && package.closeManifestWriter() && store->finalize();
    return isWritten ? StatusOk : StatusWriteFailed;
}
