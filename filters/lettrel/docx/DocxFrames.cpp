// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxTable.h"

#include <VyGenStyles.h>
#include <VyXmlWriter.h>
#include <XmlWriteBuffer.h>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

namespace
{
constexpr qreal pointsPerTwip = 0.05;

struct Word {
    const char *word, *meaning;
};

/// The last entry is for all words that are not listed; a null meaning writes nothing.
template<int size>
void addMeaning(VyGenStyle &style, const char *property, const QString &word, const Word (&words)[size])
{
    for (const Word &each : words) {
        if (each.word && word != QLatin1String(each.word))
            continue;
        if (each.meaning)
            style.addProperty(property, each.meaning);
        return;
    }
}

void addPosition(VyGenStyle &style, const QString &horizontalAnchor, const QString &verticalAnchor, const QString &x, const QString &y)
{
    static constexpr Word relations[] = {{"margin", "page-content"}, {"page", "page"}, {"text", "paragraph"}, {nullptr, nullptr}};
    // clang-format off
    static constexpr Word verticalPositions[] = {{"center", "middle"}, {"top", "top"},       {"inside", "top"}, {"bottom", "bottom"},
                                                 {"outside", "bottom"}, {"inline", "from-top"}, {"", "from-top"},  {nullptr, nullptr}};
    // clang-format on
    addMeaning(style, "style:horizontal-rel", horizontalAnchor, relations);
    addMeaning(style, "style:vertical-rel", verticalAnchor, relations);
    style.addProperty("style:horizontal-pos", x.isEmpty() ? QStringLiteral("from-left") : x);
    addMeaning(style, "style:vertical-pos", y, verticalPositions);
    style.addProperty("style:number-wrapped-paragraphs", "no-limit");
}
}

/// A letter that hangs into the next paragraph, or a place of its own for some paragraphs.
Status DocxXmlDocumentReader::read_framePr()
{
    const QString dropCap = attribute("w:dropCap");
    const auto points = [this](const char *name) { return attribute(name).toDouble() * pointsPerTwip; };
    const auto either = [this](const char *name, const char *usual) {
        return attribute(name).isEmpty() ? QString::fromLatin1(usual) : attribute(name);
    };
    if (!dropCap.isEmpty() && dropCap != "none") {
        m_paragraph->isDropCap = true;
        m_dropCap.lines = attribute("w:lines").toInt();
        m_dropCap.distance = points("w:hSpace");
        return VyFilter::StatusOk;
    }
    DocxFrame frame;
    for (const QXmlStreamAttribute &each : attributes()) {
        if (each.name() != "dropCap")
            frame.key += each.name() + '=' + each.value() + ' ';
    }
    static constexpr Word wraps[] = {{"notBeside", "none"}, {"none", "none"}, {"through", "run-through"}, {nullptr, "parallel"}};
    addPosition(frame.style, either("w:hAnchor", "text"), either("w:vAnchor", "text"), attribute("w:xAlign"), attribute("w:yAlign"));
    addMeaning(frame.style, "style:wrap", attribute("w:wrap"), wraps);
    for (const char *side : {"fo:margin-left", "fo:margin-right"})
        frame.style.addPropertyPt(side, points("w:hSpace"));
    for (const char *side : {"fo:margin-top", "fo:margin-bottom"})
        frame.style.addPropertyPt(side, points("w:vSpace"));
    frame.style.addProperty("fo:padding", "0pt");
    frame.style.addProperty("fo:border", "none");
    frame.x = attribute("w:xAlign").isEmpty() ? points("w:x") : 0;
    frame.y = attribute("w:yAlign").isEmpty() ? points("w:y") : 0;
    frame.width = points("w:w");
    frame.height = points("w:h");
    frame.hasFixedHeight = attribute("w:hRule") == "exact";
    m_paragraph->frame = frame;
    return VyFilter::StatusOk;
}

