// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TextFrame.h"

#include "Conversion.h"
#include "StyleSheetConverter.h"

#include <VyGenStyles.h>
#include <VyOdfGraphicStyles.h>

using Conversion::twipsToPoints;
using WordBin::Word97::PAP;

namespace
{
constexpr int heightBits = 0x7FFF; // the highest bit tells whether the height is a minimum
}

// A width or height alone doesn't make a frame: one of the two distances must differ from zero.
// Paragraphs in tables and those with a drop cap setting are left to other code.
bool TextFrame::isFramed(const PAP &paragraph)
{
    return !paragraph.fInTable && paragraph.dcs.fdct == 0 && (paragraph.dxaAbs != 0 || paragraph.dyaAbs != 0);
}

// Leaves the frame and its text box open, so that the paragraphs written through writer() land
// inside. finish() closes both.
TextFrame::TextFrame(const PAP &paragraph, VyGenStyles &styles, bool inStylesDotXml)
    : m_place(paragraph)
{
    VyGenStyle ownStyle = style();
    // Must be set before the style is inserted. Automatic styles count only within their own file,
    // so a frame in styles.xml needs its style there.
    ownStyle.setAutoStyleInStylesDotXml(inStylesDotXml);

    VyXmlWriter &xml = writer();
    xml.startElement("draw:frame");
    xml.addAttribute("draw:style-name", styles.insert(ownStyle, QStringLiteral("fr")));
    xml.addAttribute("text:anchor-type", "paragraph");
    if (m_place.dxaWidth != 0)
        xml.addAttributePt("svg:width", twipsToPoints(m_place.dxaWidth));
    // A distance goes with "from-left" only. With other positions the style alone says where the
    // frame stands; the vertical distance below works alike.
    if (qstrcmp(Conversion::horizontalPosition(m_place.dxaAbs), "from-left") == 0)
        xml.addAttributePt("svg:x", twipsToPoints(m_place.dxaAbs));
    if (qstrcmp(Conversion::verticalPosition(m_place.dyaAbs), "from-top") == 0)
        xml.addAttributePt("svg:y", twipsToPoints(m_place.dyaAbs));
    xml.startElement("draw:text-box");
    // 0x80F0 becomes 0xF0, which is 240 twips or 12 points. The highest bit has to go, or it would
    // count as 32768 twips. Exact heights are written as a minimum too.
    xml.addAttributePt("fo:min-height", twipsToPoints(m_place.dyaHeight & heightBits));
    if (m_place.dxaWidth == 0)
        xml.addAttributePt("fo:min-width", 0); // as wide as what it holds
}

// Reads m_place alone, which the constructor therefore fills before it calls this.
VyGenStyle TextFrame::style() const
{
    VyGenStyle style(VyGenStyle::GraphicAutoStyle, "graphic", QString::fromLatin1(frameStyle));
    style.addProperty("style:horizontal-pos", Conversion::horizontalPosition(m_place.dxaAbs));
    style.addProperty("style:vertical-pos", Conversion::verticalPosition(m_place.dyaAbs));
    // Without a distance the frame stays between its neighbours.
    if (const char *relation = m_place.dyaAbs == 0 ? "paragraph" : Conversion::verticalRelation(m_place.pcVert); *relation)
        style.addProperty("style:vertical-rel", relation);
    // An empty relation means that there is nothing to write, and the property is left out.
    if (const char *relation = Conversion::horizontalRelation(m_place.pcHorz); *relation)
        style.addProperty("style:horizontal-rel", relation);
    style.addProperty("style:wrap", "parallel");
    style.addProperty("style:number-wrapped-paragraphs", "no-limit");
    style.addPropertyPt("fo:margin-left", twipsToPoints(m_place.dxaFromText));
    style.addPropertyPt("fo:margin-right", twipsToPoints(m_place.dxaFromText));
    style.addProperty("fo:border", "none"); // the paragraphs have theirs
    style.addProperty("fo:padding", "0pt");
    VyOdfGraphicStyles::saveClearFill(style);
    return style;
}

// Tells whether a paragraph can join this frame rather than begin its own. It must be framed
// itself, because one in a table may have the same numbers, and then agree in position, size and
// what the position refers to.
bool TextFrame::holds(const PAP &paragraph) const
{
    return isFramed(paragraph) && paragraph.dxaAbs == m_place.dxaAbs && paragraph.dyaAbs == m_place.dyaAbs && paragraph.dxaWidth == m_place.dxaWidth
        && paragraph.dyaHeight == m_place.dyaHeight && paragraph.pcVert == m_place.pcVert && paragraph.pcHorz == m_place.pcHorz;
}

// Closes the text box, then the frame. Elements that a paragraph opened must be closed before, or
// these two calls would close them instead. To be called once, as the last step.
QString TextFrame::finish()
{
    writer().endElement();
    writer().endElement();
    return m_markup.text();
}
