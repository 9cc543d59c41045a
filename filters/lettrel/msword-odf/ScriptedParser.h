// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <Parser.h>

/// A document that a test tells by itself, without a file.
class ScriptedParser : public WordBin::Parser
{
public:
    using Script = std::function<void(ScriptedParser &)>;
    static constexpr int loudStyle = 9; ///< A character style with all that text can have.

    // Builds a small style sheet by hand; the script is kept and doesn't run before parse().
    explicit ScriptedParser(const Script &script)
        : m_script(script)
    {
        using namespace WordBin;
        // Slots 2 to 8 are never filled and stay null, so code that walks the sheet also meets
        // gaps.
        QVector<SharedPtr<const Style>> styles(11);
        // The index serves both as place in the sheet and as the style's own number, so the two
        // can't drift apart. Paragraph properties are left at their defaults.
        const auto add = [&styles](int index, const char *name, int sti, int type, quint16 base, const Word97::CHP &look = {}) {
            styles[index] = SharedPtr<const Style>::create(QString::fromLatin1(name), quint16(sti), type, base, quint16(index), look, ParagraphProperties());
        };
        add(0, "Normal", 0, Style::Paragraph, Style::noBase);
        // Place 1 matters: outlineLevel() takes the indexes 1 to 9 for headings.
        add(1, "heading 1", 1, Style::Paragraph, 0);
        // Found by its sti of 65, not by its index, when a character style has no base to be
        // compared with.
        add(10, "Default Paragraph Font", 65, Style::Character, Style::noBase);
        Word97::CHP loud;
        loud.fBold = loud.fItalic = loud.fVanish = loud.fStrike = loud.fCaps = loud.fShadow = loud.fEmboss = loud.fOutline = loud.fHighlight = true;
        loud.kul = loud.icoHighlight = loud.brc.brcType = 1;
        // In twips and half-points: 20 are 1pt of spacing, but 10pt of raising.
        loud.dxaSpace = loud.hpsPos = 20;
        loud.hps = 40;
        // Has to come after the fields of loud are set, since the style is made from them here.
        add(loudStyle, "Loud", 4094, Style::Character, 10, loud);
        m_styleSheet = StyleSheet(styles);
        m_dop.nFtn = m_dop.nEdn = 1;
    }

    // Wraps the script in one body with one section, so scripts start right away with paragraphs,
    // rows or headers. The text and subdocument handlers must be set before, and the table handler
    // too if the script has rows.
    bool parse() override
    {
        m_subDocumentHandler->bodyStart();
        m_textHandler->sectionStart(WordBin::P<WordBin::Word97::SEP>::create());
        m_script(*this);
        m_textHandler->sectionEnd();
        m_subDocumentHandler->bodyEnd();
        return true;
    }
    bool parseTextBox(uint, bool) override { return false; }
    const WordBin::StyleSheet &styleSheet() const override { return m_styleSheet; }
    const WordBin::Word97::DOP &dop() const override { return m_dop; }
    const WordBin::Word97::FIB &fib() const override { return m_fib; }
    const WordBin::AssociatedStrings &associatedStrings() const override { return m_strings; }
    // Every bookmark exists but "gone", with which a script can try a link that leads nowhere.
    bool hasBookmark(const QString &name) const override { return name != "gone"; }
    const WordBin::Drawings *drawings() const override { return nullptr; }
    WordBin::Word97::FFN font(int) const override { return {}; }

