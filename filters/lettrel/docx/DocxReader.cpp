// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxReader.h"

#include "DocxXmlCommentReader.h"
#include "DocxXmlFontTableReader.h"
#include "DocxXmlNoteReaders.h"
#include "DocxXmlNumberingReader.h"
#include "DocxXmlSettingsReader.h"
#include "DocxXmlStylesReader.h"

#include <Constants.h>
#include <DrawingMLTheme.h>
#include <RevaZivRelationships.h>
#include <RevaZivThemesReader.h>
#include <Units.h>
#include <Utils.h>
#include <VyXmlWriter.h>
#include <WordLayoutRules.h>

using namespace REVAZIV;

namespace
{
// A MIME type that the filter takes, and whether it stands for a template. The flag decides which
// content type parseParts() looks for first.
struct SourceType {
    const char *name;
    bool isTemplate;
};
// Compared byte for byte in acceptsSourceMimeType(); a type that is not in the list is refused.
constexpr SourceType sourceTypes[] = {
    {"application/vnd.openxmlformats-officedocument.wordprocessingml.document", false},
    {"application/vnd.openxmlformats-officedocument.wordprocessingml.template", true},
    {"application/vnd.ms-word.document.macroEnabled.12", false},
    {"application/vnd.ms-word.template.macroEnabled.12", true},
};

/// The parts that hang on the main one.
class PartLoader
{
public:
    // Path and file of the main part are split once, because targetForType() takes them separately
    // in each lookup and the document's context needs them too.
    PartLoader(DocxReader *filter, VyOdfWriters *writers, RevaZivRelationships *relationships, const QString &mainPart, QString &error)
        : m_filter(filter)
        , m_writers(writers)
        , m_relationships(relationships)
        , m_error(error)
    {
        Utils::splitPathAndFile(mainPart, &m_path, &m_file);
    }

    /// A theme that can't be read leaves the document without one.
    void loadTheme(DrawingMLTheme &theme)
    {
        const QString part = partOfType("theme");
        if (part.isEmpty())
            return;
        // The message goes to a local string and the status is dropped, so a damaged theme neither
        // stops the conversion nor leaves a text in m_error.
        QString path, file, error;
        Utils::splitPathAndFile(part, &path, &file);
        RevaZivThemesReader reader(m_writers);
        // The context gets the path and file of the theme itself, not those of the main part.
        RevaZivThemesReaderContext context(theme, m_relationships, m_filter, path, file);
        m_filter->loadAndParseDocument(&reader, part, error, &context);
    }

    /// A document without the part is none the worse.
    VyFilter::ConversionStatus load(const char *type, RevaZivReader &reader, RevaZivReaderContext &context)
    {
        // Unlike in loadTheme(), the status goes back to the caller and the message to the string
        // that parseParts() was given, so a damaged part ends the conversion.
        return m_filter->loadAndParseDocumentFromFileIfExists(partOfType(type), &reader, m_writers, m_error, &context);
    }

    /// Gives the part what is known so far, and adds what it says.
    VyFilter::ConversionStatus loadText(const char *type, RevaZivReader &reader, DocxXmlDocumentReaderContext &document)
    {
        const QString part = partOfType(type);
        if (part.isEmpty())
            return VyFilter::StatusOk;
        QString path, file;
        Utils::splitPathAndFile(part, &path, &file);
        // Each part has its own context because path and file differ. The data is handed over from
        // the document's context and taken back afterwards, so styles are known to the numbering,
        // and both to the notes and the body.
        DocxXmlDocumentReaderContext context(m_filter, path, file, m_relationships, document.theme);
        context.data = document.data;
        const auto status = m_filter->loadAndParseDocumentFromFileIfExists(part, &reader, m_writers, m_error, &context);
        document.data = context.data;
        return status;
    }

    QString path() const { return m_path; }
    QString file() const { return m_file; }

private:
    // Looks from the main part for a relationship by its short type, such as "styles". An empty
    // result means to loadTheme() and loadText() that there is no such part.
    QString partOfType(const char *type) const
    {
        return m_relationships->targetForType(m_path, m_file, type);
    }

