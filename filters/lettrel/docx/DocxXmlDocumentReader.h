// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DocxFieldStack.h"
#include "DocxLists.h"
#include "DocxMasterPages.h"
#include "DocxXmlDocumentReaderContext.h"

#include <Constants.h>
#include <functional>
#include <VmlReader.h>
#include <VyCharacterStyle.h>

class VyRowStyle;

/**
 * Reads the main part of a word-processing document and writes it as ODF text.
 *
 * The readers of all other parts with paragraphs derive from it. Each `read_…` is named after its element,
 * starts on it and leaves the parser at its end; each group of them has a source file of its own.
 */
class DocxXmlDocumentReader : public REVAZIV::VmlReader
{
public:
    explicit DocxXmlDocumentReader(VyOdfWriters *writers);
    ~DocxXmlDocumentReader() override;

    Status read(REVAZIV::RevaZivReaderContext *context = nullptr) override;

    /// Shapes of this part may refer to those that another part defines.
    void takeShapeTypes(const DocxXmlDocumentReader &other) { m_vmlShapeTypes = other.m_vmlShapeTypes; }

    enum BorderSide {
        TopSide = 0,
        BottomSide,
        LeftSide,
        RightSide,
    };
    using Borders = QMap<BorderSide, QString>; ///< ODF border values.
    using Paddings = QMap<BorderSide, qreal>; ///< Points.
    static void applyBorders(VyGenStyle &style, const Borders &borders, const Paddings &paddings);

protected:
    using Reader = Status (DocxXmlDocumentReader::*)();
    struct ElementReader {
        const char *element;
        Reader read;
    };

    enum jcCaller {
        tableJc = 0,
        paragraphJc,
    };
    enum shdCaller {
        runShd = 0,
        paragraphShd,
        tableCellShd,
    };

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
    /// All content of the element that the parser stands on, without the element.
    Status readContainer();
    /// False in paragraphs, comments and shapes: of a table there only the text remains.
    bool canHoldBlocks() const { return !m_paragraph && !m_hasOnlyParagraphs; }
    /// The same as markup of its own, for a place that is written later.
    Status readText(QString &markup);
    /// What was waiting for a paragraph gets one when no more come.
    void writePending();

    QString attribute(const char *qualifiedName) const { return attributes().value(QLatin1String(qualifiedName)).toString(); }
    QString value() const { return attribute("w:val"); }
    bool requireAttribute(const char *qualifiedName, QString &value); ///< False after a message.
    static QColor hexColorToColor(const QString &text); ///< Six digits; anything else is no colour.
    VyGenStyle automaticStyle(VyGenStyle::Type type, const char *family) const;

    // Paragraphs