    // What scripts are made of:
    WordBin::TextHandler &text() { return *m_textHandler; }
    void write(const char *run) { text().runOfText(QString::fromUtf8(run), plain); }
    using Change = WordBin::Word97::Revision WordBin::Word97::CHP::*;
    // Makes new properties for each call, because plain is shared and must stay without revisions.
    static WordBin::P<WordBin::Word97::CHP> changed(Change kind)
    {
        WordBin::Word97::CHP properties;
        (properties.*kind).isMade = true;
        return WordBin::P<WordBin::Word97::CHP>::create(properties);
    }
    void change(const char *run, Change kind) { text().runOfText(QString::fromUtf8(run), changed(kind)); }
    // The functor refers to the arguments of this call, so the handler has to run it before the
    // call returns.
    void deletedParagraph(const char *run, const WordBin::SharedPtr<const WordBin::ListInfo> &list = {})
    {
        text().deletedParagraph(WordBin::ParagraphFunctor([&] { paragraph(run, {}, list); }), {true});
    }
    // The change sits on the paragraph mark alone; the text itself is plain.
    void paragraphWithChangedMark(const char *run, Change kind)
    {
        text().paragraphStart(WordBin::P<WordBin::ParagraphProperties>::create(), changed(kind));
        write(run);
        end();
    }
    void start(const WordBin::Word97::PAP &pap = {}, const WordBin::SharedPtr<const WordBin::ListInfo> &list = {})
    {
        text().paragraphStart(WordBin::P<WordBin::ParagraphProperties>::create(pap, list), plain);
    }
    void end() { text().paragraphEnd(); }
    void paragraph(const char *run, const WordBin::Word97::PAP &pap = {}, const WordBin::SharedPtr<const WordBin::ListInfo> &list = {})
    {
        start(pap, list);
        write(run);
        end();
    }
    // One list item as a whole paragraph. With newStart 0 it goes on counting in list 7; with
    // newStart 5 it keeps lsid 7, but starts anew at 5 under ilfo 2.
    void item(const char *run, int level, int type = WordBin::ListInfo::Number, int newStart = 0, int outlineLevel = 0)
    {
        WordBin::ListInfo list;
        list.lsid = 7;
        list.startAt = newStart ? newStart : 1;
        list.startsAnew = newStart != 0;
        list.type = type;
        // A number's text holds its level as a character code, not as a digit: level 1 gives
        // QChar(1), not "1".
        list.text = type == WordBin::ListInfo::Number ? QString(QChar(level)) : QStringLiteral("-");
        WordBin::Word97::PAP pap;
        pap.ilfo = newStart ? 2 : 1;
        pap.ilvl = quint8(level);
        // Shifted by one against outlineLevel(): 1 is stored as 0 and read back as 1, while the
        // default 0 becomes -1, which leaves the decision to the paragraph's style.
        pap.lvl = qint8(outlineLevel - 1);
        paragraph(run, pap, WordBin::SharedPtr<const WordBin::ListInfo>::create(list));
    }
    // Instructions are sent as ordinary text between start and separator. Text written after this
    // call is the field's result, up to endField(); without a result no separator is sent. A
    // paragraph should be open around it all.
    void startField(int type, const char *instructions, bool hasResult = true)
    {
        WordBin::Word97::FLD field;
        field.flt = quint8(type);
        text().fieldStart(&field, plain);
        write(instructions);
        if (hasResult)
            text().fieldSeparator(&field, plain);
    }
    void endField() { text().fieldEnd(nullptr, plain); }
    // Without a mark the flag for automatic numbering is true and the text of the mark is a null
    // string. The functor holds a copy of content, so it may run after this call, as long as the
    // parser lives.
    void note(const Script &content, const char *mark = nullptr)
    {
        text().footnoteFound({0, !mark}, QString::fromUtf8(mark), {}, plain, WordBin::FootnoteFunctor([this, content] { content(*this); }));
    }
    void comment(const Script &content)
    {
        text().annotationFound({0, QStringLiteral("Ann"), {}, 0, false}, WordBin::AnnotationFunctor([this, content] { content(*this); }));
    }
    void header(WordBin::HeaderData::Type type, const char *run)
    {
        header(type, [run](ScriptedParser &parser) { parser.paragraph(run); });
    }
    // Goes straight to the subdocument handler, with no functor between. The parameter hides the
    // method text() in here.
    void header(WordBin::HeaderData::Type type, const std::function<void(ScriptedParser &)> &text)
    {
        m_subDocumentHandler->headerStart(type);
        text(*this);
        m_subDocumentHandler->headerEnd();
    }
    /// A row of cells with one paragraph each.
    void row(const QVector<int> &edges, const QStringList &cells, const QVector<WordBin::Word97::TC> &properties = {})
    {
        WordBin::Word97::TAP tap;
        tap.itcMac = cells.size();
        tap.rgdxaCenter = edges;
        // Properties that are given need one entry per cell; otherwise every cell gets a default
        // TC. Edges are one more than cells: two cells need three.
        tap.rgtc = properties.isEmpty() ? QVector<WordBin::Word97::TC>(cells.size()) : properties;
        const auto row = WordBin::P<WordBin::Word97::TAP>::create(tap);
        // The row is just announced here; its cells are told to the table handler once the functor
        // is called. It holds copies of row and cells, so it doesn't depend on the arguments.
        text().tableRowFound(WordBin::TableRowFunctor([this, row, cells] {
                                 m_tableHandler->tableRowStart(row);
                                 for (const QString &cell : cells) {
                                     m_tableHandler->tableCellStart();
                                     // The UTF-8 bytes are a temporary that lasts until
                                     // paragraph() returns.
                                     paragraph(cell.toUtf8());
                                     m_tableHandler->tableCellEnd();
                                 }
                                 m_tableHandler->tableRowEnd();
                             }),
                             row);
    }

    // Shared by all text, marks and fields without changes.
    const WordBin::P<WordBin::Word97::CHP> plain = WordBin::P<WordBin::Word97::CHP>::create();

private:
    Script m_script;
    WordBin::StyleSheet m_styleSheet;
    WordBin::Word97::DOP m_dop;
    WordBin::Word97::FIB m_fib;
    WordBin::AssociatedStrings m_strings;
};
