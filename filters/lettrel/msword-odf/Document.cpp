// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Document.h"

#include "Conversion.h"
#include "LettrelGraphicsHandler.h"
#include "LettrelTableHandler.h"
#include "LettrelTextHandler.h"
#include "MasterPages.h"

#include <NumberFormat.h>
#include <records/PropertySet.h>
#include <UserProperties.h>
#include <VyGenStyles.h>

using namespace WordBin;

// Joins a Word parser to the handlers that write ODF. The constructor builds the handlers and
// registers them with the parser; parse() then lets the parser drive them by callbacks. Body text
// goes to the writer in the output, header text to what the master pages hand out between
// headerStart() and headerEnd(). The notes are configured after parsing, because that depends on
// what the text handler has met. writeMetaData() stands apart from this and draws on the summary
// streams and the strings of the parser.
Document::Document(const SharedPtr<Parser> &parser, const WordStreams &streams, const OdfOutput &output, const std::function<void(int)> &showProgress)
    : m_parser(parser)
    , m_streams(streams)
    , m_output(output)
    , m_showProgress(showProgress)
    , m_convertedStyles(convertStyleSheet(*parser, output.styles))
    , m_changes(*parser)
    , m_masterPages(std::make_unique<MasterPages>(output.styles, parser->dop().fMirrorMargins))
    , m_graphics(std::make_unique<LettrelGraphicsHandler>(*this, m_streams, output))
    , m_text(std::make_unique<LettrelTextHandler>(*this, output.body))
    , m_tables(std::make_unique<LettrelTableHandler>(*this))
{
    // Needs both objects, and the graphics handler is built after the master pages, so this can't
    // be part of their construction.
    m_masterPages->setBackground(m_graphics->pageColor(), m_graphics->pagePicture());
    parser->setSubDocumentHandler(this);
    // The parser gets bare pointers. The handlers stay owned by the document, so the parser must
    // not run any more once the document is gone.
    parser->setTextHandler(m_text.get());
    parser->setTableHandler(m_tables.get());
    parser->setGraphicsHandler(m_graphics.get());
    parser->setInlineReplacementHandler(&m_replacements);
}

Document::~Document() = default;

bool Document::parse()
{
    if (!m_parser->parse())
        return false;
    // Comes after the parser because isNoteNumberRaised() answers from the notes that went by. A
    // failed parse leaves the styles without a configuration.
    configureNotes();
    return true;
}

void Document::setProgress(int percent)
{
    if (m_showProgress)
        m_showProgress(percent);
}

void Document::bodyStart()
{
    m_bodyFound = true;
}

void Document::bodyEnd()
{
    m_text->finishText();
}

void Document::headerStart(HeaderData::Type type)
{
    m_header = std::make_unique<NestedText>(*m_text, m_masterPages->startHeader(type), NestedText::Header);
}

void Document::headerEnd()
{
    // The nested text was built on what startHeader() returned, so it has to go before endHeader()
    // finishes that header.
    m_header.reset();
    m_masterPages->endHeader();
}

void Document::writeMetaData(VyXmlWriter &writer) const
{
    // Documents without a property set of their own repeat the most important texts in the table stream.
    const AssociatedStrings &strings = m_parser->associatedStrings();
    struct Entry {
        quint32 property;
        QString fallback;
        const char *element;
    };
    const Entry entries[] = {
        {2, strings.title, "dc:title"},
        {3, strings.subject, "dc:subject"},
        {4, strings.author, "meta:initial-creator"},
        {5, strings.keywords, "meta:keyword"},
        {6, strings.comments, "dc:description"},
        {8, strings.lastRevBy, "dc:creator"},
        {9, QString(), "meta:editing-cycles"},
        {12, QString(), "meta:creation-date"},
        {13, QString(), "dc:date"},
    };
    const MSO::PropertySet summary = readSummary(m_streams.summary);
    for (const Entry &entry : entries) {
        const QString own = propertyText(summary, entry.property);
        // The property in the summary wins, and an empty one counts as absent. Rows without a
        // fallback are written only if the summary has them.
        const QString &text = own.isEmpty() ? entry.fallback : own;
        if (text.isEmpty())
            continue;
        writer.startElement(entry.element);
        writer.addTextNode(text);
        writer.endElement();
    }
    writeUserProperties(readUserProperties(m_streams.moreSummary), writer);
}

void Document::configureNotes()
{
    const Word97::DOP &dop = m_parser->dop();
    for (const bool isEndnote : {false, true}) {
        const QByteArray name = isEndnote ? "Endnote" : "Footnote";
        const QByteArray symbol = name + "_20_Symbol", anchor = name + "_20_anchor";
        for (const QByteArray &styleName : {symbol, anchor}) {
            VyGenStyle style(VyGenStyle::TextStyle, "text");
            style.addAttribute("style:display-name", QString::fromLatin1(styleName).replace(QLatin1String("_20_"), QLatin1String(" ")));
            // The anchor is raised in any case, the symbol only if the text handler says so.
            if (styleName == anchor || m_text->isNoteNumberRaised(isEndnote))
                style.addProperty("style:text-position", "super 58%");
            // The configuration below refers to the styles by these names, so they must not be
            // changed on insertion.
            m_output.styles.insert(style, QString::fromLatin1(styleName), VyGenStyles::KeepName);
        }
        MarkupBuffer markup;
        VyXmlWriter &writer = *markup.writer();
        writer.startElement("text:notes-configuration");
        writer.addAttribute("text:note-class", isEndnote ? "endnote" : "footnote");
        writer.addAttribute("text:citation-style-name", symbol);
        writer.addAttribute("text:citation-body-style-name", anchor);
        writer.addAttribute("style:num-format", odfNumberFormat(isEndnote ? dop.nfcEdnRef : dop.nfcFtnRef));
        // ODF counts from 0 where Word says 1.
        writer.addAttribute("text:start-value", qMax((isEndnote ? dop.nEdn : dop.nFtn) - 1, 0));
        if (!isEndnote) {
            writer.addAttribute("text:footnotes-position", Conversion::footnotePosition(dop.fpc));
            writer.addAttribute("text:start-numbering-at", Conversion::noteRestartScope(dop.rncFtn));
        }
        writer.endElement();
        m_output.styles.insertRawOdfStyles(VyGenStyles::DocumentStyles, markup.bytes());
    }
}