    // None of these are owned. The loader lives inside one call of parseParts(), and the error is
    // a reference to that call's argument.
    DocxReader *m_filter;
    VyOdfWriters *m_writers;
    RevaZivRelationships *m_relationships;
    QString &m_error;
    QString m_path, m_file;
};
}

DocxXmlDocumentReaderContext::DocxXmlDocumentReaderContext(DocxReader *filter, const QString &path, const QString &file,
                                                           RevaZivRelationships *relationships, const DrawingMLTheme *theme)
    : DrawingReaderContext(filter, path, file, relationships, theme)
    , filter(filter)
{
    // Taken when the context is made, so the settings, which fill the filter's map, must have been
    // read before.
    colorMap = filter->colorMap();
}

// The list is the argument that KPluginFactory hands to a plugin's constructor; it is not used.
DocxReader::DocxReader(QObject *parent, const QVariantList &)
    : RevaZivImport("text", parent)
{
}

// Also remembers whether the type is a template's, which is why m_isTemplate is mutable. A type
// that is refused leaves the flag unchanged.
bool DocxReader::acceptsSourceMimeType(const QByteArray &type) const
{
    for (const SourceType &source : sourceTypes) {
        if (type == source.name) {
            m_isTemplate = source.isTemplate;
            return true;
        }
    }
    return false;
}

// Templates become ordinary text documents too, as no other type is accepted here.
bool DocxReader::acceptsDestinationMimeType(const QByteArray &type) const
{
    return type == "application/vnd.oasis.opendocument.text";
}

// Depends on m_settings. If that is empty, isSettingOn() is false throughout, which gives
// "high-resolution" printer independence, external leading on, and the other two settings off.
void DocxReader::writeConfigurationSettings(VyXmlWriter *settings) const
{
    RevaZivImport::writeConfigurationSettings(settings);
    addWordLayoutRules(*settings);
    for (const char *newerRule : {"TabAtLeftIndentForParagraphsInList", "TabOverSpacing", "TreatSingleColumnBreakAsPageBreak"})
        settings->addConfigItem(newerRule, true);
    settings->addConfigItem("PrinterIndependentLayout", isSettingOn("usePrinterMetrics") ? "disabled" : "high-resolution");
    settings->addConfigItem("DoNotJustifyLinesWithManualBreak", isSettingOn("doNotExpandShiftReturn"));
    // The source setting switches the leading off and the ODF one switches it on, hence the
    // negation.
    settings->addConfigItem("AddExternalLeading", !isSettingOn("noLeading"));
    settings->addConfigItem("AddParaTableSpacing", isSettingOn("doNotUseHTMLParagraphAutoSpacing"));
}

// A setting that is there with an empty value counts as on. Only absence, "off", "0" and "false"
// count as off, in exactly this spelling.
bool DocxReader::isSettingOn(const QString &name) const
{
    // A missing setting gives an empty string here, just like one without a value, so contains()
    // has to tell them apart.
    const QString value = m_settings.value(name).toString();
    return m_settings.contains(name) && value != "off" && value != "0" && value != "false";
}

QString DocxReader::nameOfFrame(const QString &wanted)
{
    QString name = wanted;
    // Wanted three times, "Frame" gives "Frame", "Frame 2" and "Frame 3". If "Frame 2" was already
    // taken as a name of its own, the loop goes on to "Frame 3". The counter stays with the wanted
    // name, so numbers already tried are not tried again.
    while (m_frameNames.contains(name))
        name = wanted + ' ' + QString::number(++m_frameNames[wanted]);
    m_frameNames.insert(name, 1);
    return name;
}

