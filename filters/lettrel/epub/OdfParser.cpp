// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OdfParser.h"

#include "BookStyles.h"
#include "TextLanguage.h"

#include <KLocalizedString>
#include <QFileInfo>
#include <QRegularExpression>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>

// Opens a text document's package and reads its metadata, manifest and text. open must succeed
// first, because it creates the store that the other methods read from; parseText follows when the
// text is wanted. It also replaces the language in the metadata, so whoever needs the language
// should ask after it. The XML entries go through parse, which leaves a message when an entry is
// missing or damaged.
VyFilter::ConversionStatus OdfParser::open(const QString &path)
{
    m_fileName = QFileInfo(path).fileName();
    m_store.reset(VyStore::createStore(path, VyStore::Read));
    if (m_store->bad() || !m_store->hasFile("mimetype")) {
        m_errorMessage = i18n("This is no text document.");
        return VyFilter::StatusFileNotFound;
    }
    const VyFilter::ConversionStatus status = parseMetadata();
    return status == VyFilter::StatusOk ? parseManifest() : status;
}

VyFilter::ConversionStatus OdfParser::parseText(VyXmlElement &text, BookStyles &styles)
{
    VyXmlDocument contentXml;
    VyXmlDocument stylesXml;
    VyFilter::ConversionStatus status = parse("content.xml", contentXml);
    if (status == VyFilter::StatusOk)
        status = parseIfThere("styles.xml", stylesXml);
    if (status != VyFilter::StatusOk)
        return status;
    QByteArray settings;
    // Finds the setting without parsing the XML: its name, the rest of the tag, then "false". If
    // the entry or the setting is missing, the styles keep their usual way of counting tabs.
    static const QRegularExpression fromPage("\"TabsRelativeToIndent\"[^>]*>\\s*false");
    if (m_store->hasFile("settings.xml") && m_store->extractFile("settings.xml", settings) && fromPage.match(QString::fromUtf8(settings)).hasMatch())
        styles.countTabsFromPage();
    styles.collectStyles(contentXml, stylesXml);
    const VyXmlElement body = VyXml::namedItemNS(contentXml.documentElement(), VyXmlNS::office, "body");
    text = VyXml::namedItemNS(body, VyXmlNS::office, "text");
    // The language that the metadata declares is only passed in as a hint; the result takes its
    // place. This follows collectStyles because the styles are consulted as well.
    m_metadata.insert("language", languageOf(text, styles, m_metadata.value("language").trimmed()));
    // A package whose body holds no office:text gives a null element, which is told apart here
    // from a damaged file.
    return text.isNull() ? VyFilter::StatusWrongElement : VyFilter::StatusOk;
}

VyFilter::ConversionStatus OdfParser::parse(const QString &entry, VyXmlDocument &document)
{
    if (!m_store->open(entry)) {
        m_errorMessage = i18n("The document is damaged: it has no %1.", entry);
        return VyFilter::StatusFileNotFound;
    }
    QString message;
    int line = 0;
    int column = 0;
    // Namespace processing is switched on, as the lookups by namespace depend on it.
    const bool parsed = document.setContent(m_store->device(), true, &message, &line, &column);
    // Closed before the result is judged, so that no entry stays open on failure. The result of
    // closing counts too: XML that parsed well is still turned down if its entry could not be
    // unpacked whole.
    const bool whole = m_store->close();
    if (parsed && whole)
        return VyFilter::StatusOk;
    m_errorMessage = parsed
        ? i18n("The document is damaged: %1 cannot be unpacked.", entry)
        : i18n("The document is damaged: %1, line %2, column %3: %4", entry, line, column, message);
    return VyFilter::StatusMalformed;
}

VyFilter::ConversionStatus OdfParser::parseIfThere(const QString &entry, VyXmlDocument &document)
{
    return m_store->hasFile(entry) ? parse(entry, document) : VyFilter::StatusOk;
}

// Without meta.xml the document stays null and the loop finds nothing, yet author and title are
// still set below. Of elements with the same name, the last one is kept.
VyFilter::ConversionStatus OdfParser::parseMetadata()
{
    VyXmlDocument document;
    const VyFilter::ConversionStatus status = parseIfThere("meta.xml", document);
    const VyXmlElement meta = VyXml::namedItemNS(document.documentElement(), VyXmlNS::office, "meta");
    for (VyXmlElement item = meta.firstChildElement(); !item.isNull(); item = item.nextSiblingElement())
        m_metadata.insert(item.localName(), item.text());
    // Who wrote it first, whoever changed it later.
    const QString author = m_metadata.value("initial-creator").trimmed();
    m_metadata.insert("author", author.isEmpty() ? m_metadata.value("creator").trimmed() : author);
    // Only the last extension is cut off: "my.report.odt" becomes "my.report".
    if (m_metadata.value("title").trimmed().isEmpty())
        m_metadata.insert("title", QFileInfo(m_fileName).completeBaseName());
    return status;
}

// Unlike the metadata, the manifest is required. If parsing fails, its status is returned after
// the loop.
VyFilter::ConversionStatus OdfParser::parseManifest()
{
    VyXmlDocument document;
    const VyFilter::ConversionStatus status = parse("META-INF/manifest.xml", document);
    const VyXmlElement manifest = document.documentElement();
    // Attributes are looked up whatever their namespace. A path listed twice keeps the later media
    // type.
    for (VyXmlElement file = manifest.firstChildElement(); !file.isNull(); file = file.nextSiblingElement())
        m_manifest.insert(file.attributeAnyNS("full-path"), file.attributeAnyNS("media-type"));
    return status;
}