/// A table that the text flows around.
Status DocxXmlDocumentReader::read_tblpPr()
{
    if (!m_table)
        return VyFilter::StatusOk;
    const QString xSpec = attribute("w:tblpXSpec"), ySpec = attribute("w:tblpYSpec");
    int x = 0, y = 0;
    if ((xSpec.isEmpty() && !toInt(attribute("w:tblpX"), x, "tblpX")) || (ySpec.isEmpty() && !toInt(attribute("w:tblpY"), y, "tblpY")))
        return VyFilter::StatusWrongElement;

    DocxFrame frame;
    frame.key = QStringLiteral("table");
    frame.x = x * pointsPerTwip;
    frame.y = y * pointsPerTwip;
    static constexpr Word distances[] = {{"w:bottomFromText", "fo:margin-bottom"},
                                         {"w:leftFromText", "fo:margin-left"},
                                         {"w:rightFromText", "fo:margin-right"},
                                         {"w:topFromText", "fo:margin-top"}};
    for (const Word &distance : distances) {
        int twips = 0;
        if (!toInt(attribute(distance.word), twips, distance.word))
            return VyFilter::StatusWrongElement;
        frame.style.addPropertyPt(distance.meaning, twips * pointsPerTwip);
    }
    static constexpr Word wraps[] = {{"right", "left"}, {"left", "right"}, {"", "right"}, {nullptr, "parallel"}};
    const auto anchor = [this](const char *name) { return attribute(name).isEmpty() ? QStringLiteral("page") : attribute(name); };
    addPosition(frame.style, anchor("w:horzAnchor"), anchor("w:vertAnchor"), xSpec, ySpec);
    addMeaning(frame.style, "style:wrap", xSpec, wraps);
    frame.style.addProperty("draw:auto-grow-height", true);
    m_table->frame = frame;
    return VyFilter::StatusOk;
}

/// Frames can only stand in a paragraph: this is for the next one.
QString DocxXmlDocumentReader::markupOf(const DocxFrame &frame, const QString &content)
{
    VyGenStyle style = frame.style;
    style.setAutoStyleInStylesDotXml(m_moveToStylesXml);
    makeTextFrame(style);
    Utils::XmlWriteBuffer buffer;
    VyXmlWriter *writer = buffer.setWriter(m_bodyWriter);
    const auto addLength = [writer](const char *name, qreal points) {
        if (points != 0)
            writer->addAttributePt(name, points);
    };
    writer->startElement("draw:frame");
    writer->addAttribute("draw:style-name", m_mainStyles->insert(style));
    writer->addAttribute("text:anchor-type", "paragraph");
    addLength("svg:width", frame.width);
    addLength("svg:height", frame.hasFixedHeight ? frame.height : 0);
    addLength("svg:x", frame.x);
    addLength("svg:y", frame.y);
    writer->startElement("draw:text-box");
    addLength("fo:min-width", frame.width > 0 ? 0 : 1); // as wide as its text
    addLength("fo:min-height", frame.hasFixedHeight ? 0 : frame.height);
    writer->addCompleteElement(content);
    writer->endElement();
    writer->endElement();
    QString markup;
    buffer.releaseWriter(markup);
    return markup;
}

/// Neighbours with the same place share a frame.
void DocxXmlDocumentReader::writeFramedParagraph(Utils::XmlWriteBuffer &content)
{
    m_paragraph->isInFlow = m_paragraph->opensSection = false;
    if (m_textFrame.place.key != m_paragraph->frame.key) {
        m_pendingMarkup += takeTextFrame();
        m_textFrame.place = m_paragraph->frame;
        m_textFrame.listsBefore = m_lists.ends();
    }
    QString text;
    content.releaseWriter(text);
    Utils::XmlWriteBuffer framed, framedContent;
    Utils::BodyWriterScope scope(framed, m_bodyWriter);
    framedContent.setWriter(m_bodyWriter)->addCompleteElement(text);
    writeParagraph(framedContent);
    framed.releaseWriter(m_textFrame.text);
}

QString DocxXmlDocumentReader::takeTextFrame()
{
    if (m_textFrame.place.key.isEmpty())
        return QString();
    const TextFrame frame = std::exchange(m_textFrame, TextFrame());
    m_lists.goBackTo(frame.listsBefore);
    return markupOf(frame.place, frame.text);
}