// Searches the raw text of the main part once, on the first call, and keeps the sections in
// document order. That way a section's properties are known before the reader gets to them. An
// index outside the list gives a default value.
DocxSectionAhead DocxReader::sectionAhead(int index)
{
    if (m_sectionsAhead)
        return m_sectionsAhead->value(index);
    // Set before the search, so that a document without sections is not searched again. The first
    // call must come after parseParts() has set m_mainPart.
    m_sectionsAhead = QVector<DocxSectionAhead>();
    const QByteArray document = partData(m_mainPart), element = "<w:sectPr";
    // Gives an attribute of the first such element, or nothing if either is absent. The blank
    // before the name keeps "w" from matching inside a longer name. The position is worked out
    // before it is known whether the attribute exists, but used only if it does.
    const auto value = [](const QByteArray &section, const QByteArray &element, const QByteArray &attribute) {
        const int start = section.indexOf("<w:" + element + ' '), end = section.indexOf('>', start);
        const QByteArray tag = start < 0 ? QByteArray() : section.mid(start, end - start), name = " w:" + attribute + "=\"";
        const int found = tag.indexOf(name) + name.size();
        return tag.contains(name) ? tag.mid(found, tag.indexOf('"', found) - found) : QByteArray();
    };
    for (int at = document.indexOf(element); at >= 0; at = document.indexOf(element, at + 1)) {
        const int endOfTag = document.indexOf('>', at);
        // An empty element has no end tag; searching for one would run on into the next section.
        const bool isEmpty = endOfTag > 0 && document[endOfTag - 1] == '/';
        const int end = isEmpty ? endOfTag : document.indexOf("</w:sectPr>", at);
        // The element is not finished, so there is nothing more to collect.
        if (end < 0)
            break;
        QByteArray section = document.mid(at, end - at);
        const int change = section.indexOf("<w:sectPrChange");
        if (change >= 0) // what it was before is a section inside this one
            section.truncate(change);
        // With a change inside, the end found above may be that of the inner, former section.
        // Going on behind the end of the change keeps that one from being counted. If the former
        // section is an empty element, the end found is already the outer one and lies further on,
        // hence the maximum.
        at = change < 0 ? end : qMax(end, document.indexOf("</w:sectPrChange>", at));
        // A page of 12240 by 15840 twips gives "12240/15840", and a section without a page size
        // gives "/".
        const DocxSectionAhead ahead{value(section, "pgSz", "w") + '/' + value(section, "pgSz", "h"), value(section, "type", "val") == "continuous", section.contains("<w:lnNumType")};
        m_sectionsAhead->append(ahead);
        m_hasLineNumbers = m_hasLineNumbers || ahead.hasLineNumbers;
    }
    return m_sectionsAhead->value(index);
}

bool DocxReader::hasLineNumbers()
{
    // The index does not matter; the call is made for the search, which sets m_hasLineNumbers on
    // its way.
    if (!m_sectionsAhead)
        sectionAhead(0);
    return m_hasLineNumbers;
}

bool DocxReader::hasBookmark(const QString &name)
{
    // Collected once for the whole document, so the first call needs m_mainPart to be set. Later
    // calls only look into the set.
    if (!m_bookmarks) {
        m_bookmarks = QSet<QByteArray>();
        // Bookmarks in other parts, such as headers or comments, are not collected.
        for (const QByteArray &part : QList<QByteArray>{m_mainPart.toUtf8()} + partNames(ContentTypes::wordFootnotes) + partNames(ContentTypes::wordEndnotes)) {
            const QByteArray text = partData(QString::fromUtf8(part)), element = "<w:bookmarkStart ", attribute = " w:name=\"";
            for (int at = text.indexOf(element); at >= 0; at = text.indexOf(element, at + 1)) {
                const QByteArray tag = text.mid(at, text.indexOf('>', at) - at);
                const int start = tag.indexOf(attribute) + attribute.size();
                if (tag.contains(attribute))
                    m_bookmarks->insert(tag.mid(start, tag.indexOf('"', start) - start));
            }
        }
    }
    // The set holds names as they stand in the XML, so the wanted one is escaped in the same way:
    // "A & B" is looked up with an ampersand entity.
    return m_bookmarks->contains(name.toHtmlEscaped().toUtf8());
}

