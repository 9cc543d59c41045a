// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QList>
#include "StyleSheet.h"

/// The receivers of a document. What a receiver doesn't override is passed over.
namespace WordBin
{
class SubDocumentHandler
{
public:
    virtual ~SubDocumentHandler() = default;
    virtual void setProgress(int /*percent*/) { }
    virtual void bodyStart() { }
    virtual void bodyEnd() { }
    virtual void footnoteStart() { }
    virtual void footnoteEnd() { }
    virtual void annotationStart() { }
    virtual void annotationEnd() { }
    virtual void headersStart() { }
    virtual void headersEnd() { }
    virtual void headerStart(HeaderData::Type) { }
    virtual void headerEnd() { }
    /// Which of the six headers and footers will come, in the order of HeaderData::Type.
    virtual void headersMask(QList<bool>) { }
};

/**
 * Receives text in the order of the document.
 *
 * Runs, fields, bookmarks, notes and objects come between `paragraphStart` and `paragraphEnd`,
 * table rows only outside.
 */
class TextHandler
{
public:
    virtual ~TextHandler() = default;
    virtual void sectionStart(P<Word97::SEP>) { }
    virtual void sectionEnd() { }
    virtual void pageBreakFound() { }
    virtual void headersFound(const HeaderFunctor &) { }
    /// With the properties of its mark, which say that it was put in or taken out only where it ends this very paragraph.
    virtual void paragraphStart(P<ParagraphProperties>, P<Word97::CHP>) { }
    virtual void paragraphEnd() { }
    /// A whole paragraph that was taken out while changes were tracked. Only its text comes with it, as if it were still there.
    virtual void deletedParagraph(const ParagraphFunctor &, const Word97::Revision &) { }
    virtual void runOfText(const UString &, P<Word97::CHP>) { }
    virtual void specialCharacter(int, P<Word97::CHP>) { }
    virtual void footnoteFound(FootnoteData, UString /*characters*/, P<Word97::SEP>, P<Word97::CHP>, const FootnoteFunctor &) { }
    virtual void annotationFound(const AnnotationData &, const AnnotationFunctor &) { }
    virtual void annotationRangeEnd(int /*number*/) { }
    virtual void footnoteAutoNumber(P<Word97::CHP>) { }
    virtual void fieldStart(const Word97::FLD *, P<Word97::CHP>) { }
    virtual void fieldSeparator(const Word97::FLD *, P<Word97::CHP>) { }
    virtual void fieldEnd(const Word97::FLD *, P<Word97::CHP>) { }
    /// Without picture data the drawing floats: its place stands in the parser's `drawings()`.
    virtual void msodrawObjectFound(unsigned /*globalCP*/, const PictureData *) { }
    virtual void bookmarkStart(const BookmarkData &) { }
    virtual void bookmarkEnd(const BookmarkData &) { }
    virtual void tableRowFound(const TableRowFunctor &, P<Word97::TAP>) { }
    virtual void tableEndFound() { }
};

class TableHandler
{
public:
    virtual ~TableHandler() = default;
    virtual void tableRowStart(P<Word97::TAP>) { }
    virtual void tableRowEnd() { }
    virtual void tableCellStart() { }
    virtual void tableCellEnd() { }
};

class GraphicsHandler
{
public:
    virtual ~GraphicsHandler() = default;
    virtual void handleFloatingObject(unsigned /*globalCP*/) { }
    /// Gives the name under which the picture was stored.
    virtual QString handleInlineObject(const PictureData &, bool /*isBulletPicture*/) { return {}; }
};

/// The characters that stand in the text for the control characters of Word.
class InlineReplacementHandler
{
public:
    virtual ~InlineReplacementHandler() = default;
    virtual quint8 tab() { return 9; }
    virtual quint8 lineBreak() { return 10; }
    virtual quint8 columnBreak() { return 14; }
    virtual quint8 unbreakableHyphen() { return 45; }
    virtual quint8 optionalHyphen() { return 173; }
    virtual quint8 nonBreakingSpace() { return 160; }
};
}
