// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PptxPresentation.h"

#include <DrawingMLReader.h>
#include <memory>
#include <QHash>

namespace REVAZIV
{
class DrawingTableStyle;
class VmlDrawingReaderContext;
namespace Utils
{
class XmlWriteBuffer;
}
}
struct PptxSlideTable;

/// The part that a slide reader reads, and the parts it is based on.
class PptxXmlSlideReaderContext : public REVAZIV::DrawingReaderContext
{
public:
    enum Type {
        Slide,
        SlideLayout,
        SlideMaster,
        NotesMaster,
        Notes,
    };

    PptxXmlSlideReaderContext(Type type, const QString &part, const REVAZIV::DrawingReaderContext &presentationPart,
                              const PptxPresentation &presentation);

    QString part() const { return path + '/' + file; }
    /// Gives the default text style the colours and typefaces that its names have here.
    void initialize();

    const Type type;
    const PptxPresentation &presentation;
    int slideNumber = 0; ///< From 0.
    PptxSlideProperties *slideLayoutProperties = nullptr, *slideMasterProperties = nullptr, *notesMasterProperties = nullptr;

    bool firstReadingPass = true;
    PptxTextLevels defaultLevels;
    QString pageDrawStyleName, pageFrames; ///< What a slide master gives to its master page.
};

/**
 * Reads slides, notes pages and what they are based on.
 *
 * Each part is read twice: first what its shapes need to know (colours, text styles), then the shapes.
 */
class PptxXmlSlideReader : public REVAZIV::DrawingMLReader
{
public:
    explicit PptxXmlSlideReader(VyOdfWriters *writers);
    ~PptxXmlSlideReader() override;

    /// Loads the context's part for both passes.
    static Status readPart(PptxXmlSlideReaderContext &context, VyOdfWriters *writers, QString &error);
    Status read(REVAZIV::RevaZivReaderContext *context = nullptr) override;

private:
    using Type = PptxXmlSlideReaderContext;

    // The part as a whole
    Status readInheritance(const QByteArray &root);
    Status readContent(const QByteArray &root);
    Status read_cSld();
    Status read_spTree();
    Status readShapeTreeChild();
    void startPageStyle();
    Status writeSlide(REVAZIV::Utils::XmlWriteBuffer &content);
    Status writeNotes();
    void writeComments();
    bool isMaster() const { return m_slide->type == Type::SlideMaster || m_slide->type == Type::NotesMaster; }
    bool isNotes() const { return m_slide->type == Type::NotesMaster || m_slide->type == Type::Notes; }
    PptxSlideProperties *ownProperties() const; ///< Null for parts that nothing is based on.

    // Placeholders
    const char *shapePrefix() const override { return "p"; }
    const char *frameElement() const override;
    void resetShapeState() override;
    Status read_nvPr() override;
    Status read_ph();
    Status read_nvGraphicFramePr();
    void inheritShapeGeometry() override;
    void saveGraphicStyle() override;
    void inheritShapePosition() override;
    void writeFrameStyle() override;
    void shapeWritten() override;
    void writeShapeId();
    QString shapeName(const QString &id) const; ///< In the document.
    void writeClick() override;
    void writeConnections(const QLineF &line) override;
    QString withConnections(const QString &markup) const;
    void placeAsUsual();
    void writeLayoutPlaceholder();
    QString presentationClass() const;
    bool pictureNeedsFrame() const override { return true; }
    QString linkTarget(const QString &target) const override;

    // Text
    Status read_txBody() override;
    Status read_txStyles();
    void readTextStyle(const QByteArray &element, const QString &kind);
    void bodyPropertiesRead() override;
    void inheritBodyProperties() override;
    void startListStyle() override { m_readingLevels = true; }
    void finishListStyle() override;
    void inheritListStyles() override;
    void inheritParagraphStyle(VyGenStyle &style) override;
    void inheritTextStyle(VyGenStyle &style) override;
    void finishParagraphStyle(VyGenStyle &style) override;
    QColor renamed(const REVAZIV::ThemeColor &inherited) const; ///< Invalid where it is as the master has it.
    QString textKind() const;
    PptxTextLevels readLevels() const;
    QVector<const PptxTextLevels *> masterTextLevels() const;
    QVector<const PptxTextLevels *> localTextLevels() const;
    int currentLevel() const { return qMax(1, m_currentListLevel); }
    int defaultListLevel() const override { return 1; }
    int listFilterKind() const override { return REVAZIV::Utils::ParagraphBulletProperties::Slide; }
    qreal defaultFontSize() const override { return 18; }
    qreal percentageSpacing(qreal percent) const override;

    // Backgrounds and colour maps
    Status read_bg();
    void paintBackground(const PptxBackground &background);
    void inheritBackground();
    Status read_clrMap();
    Status read_clrMapOvr();
    Status read_overrideClrMapping();
    void readColorNames();

    // Graphic frames, objects and controls
    Status read_graphicFrame() override;
    Status read_otherGraphic() override;
    Status read_oleObj();
    Status read_controls();
    Status read_control();
    Status read_Choice() override;
    Status read_Fallback() override;
    Status readBranch();
    void writeImage(const QString &picture);
    const REVAZIV::VmlDrawingReaderContext &vmlDrawing();

    // Tables
    Status read_tbl();
    Status read_tblPr();
    Status read_tableStyleId();
    Status read_tblGrid();
    Status read_gridCol();
    Status read_tr();
    Status read_tc();
    Status read_tcPr();
    void makeRoomFor(const QString &markup, int columnCount); ///< In the row, for the text of the cell just read.
    void applyTableStyle();
    void loadTableStyles();
    bool insideStyledTable() const;
    void leaveToTableStyle(VyGenStyle &textStyle) const;

    PptxXmlSlideReaderContext *m_slide = nullptr;
    bool m_showMasterShapes = true;
    VyXmlWriter *m_placeholderWriter = nullptr; ///< While the shapes of a layout are read.
    struct Place {
        QRectF box; ///< In EMU, before it is turned.
        qreal rotation = 0;
        int sideAt(const QPointF &point) const;
    };
    QHash<QString, Place> m_places; ///< Of the slide's shapes, by their ids.
    struct Connection {
        QString shapeId;
        QPointF point;
    };
    QVector<Connection> m_connections; ///< In the order of the slide.
    std::unique_ptr<REVAZIV::VmlDrawingReaderContext> m_vmlDrawing; ///< Read when it is first asked for.

    // The shape being read
    bool m_isPlaceholder = false;
    QString m_phType, m_phIdx;
    const PptxPlaceholder *m_layoutPlaceholder = nullptr, *m_masterPlaceholder = nullptr; ///< What it is based on, if anything.
    PptxPlaceholder m_ownPlaceholder; ///< What shapes based on this one take over.
    bool m_hasText = false;
    QString m_textSide; ///< Of the last paragraph: "left", "center" or "right".
    bool m_readingLevels = false; ///< Levels of a style, which keeps only what it says itself.

    bool m_isObjectVisible = true; ///< The last embedded one came with a picture.
    std::unique_ptr<PptxSlideTable> m_table; ///< While one is read.
    int m_tableCount = 0;
    int m_tableHeight = 0; ///< Of the last one's rows together, in EMU.
    QMap<QString, REVAZIV::DrawingTableStyle *> m_tableStyles; ///< Owned.
    bool m_tableStylesLoaded = false;
};