/// The document says it only after the section's text.
QRectF DocxReader::pageArea(const QString &name)
{
    // Searched once and then kept. Without a usable page size the rectangle stays invalid, and the
    // next call searches again.
    if (!m_page.isValid()) {
        const QByteArray document = partData(m_mainPart);
        const auto points = [&document](const QByteArray &element, const QByteArray &name) {
            // The first such element in the document belongs to the first section. Its attributes
            // are looked for in the 200 bytes from its beginning.
            const QByteArray attributes = document.mid(qMax(0, document.indexOf(element)), 200), beginning = " w:" + name + "=\"";
            const int start = attributes.indexOf(beginning) + beginning.size();
            return attributes.mid(start, attributes.indexOf('"', start) - start).toDouble() * pointsPerTwip;
        };
        // Margins can be negative in the source; only their size counts here. On a page 612 points
        // wide, margins of 1440 twips, which are 72 points, leave text from 72 to 540.
        const auto margin = [&](const QByteArray &side) { return std::abs(points("<w:pgMar", side)); };
        m_page = QRectF(0, 0, points("<w:pgSz", "w"), points("<w:pgSz", "h"));
        m_text = m_page.adjusted(margin("left"), margin("top"), -margin("right"), -margin("bottom"));
    }
    // The margin areas reach over the full width of the page, not only that of the text.
    if (name == "top-margin-area")
        return QRectF(m_page.topLeft(), QPointF(m_page.right(), m_text.top()));
    if (name == "bottom-margin-area")
        return QRectF(QPointF(m_page.left(), m_text.bottom()), m_page.bottomRight());
    // A name that is not known gives an empty rectangle.
    return name == "page" ? m_page : (name == "margin" ? m_text : QRectF());
}

// The order matters: settings fill the colour map that the contexts take, the theme must be there
// for everything with text, and styles, numbering, notes and comments gather the data that the
// body needs. The first failure ends the conversion with its status; only the theme may fail.
DocxReader::Status DocxReader::parseParts(VyOdfWriters *writers, RevaZivRelationships *relationships, QString &error)
{
    Status status = readProperties(writers, error);
    if (status != StatusOk)
        return status;
    writers->bodyWriter->addAttribute("text:use-soft-page-breaks", "true");

    QList<QByteArray> mainTypes{ContentTypes::wordDocument, ContentTypes::wordTemplate}; // either may have the other's name
    // The type that fits the file's MIME type comes first, the other one remains as a fallback.
    if (m_isTemplate)
        std::swap(mainTypes[0], mainTypes[1]);
    m_mainPart = mainPart(mainTypes, "w:document", Schemas::wordprocessingml, *relationships, error);
    if (m_mainPart.isEmpty())
        return StatusWrongElement;
    PartLoader parts(this, writers, relationships, m_mainPart, error);

    DocxXmlSettingsReader settings(writers);
    // Writes straight into the members, where isSettingOn() and the contexts made below find the
    // values.
    DocxXmlSettingsReaderContext settingsContext(m_settings, m_colorMap);
    status = parts.load("settings", settings, settingsContext);
    if (status != StatusOk)
        return status;
    reportProgress(5);

    DocxXmlFontTableReader fonts(writers);
    DocxXmlFontTableReaderContext fontsContext(*writers->mainStyles);
    status = parts.load("fontTable", fonts, fontsContext);
    if (status != StatusOk)
        return status;

    // Has to outlive the document's context, which is given its address.
    DrawingMLTheme theme;
    parts.loadTheme(theme);
    reportProgress(15);

    DocxXmlDocumentReaderContext document(this, parts.path(), parts.file(), relationships, &theme);
    DocxXmlStylesReader styles(writers);
    DocxXmlNumberingReader numbering(writers);
    DocxXmlFootnoteReader footnotes(writers);
    DocxXmlCommentReader comments(writers);
    DocxXmlEndnoteReader endnotes(writers);
    // The readers are declared outside the table because two are needed again after the loop:
    // styles for the missing defaults and numbering for its shape types.
    const struct {
        const char *type;
        RevaZivReader &reader;
        int progress;
    } steps[] = {{"styles", styles, 25},
                 {"numbering", numbering, 30},
                 {"footnotes", footnotes, 35},
                 {"comments", comments, 40},
                 {"endnotes", endnotes, 45}};
    for (const auto &step : steps) {
        status = parts.loadText(step.type, step.reader, document);
        if (status != StatusOk)
            return status;
        reportProgress(step.progress);
    }
    // Comes after the loop, when the context holds what all the parts above have said, and before
    // the body is read.
    styles.addMissingDefaults(document);

    DocxXmlDocumentReader reader(writers);
    reader.takeShapeTypes(numbering);
    status = loadAndParseDocument(&reader, m_mainPart, error, &document);
    // The end is reported only if the body could be read as well.
    if (status == StatusOk)
        reportProgress(100);
    return status;
}
