// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Transcript.h"

namespace WordBin
{
namespace
{
// Turns the parser's calls into a flat record. read() hangs this object into the parser as all
// four handlers and then runs it, so everything else here is called from inside parse() or
// parseTextBox(). Most calls put their facts into one line and hand it to tell(), while
// runOfText() and paragraphEnd() also build the plain text. The field calls keep a stack that
// runOfText() asks whether text is an instruction or a result.
QString colorName(quint32 color)
{
    // Padded to six digits, so 0x0000FF00 gives "#00ff00"; automaticColor has its top byte set and
    // would come out with eight.
    return color == Word97::automaticColor ? QStringLiteral("auto") : QStringLiteral("#%1").arg(color, 6, 16, QLatin1Char('0'));
}
}

Transcript::Transcript(Content content)
    : m_content(content)
{
}

bool Transcript::read(Parser &parser)
{
    parser.setSubDocumentHandler(this);
    parser.setTextHandler(this);
    parser.setTableHandler(this);
    parser.setGraphicsHandler(this);
    if (!parser.parse())
        return false;
    // Text boxes aren't part of parse(): those of the body come first, then those of the headers,
    // each counted from 0 until the parser has no more.
    for (const bool header : {false, true}) {
        for (uint box = 0; parser.parseTextBox(box, header); ++box)
            tell(QStringLiteral("end of text box %1").arg(box));
    }
    return true;
}

void Transcript::tell(const QString &line)
{
    if (m_content == Everything)
        m_lines += line;
}

void Transcript::sectionStart(P<Word97::SEP> section)
{
    // ccolM1 is one less than the number of columns, so 0 is told as 1.
    tell(QStringLiteral("section %1 x %2, break %3, %4 columns").arg(section->xaPage).arg(section->yaPage).arg(section->bkc).arg(section->ccolM1 + 1));
}

void Transcript::paragraphStart(P<ParagraphProperties> properties, P<Word97::CHP> mark)
{
    const Word97::PAP &pap = properties->pap();
    QString line = QStringLiteral("paragraph of style %1").arg(pap.istd);
    if (const ListInfo *list = properties->listInfo())
        line += QStringLiteral(", list %1 level %2 format %3 from %4").arg(list->lsid).arg(pap.ilvl).arg(list->nfc).arg(list->startAt);
    if (pap.jc != 0)
        line += QStringLiteral(", aligned %1").arg(pap.jc);
    if (pap.dxaLeft != 0 || pap.dxaLeft1 != 0)
        line += QStringLiteral(", indented %1 %2").arg(pap.dxaLeft).arg(pap.dxaLeft1);
    // With its mark deleted, nothing parts this paragraph from the following one.
    if (mark->deleted.isMade)
        line += QLatin1String(", joined with the next");
    tell(line);
}

void Transcript::paragraphEnd()
{
    m_text += QLatin1Char('\n');
    tell("end of paragraph");
}

void Transcript::deletedParagraph(const ParagraphFunctor &paragraph, const Word97::Revision &)
{
    tell("deleted");
    // For visible text the paragraph is never replayed, so nothing of it reaches m_text.
    if (m_content == Everything)
        paragraph();
}

void Transcript::runOfText(const UString &text, P<Word97::CHP> properties)
{
    // One open field still in its instruction is enough: in a field nested there, the stack is
    // {false, true}, and even the inner result stays out of the text.
    const bool isInstruction = m_fields.contains(false);
    if (!properties->fVanish && !isInstruction)
        m_text += text;
    QString line = QStringLiteral("text \"%1\"").arg(text);
    if (properties->fBold)
        line += QStringLiteral(" bold");
    if (properties->fItalic)
        line += QStringLiteral(" italic");
    if (properties->fVanish)
        line += QStringLiteral(" hidden");
    if (properties->cv != Word97::automaticColor)
        line += QLatin1Char(' ') + colorName(properties->cv);
    tell(line);
}

void Transcript::footnoteFound(FootnoteData data, UString characters, P<Word97::SEP>, P<Word97::CHP>, const FootnoteFunctor &note)
{
    tell(data.autoNumbered ? QStringLiteral("note of kind %1").arg(data.type) : QStringLiteral("note of kind %1 marked %2").arg(data.type).arg(characters));
    // Replayed at once, so the note's text stands right behind its reference.
    note();
}

void Transcript::annotationFound(const AnnotationData &data, const AnnotationFunctor &annotation)
{
    tell("annotation by " + data.author);
    annotation();
}

void Transcript::fieldStart(const Word97::FLD *field, P<Word97::CHP>)
{
    m_fields += false;
    tell(QStringLiteral("field %1").arg(field->flt));
}

void Transcript::fieldSeparator(const Word97::FLD *, P<Word97::CHP>)
{
    // Only the innermost field changes; a separator without a field is told but must not touch the
    // empty stack.
    if (!m_fields.isEmpty())
        m_fields.last() = true;
    tell("result of field");
}

void Transcript::fieldEnd(const Word97::FLD *, P<Word97::CHP>)
{
    if (!m_fields.isEmpty())
        m_fields.removeLast();
    tell("end of field");
}

void Transcript::msodrawObjectFound(unsigned cp, const PictureData *picture)
{
    // An object with a picture gives two lines, one without `picf` only this one; a null `picture`
    // is a floating drawing, known by its position alone.
    if (picture && picture->object != 0)
        tell(QStringLiteral("object %1").arg(picture->object));
    if (!picture || picture->picf)
        tell(picture ? QStringLiteral("picture at %1, %2 x %3").arg(picture->fcPic).arg(picture->picf->dxaGoal).arg(picture->picf->dyaGoal)
                     : QStringLiteral("drawing at %1").arg(cp));
}

void Transcript::tableRowStart(P<Word97::TAP> row)
{
    QStringList edges;
    for (const qint32 edge : row->rgdxaCenter)
        edges += QString::number(edge);
    tell(QStringLiteral("row ") + edges.join(QLatin1Char(' ')));
}
}
