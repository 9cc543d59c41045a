// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DocxFormula.h"
#include "DocxLists.h"
#include "DocxPieces.h"
#include "DocxText.h"
#include "DocxXmlDocumentReaderContext.h"

#include <Constants.h>
#include <functional>
#include <VmlReader.h>

class DocxPageFlow;
class VyRowStyle;

/**
 * Reads the main part of a word-processing document and writes it as ODF text.
 *
 * The readers of all other parts with paragraphs derive from it. Each `read_…` is named after its element and starts
 * on it; what it leaves unread is passed over. Each group of them has a source file of its own.
 */
class DocxXmlDocumentReader : public REVAZIV::VmlReader
{
public:
    explicit DocxXmlDocumentReader(VyOdfWriters *writers);
    ~DocxXmlDocumentReader() override;

    Status read(REVAZIV::RevaZivReaderContext *context = nullptr) override;

    /// Shapes of this part may refer to those that another part defines.
    void takeShapeTypes(const DocxXmlDocumentReader &other) { m_vmlShapeTypes = other.m_vmlShapeTypes; }

protected:
    using ElementReader = REVAZIV::ElementReader<DocxXmlDocumentReader>;

    // The document

    DocxXmlDocumentReaderContext &context() const { return *static_cast<DocxXmlDocumentReaderContext *>(m_context); }
    /// The root element of any part; `readChild` as for `readElement`.
    template<class ReadChild>
    Status readRoot(REVAZIV::RevaZivReaderContext *context, const char *element, ReadChild readChild);
    /// A part whose root holds text: a header or footer.
    Status readTextPart(REVAZIV::RevaZivReaderContext *context, const char *element, QString &markup);
    /// A part with many notes.
    Status readNotes(REVAZIV::RevaZivReaderContext *context, const char *element, const char *noteElement,
                     QMap<QString, QString> DocxDocumentData::*bodies);
    Status read_body();
    /// Whatever can stand in a text, block or inline: containers differ less in practice than in the standard.
    Status readContent();
    /// Another document, in whatever form, that the original shows here.
    Status read_altChunk();
    /// All content of the element that the parser stands on, without the element.
    Status readContainer();
    /// False in paragraphs, comments and shapes: of a table there only the text remains.
    bool canHoldBlocks() const { return !m_text.paragraph && !m_hasOnlyParagraphs; }
    /// The element that the parser stands on as a text by itself.
    Status readText(DocxText::Place place);
    /// The same as markup, for a place that is written later.
    Status readText(QString &markup);
    /// What was waiting for a paragraph gets one when no more come.
    void writePending();

    QString attribute(const char *qualifiedName) const { return attributes().value(QLatin1String(qualifiedName)).toString(); }
    QString value() const { return attribute("w:val"); }
    static QColor hexColorToColor(const QString &text); ///< Six digits; anything else is no colour.
    VyGenStyle automaticStyle(VyGenStyle::Type type, const char *family) const;

    // Paragraphs

    Status read_p();
    Status readParagraph(const std::function<Status()> &readIt);
    Status read_pPr();
    static void addWidowControl(VyGenStyle &style, bool isOn);
    void read_pStyle();
    void readParagraphAlignment();
    Status read_tabs();
    void read_tab();
    static DocxTabStops addTabStops(VyGenStyle &style, const DocxTabStops &own, const DocxTabStops &inherited);
    void read_spacing();
    qreal automaticSpace() const; ///< Points.
    void spaceAutomatically(VyGenStyle &style, const DocxAutomaticSpaces &inherited);
    bool alignWithDirection(VyGenStyle &style, bool isParentRightToLeft) const;
    void read_ind();
    Status read_numPr();
    void read_outlineLvl();
    Status read_pBdr();
    QString anchor(const char *name, const char *usual) const; ///< What a frame's place counts from.
    void read_framePr();
    void writeParagraph(REVAZIV::Utils::XmlWriteBuffer &content);
    void startBlock(VyGenStyle style, bool isInFlow); ///< The element of a paragraph.
    QVector<DocxPiece> piecesOf(const QString &markup, bool isInFlow);
    void writePieces(const QVector<DocxPiece> &pieces, bool isInFlow);
    void writeFramedParagraph(REVAZIV::Utils::XmlWriteBuffer &content);
    QString takeTextFrame(); ///< The frame that the paragraphs before have filled; empty when there is none.
    QString markupOf(const DocxFrame &frame, const QString &content);
    void inheritNumbering();
    void keepListIndents(const REVAZIV::Utils::ParagraphBulletProperties &level);
    /// Opens the list around a paragraph and gives the number of elements to close.
    int startList(VyGenStyle &paragraphStyle, const VyGenStyle &markStyle);

