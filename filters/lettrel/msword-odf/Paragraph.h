// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QVector>
#include <Parser.h>
#include <VyGenStyle.h>

class VyGenStyles;
class VyXmlWriter;

/**
 * One paragraph: collected while the parser tells it, written when it ends.
 *
 * Styles say only what differs from the style of Word that the text belongs to. A run that looks like its
 * paragraph's style gets no span at all.
 */
class Paragraph
{
public:
    /// `background` is the colour that the paragraph stands on.
    Paragraph(const WordBin::Parser &parser, VyGenStyles &styles, const QString &background, bool inStylesDotXml);

    void setProperties(const WordBin::P<WordBin::ParagraphProperties> &properties, const WordBin::P<WordBin::Word97::CHP> &markProperties);
    void setOutlineLevel(int level) { m_outlineLevel = level; } ///< 0 = no heading.
    bool isHeading() const { return m_outlineLevel > 0; }
    VyGenStyle &style() { return m_style; }

    void addText(QString text, const WordBin::Word97::CHP &properties);
    /// What text of this look is in ODF, without adding it.
    QString markupOf(const QString &text, const WordBin::Word97::CHP &properties);
    /// ODF elements, also unbalanced ones; with properties they stand in a span of their own.
    void addMarkup(const QString &markup, const WordBin::Word97::CHP *properties = nullptr);
    /// Readers of ODF give links a look of their own, so the text of one says all about colour and underline.
    void setInContents() { m_isInContents = true; }
    void setSaysAll() { m_saysAll = true; } ///< Readers forget the styles of paragraphs that were taken out: each text has to say all itself.
    void startLink(const QString &markup);
    void setLinksInSpans() { m_hasLinksInSpans = true; } ///< Readers leave out links around spans in drawings and comments.
    void endLink();
    void setLinesUncounted() { m_hasUncountedLines = true; } ///< Though the document numbers its lines.
    void setHoldsNote() { m_holdsNote = true; }
    bool holdsNote() const { return m_holdsNote; }
    bool isEmpty() const { return m_runs.isEmpty(); }

    const WordBin::Word97::CHP &mark() const { return *m_markProperties; }
    /// Marks of a change that goes over the end of a paragraph. Without text beside them its line is still empty.
    void beginWith(const QString &markup) { m_beginning = markup; }
    void endWith(const QString &markup) { m_ending = markup; }
    /// Goes on where the text of `before` ends.
    void takeText(const Paragraph &before);

    /// Whether it holds nothing but the large letter of the next paragraph.
    bool isDropCap() const;
    void takeDropCap(const Paragraph &letter);

    void write(VyXmlWriter &writer);

    static void applyParagraphProperties(const WordBin::Word97::PAP &pap, VyGenStyle &style, const WordBin::Word97::PAP *parent, const QString &background);
    static void applyCharacterProperties(const WordBin::Word97::CHP &chp, VyGenStyle &style, const WordBin::Word97::CHP *parent, const QString &background,
                                         bool suppressFontSize = false);
    static void applyFonts(const WordBin::Word97::CHP &chp, VyGenStyle &style, const WordBin::Word97::CHP *parent, VyGenStyles &styles,
                           const WordBin::Parser &parser);

private:
    struct Run {
        QString text;
        QString style; ///< Empty: as the paragraph.
        bool isMarkup;
        QString link = {}; ///< Around the text, inside its span.
    };

    QString textStyle(const WordBin::Word97::CHP &properties);
    void writeRuns(VyXmlWriter &writer) const;

    const WordBin::Parser &m_parser;
    VyGenStyles &m_styles;
    QString m_background;
    bool m_inStylesDotXml;
    bool m_isInContents = false;
    bool m_saysAll = false;
    bool m_holdsNote = false;
    bool m_hasUncountedLines = false;
    bool m_isInLink = false, m_hasLinksInSpans = false;
    QString m_linkInSpans;
    int m_outlineLevel = 0;
    VyGenStyle m_style;
    const WordBin::Style *m_wordStyle = nullptr;
    WordBin::P<WordBin::ParagraphProperties> m_properties;
    WordBin::P<WordBin::Word97::CHP> m_markProperties;
    QString m_beginning, m_ending;
    QVector<Run> m_runs;
};