    /// A letter that hangs into the paragraph after its own.
    struct DropCap {
        QString text; ///< Markup; empty: there is none.
        int lines = 0;
        qreal distance = 0; ///< Points.
    };
    /// The paragraph being read; text boxes inside it have paragraphs of their own.
    struct Paragraph {
        bool isInFlow = false;
        QString pendingMarkup; ///< What was waiting for a paragraph.
        DropCap dropCap;
        bool isListItem = false;
        bool hasNumbering = false; ///< Its own, if only to say that it has none.
        QString numId;
        int listLevel = 0; ///< From 0.
        int outlineLevel = -1;
        DocxTabStops tabStops;
        DocxAutomaticSpaces automaticSpaces;
        DocxFrame frame;
        bool opensSection = false, endsSection = false;
        bool reachesNextPage = false; ///< As far as the program that wrote it could tell.
        QString masterPage; ///< Of a section that has no other block; null as long as it is not known.
        QString firstPageNumber; ///< The same section's.
        bool hasOutput = false; ///< Since the last break.
        QString breakWord; ///< A break inside it: page or column.
        bool hasOutputBeforeBreak = false;
        bool isDropCap = false; ///< It is that letter.
    };
    Status read_p();
    Status readParagraph(const std::function<Status()> &readIt);
    Status read_pPr();
    static void addWidowControl(VyGenStyle &style, bool isOn);
    Status read_pStyle();
    Status read_jc(jcCaller caller);
    Status read_tabs();
    Status read_tab();
    static DocxTabStops addTabStops(VyGenStyle &style, const DocxTabStops &own, const DocxTabStops &inherited);
    Status read_spacing();
    qreal automaticSpace() const; ///< Points.
    void spaceAutomatically(VyGenStyle &style, const DocxAutomaticSpaces &inherited);
    bool alignWithDirection(VyGenStyle &style, bool isParentRightToLeft) const;
    Status read_ind();
    Status read_numPr();
    Status read_numId();
    Status read_ilvl();
    Status read_outlineLvl();
    Status read_pBdr();
    Status read_framePr();
    Status read_suppressLineNumbers();
    void writeParagraph(REVAZIV::Utils::XmlWriteBuffer &content);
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
    Status read_t();
    Status read_delText() { return read_t(); }
    Status read_ptab();
    Status read_tabCharacter();
    Status read_lastRenderedPageBreak();
    Status read_br();
    Status read_cr();
    Status read_sym();
    Status read_noBreakHyphen();
    Status read_softHyphen();
    Status read_b();
    Status read_bCs();
    Status read_i();
    Status read_iCs();
    Status read_u();
    Status read_sz();
    Status read_szCs();
    Status read_strike();
    Status read_dstrike();
    Status read_rStyle();
    Status read_color();
    Status read_highlight();
    Status read_lang();
    Status read_vertAlign();
    Status read_rFonts();
    Status read_outline();
    Status read_caps();
    Status read_smallCaps();
    Status read_w();
    Status read_bdr();
    Status read_vanish();
    Status readStrikeVal(VyCharacterStyle::LineType type);
    void switchOff(const char *property, const char *off);
    VyCharacterStyle &characterStyle(); ///< Made when a property first needs it.
    void writeText(const QString &text);
    QString insertRunStyle(); ///< Empty when there is nothing to say.
    void addFont(const char *property, const QString &name);
    void buildBorderEntry(BorderSide side, const QString &size, const QString &color, const QString &style, Borders &borders) const;

    // Fields, links, notes, revisions

    Status read_fldChar();
    Status readFormField(QString &text);
    Status read_instrText();
    Status read_fldSimple();
    Status read_hyperlink();
    Status read_bookmarkStart();
    Status read_bookmarkEnd();
    Status read_commentRangeStart();
    Status read_commentReference();
    Status read_footnoteReference();
    Status read_endnoteReference();
    Status read_ins();
    Status read_del();
    Status read_sdt();
    Status read_ruby();
    Status readRevision(int change);
    Status readNoteReference(const char *noteClass, const char *idPrefix, const QMap<QString, QString> &bodies);
    void writeNote(const QString &mark); ///< Empty: it is numbered.
    void writeComment(const QString &id);
    void endField();
    void writeField(const DocxField &field);
    void closeParagraphFields();
    void writeMark(const char *element, const QString &name);
    void startLink(const QString &target);
    void addRevisionFormatting();

    Status read_oMathPara();
    Status read_oMathParaPr();
    Status read_jc_m();
    Status read_oMath();
    Status readMath();
    Status readMathOperand(bool isWrapped);
    void writeMathText(const QString &text);
    Status read_r_m();
    Status read_t_m();

    // Tables

