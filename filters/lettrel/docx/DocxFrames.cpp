// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxTable.h"
#include "DocxWords.h"

#include <MarkupBuffer.h>
#include <Units.h>
#include <VyGenStyles.h>
#include <VyOdfGraphicStyles.h>
#include <XmlWriteBuffer.h>

using namespace REVAZIV;

namespace
{
// Gives paragraphs and tables that stand apart from the text a frame of their own. read_framePr()
// and read_tblpPr() turn the attributes of the place into a DocxFrame, kept with the current
// paragraph or table. writeFramedParagraph() gathers paragraphs in m_text.frame for as long as
// their key stays the same; when it changes, takeTextFrame() closes the frame and markupOf() turns
// it into markup, which waits in pendingFrames. A word without a meaning sets no property.
void addMeaning(VyGenStyle &style, const char *property, const char *meaning)
{
    if (meaning)
        style.addProperty(property, meaning);
}

void addPosition(VyGenStyle &style, const QString &horizontalAnchor, const QString &verticalAnchor, const QString &x, const QString &y)
{
    // Both directions share this table, as the anchors have the same names in each.
    static constexpr DocxWord relations[] = {{"margin", "page-content"}, {"page", "page"}, {"text", "paragraph"}};
    static constexpr DocxWord verticalPositions[] = {{"center", "middle"}, {"top", "top"}, {"inside", "top"}, {"bottom", "bottom"}, {"outside", "bottom"}, {"inline", "from-top"}, {"", "from-top"}};
    addMeaning(style, "style:horizontal-rel", meaningOf(horizontalAnchor, relations));
    addMeaning(style, "style:vertical-rel", meaningOf(verticalAnchor, relations));
    // The horizontal words are the same in both formats and pass unchanged. Without one the place
    // is a distance from the left, which markupOf() writes as svg:x.
    style.addProperty("style:horizontal-pos", x.isEmpty() ? QStringLiteral("from-left") : x);
    // Vertical words need translating, and a missing one has its own entry, "from-top", which goes
    // with svg:y.
    addMeaning(style, "style:vertical-pos", meaningOf(y, verticalPositions));
    style.addProperty("style:number-wrapped-paragraphs", "no-limit");
}
}

/// The usual ones are those of the program, not of the standard.
QString DocxXmlDocumentReader::anchor(const char *name, const char *usual) const
{
    const QString word = attribute(name);
    return word.isEmpty() ? QString::fromLatin1(usual) : word;
}

/// A letter that hangs into the next paragraph, or a place of its own for some paragraphs.
void DocxXmlDocumentReader::read_framePr()
{
    const QString dropCap = attribute("w:dropCap");
    // Lengths come in twentieths of a point, so 720 gives 36; a missing attribute gives 0.
    const auto points = [this](const char *name) { return attribute(name).toDouble() * pointsPerTwip; };
    // A drop cap needs no frame, just its lines and distance. The word "none" means an ordinary
    // frame.
    if (!dropCap.isEmpty() && dropCap != "none") {
        m_text.paragraph->isDropCap = true;
        m_text.dropCap.lines = attribute("w:lines").toInt();
        m_text.dropCap.distance = points("w:hSpace");
        return;
    }
    DocxFrame frame;
    // The key is all attributes but the drop cap, in the order they are written: a width of 2000
    // and a height of 300 give "w=2000 h=300 ". Paragraphs share a frame only if these texts are
    // equal, so the same values in another order start a new one.
    for (const QXmlStreamAttribute &each : attributes()) {
        if (each.name() != "dropCap")
            frame.key += each.name() + '=' + each.value() + ' ';
    }
    // The usual vertical anchor depends on this: the margin when a vertical place is given, else
    // the text.
    const bool hasHeight = !attribute("w:y").isEmpty() || !attribute("w:yAlign").isEmpty();
    static constexpr DocxWord wraps[] = {{"notBeside", "none"}, {"none", "none"}, {"through", "run-through"}, {nullptr, "parallel"}};
    addPosition(frame.style, anchor("w:hAnchor", "text"), anchor("w:vAnchor", hasHeight ? "margin" : "text"), attribute("w:xAlign"), attribute("w:yAlign"));
    addMeaning(frame.style, "style:wrap", meaningOf(attribute("w:wrap"), wraps));
    for (const char *side : {"fo:margin-left", "fo:margin-right"})
        frame.style.addPropertyPt(side, points("w:hSpace"));
    for (const char *side : {"fo:margin-top", "fo:margin-bottom"})
        frame.style.addPropertyPt(side, points("w:vSpace"));
    frame.style.addProperty("fo:padding", "0pt");
    frame.style.addProperty("fo:border", "none");
    // An alignment goes before a distance. The 0 keeps markupOf() from writing a coordinate beside
    // it.
    frame.x = attribute("w:xAlign").isEmpty() ? points("w:x") : 0;
    frame.y = attribute("w:yAlign").isEmpty() ? points("w:y") : 0;
    frame.width = points("w:w");
    frame.height = points("w:h");
    // Decides whether the height is exact or the least one; markupOf() writes it differently.
    frame.hasFixedHeight = attribute("w:hRule") == "exact";
    m_text.paragraph->frame = frame;
}

