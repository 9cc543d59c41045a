// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WPDReader.h"

#include "OdtGenerator.h"
#include "ZipPackageWriter.h"

#include <KLocalizedString>
#include <libwpd/libwpd.h>
#include <QFile>
#include <QtEndian>
#include <VyFilterChain.h>
#include <VyOdf.h>

namespace
{
const char manifest[] = R"(<?xml version="1.0" encoding="UTF-8"?>)"
                        R"(<manifest:manifest xmlns:manifest="urn:oasis:names:tc:opendocument:xmlns:manifest:1.0" manifest:version="1.2">)"
                        R"(<manifest:file-entry manifest:media-type="application/vnd.oasis.opendocument.text" manifest:full-path="/"/>)"
                        R"(<manifest:file-entry manifest:media-type="text/xml" manifest:full-path="content.xml"/>)"
                        R"(<manifest:file-entry manifest:media-type="text/xml" manifest:full-path="styles.xml"/>)"
                        R"(<manifest:file-entry manifest:media-type="text/xml" manifest:full-path="meta.xml"/>)"
                        R"(</manifest:manifest>)";

/// The file says where its text begins. One that was cut before would pass for a document without text.
bool endsBeforeText(const QString &path)
{
    QFile file(path);
    const QByteArray start = file.open(QIODevice::ReadOnly) ? file.read(8) : QByteArray();
    return start.size() == 8 && start.startsWith("\xFFWPC") && qFromLittleEndian<quint32>(start.constData() + 4) > file.size();
}

/// Empty if the document can be read.
QString checkFormat(librevenge::RVNGInputStream &input)
{
    switch (libwpd::WPDocument::isFileFormatSupported(&input)) {
    case libwpd::WPD_CONFIDENCE_EXCELLENT:
        return QString();
    case libwpd::WPD_CONFIDENCE_SUPPORTED_ENCRYPTION:
        return i18n("The WordPerfect document is encrypted and you did not give us a password.");
    default:
        return i18n("We have no confidence that you are giving us a valid WordPerfect document.");
    }
}
}

WPDReader::WPDReader(QObject *parent, const QVariantList &)
    : VyFilter(parent)
{
}

VyFilter::ConversionStatus WPDReader::failed(const QString &message)
{
    setErrorMessage(message);
    return StatusMalformed;
}

VyFilter::ConversionStatus WPDReader::convert(const QByteArray &from, const QByteArray &to)
{
    const QByteArray odfText = VyOdf::mimeType(VyOdf::Text);
    if (from != "application/wordperfect" || to != odfText)
        return StatusNotHandled;

    librevenge::RVNGFileStream input(QFile::encodeName(m_chain->inputFile()).constData());
    const QString objection = checkFormat(input);
    if (!objection.isEmpty())
        return failed(objection);
    input.seek(0, librevenge::RVNG_SEEK_SET);
    OdtGenerator document;
    if (endsBeforeText(m_chain->inputFile()) || libwpd::WPDocument::parse(&input, &document, nullptr) != libwpd::WPD_OK)
        return failed(i18n("The WordPerfect document is damaged."));

    ZipPackageWriter package(m_chain->outputFile());
    package.addEntry("mimetype", odfText);
    package.addEntry("META-INF/manifest.xml", manifest);
    package.addEntry("styles.xml", document.stylesXml());
    package.addEntry("content.xml", document.contentXml());
    package.addEntry("meta.xml", document.metaXml());
    return package.finish() ? StatusOk : failed(i18n("Couldn't write document content"));
}
