// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocBinImport.h"

#include "Document.h"
#include "Table.h"

#include <KLocalizedString>
#include <MarkupBuffer.h>
#include <Ole2.h>
#include <ParseErrors.h>
#include <VyFilterChain.h>
#include <VyOdfWriters.h>
#include <WordLayoutRules.h>

// Reads a binary Word file and writes it as an OpenDocument text. createDocument() has readFile()
// copy the streams out of the OLE storage, makes a parser from them and lets a Document write
// styles and manifest directly, but the body into a buffer. Only then do tracked changes, body and
// metadata go to their writers. On the way it sets m_properties, which the two functions for
// settings read, so these give the document's values only after it.
DocBinImport::DocBinImport(QObject *parent, const QVariantList &)
    : VyOdfExporter("text", parent)
{
}

bool DocBinImport::acceptsSourceMimeType(const QByteArray &type) const
{
    return type == "application/msword";
}

bool DocBinImport::acceptsDestinationMimeType(const QByteArray &type) const
{
    return type == "application/vnd.oasis.opendocument.text";
}

DocBinImport::ConversionStatus DocBinImport::failed(const QString &message)
{
    setErrorMessage(message);
    return StatusWrongElement;
}

DocBinImport::ConversionStatus DocBinImport::readFile(WordStreams &streams)
{
    Ole2::Storage storage(m_chain->inputFile());
    if (!storage.open())
        return StatusUnreadable;
    switch (WordBin::readStreams(storage, streams)) {
    case WordBin::FileState::Readable:
        break;
    case WordBin::FileState::Damaged:
        return StatusUnreadable;
    case WordBin::FileState::Encrypted:
        return StatusPasswordProtected;
    case WordBin::FileState::TooOld:
        return failed(i18n("The document was saved by a version of Word that is older than Word 6. Such files can't be read."));
    }
    // The storage closes with this function, so whatever is needed later is copied out now.
    const auto read = [&storage](const char *name) { return Ole2::Stream(&storage, name).readAll(); };
    streams.summary = read("SummaryInformation");
    streams.moreSummary = read("DocumentSummaryInformation");
    streams.objects = readEmbeddedObjects(storage);
    return StatusOk;
}

DocBinImport::ConversionStatus DocBinImport::createDocument(VyStore *output, VyOdfWriters *writers)
{
    WordStreams streams;
    // StatusOk counts as false, so only failures return here.
    if (const ConversionStatus status = readFile(streams))
        return status;
    const auto parser = WordBin::ParserFactory::createParser(streams);
    const QString textIsMissing = i18n("The file is damaged: the text of the document can't be found in it.");
    if (!parser)
        return failed(textIsMissing);
    m_properties = parser->dop();
    // The body waits here because the list of changes is complete only after parse(), yet has to
    // stand before the text in ODF.
    MarkupBuffer text;
    try {
        Document document(parser, streams, {*output, *writers->mainStyles, *text.writer(), *writers->manifestWriter}, [this](int percent) { Q_EMIT sigProgress(percent); });
        if (!document.parse())
            return StatusWriteFailed;
        // A parser alone doesn't prove that there is a text, so this is asked once more after
        // parsing.
        if (!document.bodyFound())
            return failed(textIsMissing);
        if (!document.changes().isEmpty())
            writers->bodyWriter->addCompleteElement(document.changes().markup());
        writers->bodyWriter->addCompleteElement(text.bytes());
        document.writeMetaData(*writers->metaWriter);
    } catch (const InvalidFormatException &) {
        // A malformed file gets a plain status; other exceptions bring a message of their own.
        return StatusUnreadable;
    } catch (const std::exception &error) {
        setErrorMessage(QString::fromLocal8Bit(error.what()));
        return StatusFailed;
    }
    return StatusOk;
}

/// How Word breaks lines and pages, where ODF programs would do otherwise.
void DocBinImport::writeConfigurationSettings(VyXmlWriter *settings) const
{
    addWordLayoutRules(*settings);
    settings->addConfigItem(QStringLiteral("PrinterIndependentLayout"), m_properties.fPrintMet ? "disabled" : "high-resolution");
    // Word's flag and the ODF setting have opposite senses, hence the negation here and in the
    // next line.
    settings->addConfigItem(QStringLiteral("DoNotJustifyLinesWithManualBreak"), !m_properties.fExpShRtn);
    settings->addConfigItem(QStringLiteral("AddExternalLeading"), !m_properties.fNoLeading);
    settings->addConfigItem(QStringLiteral("AddParaTableSpacing"), m_properties.fDontUseHTMLAutoSpacing);
}

void DocBinImport::writeViewSettings(VyXmlWriter *settings) const
{
    settings->addConfigItem(QStringLiteral("ShowRedlineChanges"), m_properties.fRMView);
}
