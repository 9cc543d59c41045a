// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Parser9x.h"

#include "DocumentRecords.h"
#include "StoryReader.h"
#include "StringTables.h"

#include <Ole2.h>
#include <QFile>
#include <QScopeGuard>

namespace WordBin
{
// Turns a Word file into a sequence of calls to handlers. The factory returns a null pointer when
// the storage does not open, its streams are not readable or no document comes of them. A parser
// takes its tables from the document it owns when it is constructed, and parse() then tells the
// body section by section. Headers wait until the text handler runs the functor it was given, text
// boxes until parseTextBox() is asked for them. These paths share m_reading, so useHandlers() has
// to fill in its handlers before any text is read.
SharedPtr<Parser> ParserFactory::createParser(const std::string &fileName)
{
    Ole2::Storage storage(QFile::decodeName(fileName.c_str()));
    Streams streams;
    return storage.open() && readStreams(storage, streams) == FileState::Readable ? createParser(streams) : SharedPtr<Parser>();
}

SharedPtr<Parser> ParserFactory::createParser(const Streams &streams)
{
    std::unique_ptr<Document> document = Document::open(WordFile::open(streams));
    return document ? SharedPtr<Parser>(new Parser9x(std::move(document))) : SharedPtr<Parser>();
}

Parser9x::Parser9x(std::unique_ptr<Document> document)
    : m_document(std::move(document))
    , m_styleSheet(styleSheetOf(*m_document))
    , m_dop(documentProperties(*m_document))
    , m_fib(fileInformation(m_document->file()))
    , m_strings(associatedStringsOf(m_document->file()))
    , m_revisionAuthors(readStrings(m_document->file().table(Table::RevisionAuthors)))
    , m_bodyShapes(shapePlaces(m_document->file(), Table::BodyShapes))
    , m_headerShapes(shapePlaces(m_document->file(), Table::HeaderShapes))
    , m_headers(Plc::withoutOverlaps(m_document->file().table(Table::HeaderTexts), 0))
    , m_reading{*m_document}
    , m_section(SharedPtr<Word97::SEP>::create())
    , m_textBoxes{{Part::TextBoxes, Plc::withoutOverlaps(m_document->file().table(Table::TextBoxTexts), 22), {}, {}},
                  {HeaderTextBoxes, Plc::withoutOverlaps(m_document->file().table(Table::HeaderTextBoxTexts), 22), {}, {}}}
{
    // The pointers are set only for tables that hold shapes; drawings() gives null when neither is
    // set.
    if (!m_bodyShapes.fspa.isEmpty())
        m_drawings.body = &m_bodyShapes;
    if (!m_headerShapes.fspa.isEmpty())
        m_drawings.header = &m_headerShapes;
    useHandlers();
}

// Handlers may be exchanged after construction, so this runs again for each parse and each text
// box. Where none is set, a member of the parser stands in, and readers need not ask for null.
void Parser9x::useHandlers()
{
    m_reading.subDocument = m_subDocumentHandler ? m_subDocumentHandler : &m_noSubDocument;
    m_reading.text = m_textHandler ? m_textHandler : &m_noText;
    m_reading.table = m_tableHandler ? m_tableHandler : &m_noTable;
    m_reading.graphics = m_graphicsHandler ? m_graphicsHandler : &m_noGraphics;
    m_reading.replacement = m_replacementHandler ? m_replacementHandler : &m_usualReplacements;
}

bool Parser9x::parse()
{
    useHandlers();
    // Without this a second parse would find the boxes done and tell nothing of them.
    for (TextBoxes &boxes : m_textBoxes)
        boxes.done.clear();
    constexpr qint64 mostRepetitions = 100;
    // Inherited headers are told again for each section, so many sections could multiply a long
    // one. A text of 1000 characters allows 100000 characters of headers. The last section served
    // may take the rest below zero, since readHeaders() looks at it before gathering the texts.
    m_headerRoom = mostRepetitions * m_document->text().size();
    if (m_document->part(Body).isEmpty())
        return true; // damaged: even an empty document ends with a paragraph
    m_reading.subDocument->bodyStart();
    // Without sections the loop still runs once, and readSection() then takes the whole body.
    for (int i = 0; i < std::max(m_document->sectionCount(), 1); ++i)
        readSection(i);
    m_reading.subDocument->bodyEnd();
    return true;
}

void Parser9x::readSection(int i)
{
    const Range text = m_document->sectionCount() == 0 ? m_document->part(Body) : m_document->section(i);
    if (text.isEmpty())
        return; // some programs put one before columns
    m_section = SharedPtr<Word97::SEP>::create(m_document->sectionProperties(i));
    m_reading.text->sectionStart(m_section);
    // Headers are read when the functor is called, so the parser must still exist then. The copied
    // pointer keeps this section's properties even after m_section has moved on.
    m_reading.text->headersFound(HeaderFunctor([this, i, section = m_section] { readHeaders(i, section); }));
    StoryReader(m_reading, Body, m_section).read(text);
    m_reading.text->sectionEnd();
}

/// The section's own text, else that of the nearest section before it.
Range Parser9x::headerText(int section, int place) const
{
    // The first six texts belong to the notes, then come six for each section: place 1 of section
    // 2 is text 6 + 6 * 2 + 1 = 19.
    constexpr int noteSeparators = 6, headersOfSection = 6;
    for (; section >= 0; --section) {
        const Range text = m_document->textOf(Headers, m_headers, noteSeparators + headersOfSection * section + place);
        // A text of nothing but its guard ends the search too and comes back empty, so the section
        // has no header there instead of an inherited one.
        if (!text.isEmpty())
            return withoutGuard(text);
    }
    return {};
}

/// The last paragraph mark of headers and boxes only guards the text, but for one that follows a table.
Range Parser9x::withoutGuard(Range text) const
{
    constexpr char16_t cellMark = 0x07;
    if (!text.isEmpty() && (text.length() < 2 || m_document->text().at(int(text.end) - 2) != cellMark))
        --text.end;
    return text;
}

void Parser9x::readHeaders(int section, const P<Word97::SEP> &properties)
{
    // The order is that of the stored texts. The array of types follows it, and an odd place must
    // stand right after its even one.
    enum Place {
        EvenHeader,
        OddHeader,
        EvenFooter,
        OddFooter,
        FirstHeader,
        FirstFooter,
        PlaceCount,
    };
    constexpr HeaderData::Type types[] = {HeaderData::HeaderEven, HeaderData::HeaderOdd, HeaderData::FooterEven,
                                          HeaderData::FooterOdd, HeaderData::HeaderFirst, HeaderData::FooterFirst};
    constexpr int evenPage = 3, oddPage = 4;
    Range texts[PlaceCount];
    QList<bool> present;
    for (int place = EvenHeader; place < PlaceCount && m_headerRoom > 0; ++place)
        texts[place] = headerText(section, place);
    // Without a title page the section's text for the first page is dropped. The odd one takes its
    // place where the first page differs by its borders or by the side it has to start on.
    if (!properties->fTitlePage) {
        const bool hasOwnSide = section > 0 && (properties->bkc == evenPage || properties->bkc == oddPage);
        const bool firstPageStandsOut = properties->pgbApplyTo != 0 || hasOwnSide;
        texts[FirstHeader] = firstPageStandsOut ? texts[OddHeader] : Range();
        texts[FirstFooter] = firstPageStandsOut ? texts[OddFooter] : Range();
    }
    for (const Range &text : texts)
        present += !text.isEmpty();
    // Left and right pages come together: an empty text on one side is meant to be empty.
    for (const int even : {EvenHeader, EvenFooter}) {
        const bool either = present.at(even) || present.at(even + 1);
        present[even] = m_dop.fFacingPages && either;
        present[even + 1] = m_dop.fFacingPages ? either : present.at(even + 1);
    }

    TextBoxes &boxes = m_textBoxes[true];
    boxes.done.clear(); // a header that several sections share brings its boxes each time
    m_reading.subDocument->headersStart();
    m_reading.subDocument->headersMask(present);
    for (int place = EvenHeader; place < PlaceCount; ++place) {
        if (!present.at(place))
            continue;
        m_headerRoom -= texts[place].length();
        m_reading.subDocument->headerStart(types[place]);
        StoryReader(m_reading, Headers, properties).read(texts[place]);
        m_reading.subDocument->headerEnd();
    }
    m_reading.subDocument->headersEnd();
}

bool Parser9x::parseTextBox(uint index, bool header)
{
    TextBoxes &boxes = m_textBoxes[header];
    if (index >= uint(boxes.texts.count()) || boxes.open.contains(index))
        return false;
    if (boxes.done.contains(index))
        return true; // linked boxes share one text, the first of them has it

    useHandlers();
    // An open box is refused, which stops a handler from reading a box inside itself. The guard
    // reopens it at the end, while the mark in done stays.
    boxes.open.insert(index);
    boxes.done.insert(index);
    const auto close = qScopeGuard([&] { boxes.open.remove(index); });
    StoryReader(m_reading, boxes.part, m_section).read(withoutGuard(m_document->textOf(boxes.part, boxes.texts, int(index))));
    return true;
}

quint32 Parser9x::objectInTextBox(uint index, bool header) const
{
    constexpr char16_t fieldSeparator = 0x14;
    const TextBoxes &boxes = m_textBoxes[header];
    if (index >= uint(boxes.texts.count()))
        return 0;
    const Range text = m_document->textOf(boxes.part, boxes.texts, int(index));
    // The search runs on beyond the box, so a separator found at or after its end belongs to
    // something else.
    const int cp = m_document->text().indexOf(QChar(fieldSeparator), int(text.start));
    if (cp < 0 || quint32(cp) >= text.end)
        return 0;
    const CharacterState separator = m_document->characters(quint32(cp), 0).properties;
    return separator.fOle2 ? separator.pictureOffset : 0;
}
}