    // Runs

    Status read_r();
    Status readRunChild();
    Status read_rPr();
    void read_t();
    void writeTab() { writeSign('\t'); }
    void writeLineBreak() { writeSign('\n'); }
    void writeNoBreakHyphen() { writeSign(QChar(0x2011)); }
    void writeSoftHyphen() { writeSign(QChar(0xAD)); }
    void writeSign(QChar sign);
    void read_lastRenderedPageBreak();
    void read_br();
    void read_sym();
    Status read_ruby();
    void readSize();
    void readComplexSize();
    void readUnderline();
    void read_rStyle();
    void readTextColor();
    void readHighlight();
    void readTextShade();
    void read_lang();
    void read_vertAlign();
    void read_rFonts();
    void readTextScale();
    void read_bdr();
    bool isInherited(const char *property) const; ///< By the text of the run.
    void writeText(const QString &text);
    Status readDrawnText(); ///< All that stays of a drawing where none can be.
    QString insertRunStyle(); ///< Empty when there is nothing to say.
    void addFont(const char *property, const QString &name);
    QString borderLine() const; ///< As ODF writes it, from the attributes of the current element.
    void readBorder(DocxBorders::Side side, DocxBorders &borders); ///< From there, too.
    QColor readShade() const; ///< Invalid when there is none.

    // Fields, links, notes, revisions

    Status read_fldChar();
    Status readFormField(QString &text);
    void read_instrText();
    Status read_fldSimple();
    Status read_hyperlink();
    void read_bookmarkStart();
    void read_bookmarkEnd();
    void readComment();
    void read_footnoteReference();
    void read_endnoteReference();
    Status readInsertion();
    Status readDeletion();
    Status read_sdt();
    Status readChange(DocxChange change);
    void readNoteReference(const char *noteClass, const char *idPrefix, const QMap<QString, QString> &bodies);
    void writeNote(const QString &mark); ///< Empty: it is numbered.
    QString noteMarkup(const DocxNote &note, const QString &mark);
    void separate(DocxField &field);
    void endField();
    void writeField(const DocxField &field);
    void closeParagraphFields();
    void writeMark(const QString &markup); ///< Of a place in the text.
    QString linkOfText() const override;
    void startLink(const QString &target);
    bool hasLinksInSpans() const { return m_isInShape || m_isComment; } ///< There readers leave out links around spans.
    void addRevisionFormatting();
    Status read_oMathPara();
    Status read_oMath();

    // Tables

    Status read_tbl();
    void writeTable(DocxTable &table, bool isInFlow);
    void writeFloatingTable(DocxTable &table);
    Status read_tblPr();
    Status read_tblPrEx();
    Status read_tblGrid();
    void read_gridCol();
    void read_tblStyle();
    void read_tblInd();
    void read_tblW();
    void read_tblLook();
    void readTableAlignment();
    void read_bidiVisual();
    Status read_tr();
    Status read_trPr();
    void read_trHeight();
    VyRowStyle &rowStyle();
    void read_gridBefore();
    Status read_tc();
    Status readCellText(VyXmlWriter &writer);
    Status read_tcPr();
    void read_tcW();
    void read_gridSpan();
    void read_vMerge();
    void read_cnfStyle();
    void read_vAlign();
    void readCellDirection();
    void readCellShade();
    Status readTableBorders();
    Status readMargins();
    void read_tblpPr();
    Status readCellProperties();
    void takeBottomBorder(int topRow, int row, int column);
    VyBorder::BorderData tableBorder() const; ///< From the attributes of the current element.
    void setTableStyle(const QString &name);
    qreal overhang() const; ///< How far a table reaches into the margin, in points.
    VyGenStyle flatParagraph() const;
    void replaceEmptyGrid();
    void addUsualMargins();
    void applyTableStyle();
    /// Puts what the table's style says about text under what the paragraph's or run's own styles say.
    void inheritTableStyle(VyGenStyle &style, VyGenStyle::PropertyType type);
    void addNamedStyle(const QString &name, VyGenStyle &style, VyGenStyle::PropertyType type) const;
    /// Readers that find one distance of a group in a style don't look for the others in its parent: they go together.
    void repeatRelatedDistances(VyGenStyle &style) const;
    /// What the style or the nearest one that it descends from says; empty when none says anything.
    QString namedProperty(const QString &name, const char *property, VyGenStyle::PropertyType type) const;

    // Sections