/// A table that the text flows around.
void DocxXmlDocumentReader::read_tblpPr()
{
    // The place belongs to the table being read, so without one there is nowhere to keep it.
    if (!m_text.table)
        return;
    const QString xSpec = attribute("w:tblpXSpec"), ySpec = attribute("w:tblpYSpec");
    const auto points = [this](const char *name) { return attribute(name).toDouble() * pointsPerTwip; };
    DocxFrame frame;
    // A fixed key will do, as it just has to differ from the empty one that stands for no frame.
    frame.key = QStringLiteral("table");
    frame.x = xSpec.isEmpty() ? points("w:tblpX") : 0;
    frame.y = ySpec.isEmpty() ? points("w:tblpY") : 0;
    static constexpr DocxWord distances[] = {{"w:bottomFromText", "fo:margin-bottom"},
                                             {"w:leftFromText", "fo:margin-left"},
                                             {"w:rightFromText", "fo:margin-right"},
                                             {"w:topFromText", "fo:margin-top"}};
    // Here the word is the name of the attribute to read and the meaning is the property it sets.
    for (const DocxWord &distance : distances)
        frame.style.addPropertyPt(distance.meaning, points(distance.word));
    // The text goes to the side that the table leaves free: a table on the right has it on the
    // left.
    static constexpr DocxWord wraps[] = {{"right", "left"}, {"left", "right"}, {"", "right"}, {nullptr, "parallel"}};
    addPosition(frame.style, anchor("w:horzAnchor", "text"), anchor("w:vertAnchor", "margin"), xSpec, ySpec);
    addMeaning(frame.style, "style:wrap", meaningOf(xSpec, wraps));
    frame.style.addProperty("draw:auto-grow-height", true);
    m_text.table->frame = frame;
}

/// Frames can only stand in a paragraph: this is for a later one.
QString DocxXmlDocumentReader::markupOf(const DocxFrame &frame, const QString &content)
{
    VyGenStyle style = frame.style;
    style.setAutoStyleInStylesDotXml(m_moveToStylesXml);
    makeTextFrame(style);
    VyOdfGraphicStyles::saveClearFill(style);
    MarkupBuffer markup;
    VyXmlWriter *const writer = markup.writer();
    const auto addLength = [writer](const char *name, qreal points) {
        // A length of 0 stands for one that isn't set and is left out.
        if (points != 0)
            writer->addAttributePt(name, points);
    };
    writer->startElement("draw:frame");
    writer->addAttribute("draw:style-name", m_mainStyles->insert(style));
    writer->addAttribute("text:anchor-type", frame.isInLine ? "as-char" : "paragraph");
    addLength("svg:width", frame.width);
    // The height goes to one of two places. If 40 points are exact, they are written here and the
    // least height below is left out; otherwise it is the other way round.
    addLength("svg:height", frame.hasFixedHeight ? frame.height : 0);
    addLength("svg:x", frame.x);
    addLength("svg:y", frame.y);
    writer->startElement("draw:text-box");
    addLength("fo:min-width", frame.width > 0 ? 0 : 1); // as wide as its text
    addLength("fo:min-height", frame.hasFixedHeight ? 0 : frame.height);
    writer->addCompleteElement(content);
    writer->endElement();
    writer->endElement();
    return markup.text();
}

/// Neighbours with the same place share a frame.
void DocxXmlDocumentReader::writeFramedParagraph(Utils::XmlWriteBuffer &content)
{
    const DocxFrame &place = m_text.paragraph->frame;
    // Also true for the first framed paragraph, as the key is empty while no frame is open;
    // takeTextFrame() then returns nothing.
    if (m_text.frame.place.key != place.key) {
        m_text.pendingFrames += takeTextFrame();
        // Set after takeTextFrame(), which empties m_text.frame.
        m_text.frame.place = place;
        // Noted before the paragraph is written, so that takeTextFrame() can bring the lists back
        // to where they stood before the frame.
        m_text.frame.listsBefore = m_lists.ends();
    }
    QString text;
    // The content was begun for the body, so it is taken out as text and put into a buffer of the
    // frame instead.
    content.releaseWriter(text);
    Utils::XmlWriteBuffer framed, framedContent;
    // Until the end of this method m_bodyWriter writes into `framed`, so writeParagraph() works as
    // usual but its output stays out of the body.
    Utils::BodyWriterScope scope(framed, m_bodyWriter);
    framedContent.setWriter(m_bodyWriter)->addCompleteElement(text);
    writeParagraph(framedContent);
    framed.releaseWriter(m_text.frame.text);
}

QString DocxXmlDocumentReader::takeTextFrame()
{
    // An empty key means that no frame is open.
    if (m_text.frame.place.key.isEmpty())
        return QString();
    // Leaves no frame open, so the next framed paragraph starts a new one even if its key is the
    // same.
    const DocxText::Frame frame = std::exchange(m_text.frame, DocxText::Frame());
    m_lists.goBackTo(frame.listsBefore);
    return markupOf(frame.place, frame.text);
}