    struct Table;
    Status read_tbl();
    Status read_tblPr();
    Status read_tblPrEx();
    Status read_tblGrid();
    Status read_gridCol();
    Status read_tblStyle();
    Status read_tblInd();
    Status read_tblW();
    Status read_tblLook();
    Status read_tr();
    Status read_trPr();
    Status read_trHeight();
    VyRowStyle &rowStyle();
    Status read_gridBefore();
    Status read_tc();
    Status read_tcPr();
    Status read_gridSpan();
    Status read_vMerge();
    Status read_cnfStyle();
    Status read_vAlign();
    Status read_cellTextDirection();
    Status read_tblBorders();
    Status read_tcBorders();
    Status read_tcMar();
    Status read_tblCellMar();
    Status read_tblpPr();
    Status read_shd(shdCaller caller);
    Status readCellProperties();
    void takeBottomBorder(int topRow, int row, int column);
    Status readTableBorders(const char *element);
    VyBorder::BorderData tableBorder() const; ///< From the attributes of the current element.
    Status readMargins(const char *element);
    void setTableStyle(const QString &name);
    qreal overhang() const; ///< How far a table reaches into the margin, in points.
    VyGenStyle flatParagraph() const;
    void replaceEmptyGrid();
    void addUsualMargins();
    void applyTableStyle();
    /// Puts what the table's style says about text under what the paragraph's or run's own styles say.
    void inheritTableStyle(VyGenStyle &style, VyGenStyle::PropertyType type);
    void addNamedStyle(const QString &name, VyGenStyle &style, VyGenStyle::PropertyType type) const;
    /// What the style or the nearest one that it descends from says; empty when none says anything.
    void repeatRelatedDistances(VyGenStyle &style) const;
    QString namedProperty(const QString &name, const char *property, VyGenStyle::PropertyType type) const;
    static QString odfBorderLineStyle(const QString &style);

    // Sections

    Status read_sectPr();
    Status read_pgSz();
    Status read_pgMar();
    Status read_pgBorders();
    Status read_textDirection();
    Status read_pgNumType();
    Status read_cols();
    Status read_docGrid();
    Status read_lnNumType();
    Status read_footnotePr();
    Status read_endnotePr();
    Status read_headerReference();
    Status read_footerReference();
    Status read_background();
    Status readNoteConfiguration(const char *element, const char *noteClass); ///< Without an element: the usual one.
    template<class PartReader>
    void readPageText(DocxMasterPages::Texts &texts);
    Status readBorderElement(BorderSide side, const char *element, Borders &borders, Paddings &paddings);
    void closeSection();
    void addLateTexts();
    QString insertMasterPages(const DocxSection &section); ///< The one that the section begins with.
    void writeSection(REVAZIV::Utils::XmlWriteBuffer &text);

    // Drawings and objects

    /// Where a w:drawing stands. Lengths are EMU.
    struct Drawing {
        bool isInline = false;
        QString name, description;
        int zIndex = 0;
        QString relativeX, relativeY, alignX, alignY;
        int offsetX = 0, offsetY = 0;
    };
    Status read_drawing();
    Status read_anchor();
    Status read_inline();
    Status readDrawingChild();
    Status read_extent();
    Status read_docPr();
    Status read_positionH();
    Status read_positionV();
    Status readPosition(const char *element, QString &relativeTo, QString &align, int &offset);
    Status read_wrapSquare();
    Status read_wrapTight();
    Status read_wrapThrough();
    Status readWrapMode(const char *element, const char *contour);
    void writeDrawing(REVAZIV::Utils::XmlWriteBuffer &content);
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
    void writeGroupMember(REVAZIV::Utils::XmlWriteBuffer &text, const QString &pictures);
    const char *frameElement() const override { return m_inLockedCanvas ? "draw:frame" : "draw:rect"; }

    Status read_object();
    Status read_OLEObject();
    Status read_control();
    Status read_txbxContent();
    void takeTextBoxLayout(REVAZIV::VmlShapePropertySet &shape);
    void takeObjectSize();
    void startObjectFrame();
    void endObjectFrame();

    Status read_wrap() override;
    Status read_textbox() override;
    Status read_Choice() override;
    Status read_Fallback() override;
    QSizeF pageSize(const QString &area) const override;

    // State

