// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WPDReader.h"

#include "OdtGenerator.h"

#include <KLocalizedString>
#include <libwpd/libwpd.h>
#include <QFile>
#include <QtEndian>
#include <VyFilterChain.h>
#include <VyOdf.h>
#include <VyOdfWriteStore.h>
#include <VyStore.h>
#include <VyXmlWriter.h>

namespace
{
/// The file says where its text begins. One that was cut before would pass for a document without text.
bool endsBeforeText(const QString &path)
{
    // Bytes 4 to 7 hold the offset of the text, lowest byte first. An offset of 512 in a file of
    // 300 bytes gives true. A file that can't be opened, is shorter than 8 bytes or starts
    // otherwise gives false and is left to the parser to judge.
    QFile file(path);
    const QByteArray start = file.open(QIODevice::ReadOnly) ? file.read(8) : QByteArray();
    return start.size() == 8 && start.startsWith("\xFFWPC") && qFromLittleEndian<quint32>(start.constData() + 4) > file.size();
}

/// For programs that read on in a pipe.
bool print(const QByteArray &document)
{
    QFile output;
    // QFile buffers, so a full or closed pipe may show only on flush(). A short write counts as
    // failure too.
    return output.open(stdout, QIODevice::WriteOnly) && output.write(document) == document.size() && output.flush();
}

bool addPart(VyOdfWriteStore &package, const char *name, const QByteArray &data)
{
    package.manifestWriter()->addManifestEntry(name, "text/xml");
    return package.store()->addDataToFile(data, name);
}
}

WPDReader::WPDReader(QObject *parent, const QVariantList &)
    : VyFilter(parent)
{
}

// Sets the message and returns the status, so that convert() can give up in one statement.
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
    QByteArray password;
    // Each try leaves its password in `password`, where parse() later finds the one that matched.
    const auto opens = [&](const QString &given) {
        password = given.toLatin1();
        return libwpd::WPDocument::verifyPassword(&input, password.constData()) == libwpd::WPD_PASSWORD_MATCH_OK;
    };
    const libwpd::WPDConfidence confidence = libwpd::WPDocument::isFileFormatSupported(&input);
    const bool isEncrypted = confidence == libwpd::WPD_CONFIDENCE_SUPPORTED_ENCRYPTION;
    // An encrypted document goes on to ask for its password; of the others, only those of the
    // highest confidence are read.
    if (!isEncrypted && confidence != libwpd::WPD_CONFIDENCE_EXCELLENT)
        return failed(i18n("We have no confidence that you are giving us a valid WordPerfect document."));
    if (isEncrypted && !unlock(opens))
        return failed(m_chain->isAttended() ? errorMessage() : i18n("The WordPerfect document is encrypted and you did not give us a password."));

    // The checks above have read from the same stream, so it goes back to the start for the
    // parser.
    input.seek(0, librevenge::RVNG_SEEK_SET);
    OdtGenerator document;
    // The check for a cut file comes first, so such a file never reaches the parser. The parser
    // fills `document` through its callbacks.
    if (endsBeforeText(m_chain->inputFile())
        || libwpd::WPDocument::parse(&input, &document, isEncrypted ? password.constData() : nullptr) != libwpd::WPD_OK)
        return failed(i18n("The WordPerfect document is damaged."));

    // Without an output file there is no package to fill, so everything goes to standard output as
    // one flat XML document.
    if (m_chain->outputFile().isEmpty())
        return print(document.flatXml()) ? StatusOk : failed(i18n("Couldn't write document content"));

    // Declared before the package, which works on it by pointer, so that it is destroyed after it.
    const std::unique_ptr<VyStore> store = m_chain->createPackage(odfText);
    VyOdfWriteStore package(store.get());
    // The chain stops at the first failure. The manifest gets an entry with each part, so it can
    // be closed only after the last of them, and the store is finalized at the very end.
    const bool isWritten = addPart(package, "styles.xml", document.stylesXml()) && addPart(package, "content.xml", document.contentXml())
        && addPart(package, "meta.xml", document.metaXml()) && package.closeManifestWriter() && store->finalize();
    return isWritten ? StatusOk : failed(i18n("Couldn't write document content"));
}