    Status read_sectPr();
    void readSectionStart();
    void endSection(DocxSection section);
    void read_pgSz();
    void read_pgMar();
    Status read_pgBorders();
    void read_textDirection();
    void read_pgNumType();
    Status read_cols();
    void read_docGrid();
    void read_lnNumType();
    Status read_footnotePr();
    Status read_endnotePr();
    void read_headerReference();
    void read_footerReference();
    Status read_background();
    Status readNoteConfiguration(const char *noteClass, bool isSaid = true); ///< Not said: the usual one.
    template<class PartReader>
    void readPageText(DocxSection::Texts &texts);
    void writeSection(REVAZIV::Utils::XmlWriteBuffer &text);

    // Drawings and objects

    Status read_drawing();
    Status read_anchor();
    Status read_inline();
    Status readDrawingChild();
    Status readPlacedGraphic();
    void read_extent();
    Status read_docPr();
    Status read_positionH();
    Status read_positionV();
    Status readPosition(QString &relativeTo, QString &align, int &offset);
    void readWrap();
    void writeDrawing(REVAZIV::Utils::XmlWriteBuffer &content);
    void writeTextAbove();
    void writeDrawingGeometry();
    void writeAnchorPosition();

    QPointF drawingOrigin() const override;
    bool isChoiceWithoutFallback(); ///< The element that the parser stands on.
    Status read_otherGraphic() override;
    Status read_wsp();
    Status read_txbx(bool isBox, QString &pictures);
    Status read_wgp();
    Status readGroupChildren();
    void moveToDrawing(const QSize &size);
    void writeTextBox(REVAZIV::Utils::XmlWriteBuffer &text);
    void addTextDirection(VyGenStyle &style) const;
    void putTextAbove(REVAZIV::Utils::XmlWriteBuffer &text, const VyGenStyle &placeOfDrawing);
    void writeGroupMember(REVAZIV::Utils::XmlWriteBuffer &text, const QString &pictures, bool hasLists);
    const char *frameElement() const override { return m_inLockedCanvas ? "draw:frame" : "draw:rect"; }

    Status read_object();
    void read_OLEObject();
    void read_control();
    Status read_txbxContent();
    void takeTextBoxLayout(REVAZIV::VmlShapePropertySet &shape);
    void takeObjectSize();
    void startObjectFrame();
    void endObjectFrame();

    Status read_wrap() override;
    Status read_textbox() override;
    Status read_Choice() override;
    Status read_Fallback() override;
    QRectF pageArea(const QString &name) const override;

    // State

    DocxText m_text;
    std::unique_ptr<DocxPageFlow> m_pages; ///< Null in all parts but the main one.
    DocxSection *m_section = nullptr;
    int m_sectionCount = 0; ///< Of those that have ended.
    QSharedPointer<VyTblStyle> m_tableFormat; ///< These two are of a table or of a table style.
    REVAZIV::TableStyleProperties *m_tableProperties = nullptr; ///< What w:tblPr, w:tcPr and the like fill.

    bool m_isNote = false; ///< Notes and comments have none of their own.
    bool m_hasOnlyParagraphs = false; ///< And lists, like comments and the text of shapes.
    bool m_isComment = false; ///< Readers can't open those with floating drawings.
    bool m_isInShape = false; ///< Text there knows no named styles: it must say all by itself.
    QString m_shapeTextColor; ///< Of text there that has none of its own; empty: the usual one.

private:
    DocxLists m_lists;
    bool m_keepsBlanks = false; ///< Also around text that doesn't say so itself.
    DocxChange m_change = DocxChange::None; ///< Around the text being read.
    QMap<QString, QString> m_bookmarkNames; ///< By id.
    QSet<QString> m_writtenComments;
    QMap<QByteArray, int> m_noteCounts; ///< By class.
    QMap<QString, QString> m_writtenNotes; ///< Their marks by id.
    int m_tableCount = 0, m_listItemCount = 0, m_drawingCount = 0;
    int m_openBoxes = 0;
    QString m_notesInBoxes; ///< They stand in front of the box, as none can hold them.

    DocxSection::Texts m_headers, m_footers; ///< Those that hold now.
    bool m_hasLineNumbering = false;
    QSet<QByteArray> m_configuredNotes; ///< Classes.
    bool m_isSectionEnded = false;
    QString m_sectionColumns; ///< Of the section that has ended, where they aren't those of its pages.

    QString m_partOfChoices; ///< The next is about it.
    QSet<qint64> m_choicesWithoutFallback;
    QString m_objectWidth, m_objectHeight;
};

template<class ReadChild>
DocxXmlDocumentReader::Status DocxXmlDocumentReader::readRoot(REVAZIV::RevaZivReaderContext *context, const char *element, ReadChild readChild)
{
    m_context = static_cast<DocxXmlDocumentReaderContext *>(context);
    if (!startPart(element, REVAZIV::Schemas::wordprocessingml))
        return failure();
    m_keepsBlanks = attribute("xml:space") == "preserve";
    return readElement(element, readChild);
}