    Paragraph *m_paragraph = nullptr; ///< Null between paragraphs.
    Table *m_table = nullptr; ///< Null outside tables.
    QSharedPointer<VyTblStyle> m_tableFormat; ///< These two are of a table or of a table style.
    REVAZIV::TableStyleProperties *m_tableProperties = nullptr; ///< What w:tblPr, w:tcPr and the like fill.
    DocxSection *m_section = nullptr;

    bool m_isInFlow = true; ///< Not in a table or text box.
    bool m_isInShape = false; ///< Text there knows no named styles: it must say all by itself.
    QString m_shapeTextColor; ///< Of text there that has none of its own; empty: the usual one.
    bool m_isMainPart = false; ///< Only this one has sections.
    bool m_isNote = false; ///< Notes and comments have none of their own.
    bool m_hasOnlyParagraphs = false; ///< And lists, like comments and the text of shapes.

    std::unique_ptr<VyCharacterStyle> m_characterStyle; ///< Only while run properties are read.
    DocxFieldStack m_fields;
    QVector<int> m_changeTrackingStack;
    int m_openLinks = 0; ///< A link can't stand in another one.
    QMap<QString, QString> m_bookmarkNames; ///< By id.
    QSet<QString> m_writtenComments;
    struct Note {
        const char *noteClass = nullptr;
        QString id, body;
    } m_note; ///< One that waits for its mark, which is the next text.
    QMap<QByteArray, int> m_noteCounts; ///< By class.
    QMap<QString, QString> m_writtenNotes; ///< Their marks by id.

private:
    QString m_pendingMarkup; ///< Bookmarks, floating tables and the like, for the start of the next paragraph.
    QString m_pendingBreak; ///< Before the next block: page or column.
    DropCap m_dropCap;
    struct TextFrame {
        DocxFrame place;
        QString text;
        QMap<QString, QString> listsBefore;
    } m_textFrame; ///< It may get more paragraphs.

    struct Neighbour {
        bool isEdge = true; ///< There is no paragraph above: a page, cell or box begins.
        QString numId;
        qreal space = 0; ///< Below it, if another paragraph follows.
    } m_neighbour;

    DocxLists m_lists;

    bool m_masterPagePending = false; ///< The next block opens a section.
    QString m_firstStyleOfSection; ///< It gets the master page when that is known.
    QString m_laterPageStyle; ///< Of the first block of a later section that begins a page after the section's first.
    bool m_runsOverPages = false; ///< The section has reached another page before that block.
    DocxMasterPages m_masterPages;
    std::unique_ptr<DocxSection> m_pageSection; ///< That of the last page style, while it has neither header nor footer.
    QString m_pageStyle; ///< Of the block that it begins with.
    QString m_lastPageSize; ///< Of the section before.
    bool m_hasLineNumbering = false;
    QSet<QByteArray> m_configuredNotes; ///< Classes.
    bool m_isSectionEnded = false;
    QString m_sectionColumns; ///< Of a section that may share a page with another one; empty for one column.
    QColor m_backgroundColor;

    Borders m_borders; ///< Of the paragraph or run being read: they frame its drawings.
    Paddings m_paddings;
    int m_tableCount = 0;

    Drawing m_drawing;
    QString m_partOfChoices; ///< The next is about it.
    QSet<qint64> m_choicesWithoutFallback;
    QString m_objectWidth, m_objectHeight;
    const char *m_mathPosition = nullptr; ///< Of an index or exponent.
    int m_mathLength = 0; ///< Characters of formulas so far.
};

template<class ReadChild>
DocxXmlDocumentReader::Status DocxXmlDocumentReader::readRoot(REVAZIV::RevaZivReaderContext *context, const char *element,
                                                              ReadChild readChild)
{
    m_context = static_cast<DocxXmlDocumentReaderContext *>(context);
    return startPart(element, REVAZIV::Schemas::wordprocessingml) ? readElement(element, readChild) : VyFilter::StatusWrongElement;
}
