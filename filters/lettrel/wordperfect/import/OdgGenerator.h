// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "TextStyles.h"

/// Writes an ODF drawing while libwpg reads a WordPerfect graphic to it.
class OdgGenerator : public librevenge::RVNGDrawingInterface
{
public:
    /// Empty when the data is no graphic.
    static QByteArray convert(const QByteArray &wpg);

    OdgGenerator();
    ~OdgGenerator() override;

    /// Either all in one piece, as it stands in texts, or an entry of a package.
    enum Stream {
        // The form that can stand inside a draw:object element, which ODF lets hold a whole
        // office:document.
        Flat,
        Content,
        Styles,
        Settings,
        Meta,
    };
    QByteArray document(Stream stream = Flat);

    void startPage(const librevenge::RVNGPropertyList &list) override;
    void endPage() override;
    void setStyle(const librevenge::RVNGPropertyList &list) override;

    // Shapes
    void drawRectangle(const librevenge::RVNGPropertyList &list) override;
    void drawEllipse(const librevenge::RVNGPropertyList &list) override;
    void drawPolygon(const librevenge::RVNGPropertyList &list) override;
    void drawPolyline(const librevenge::RVNGPropertyList &list) override;
    void drawPath(const librevenge::RVNGPropertyList &list) override;
    void drawGraphicObject(const librevenge::RVNGPropertyList &list) override;

    // Text
    void startTextObject(const librevenge::RVNGPropertyList &list) override;
    void endTextObject() override;
    void openParagraph(const librevenge::RVNGPropertyList &list) override;
    void closeParagraph() override;
    void openSpan(const librevenge::RVNGPropertyList &list) override;
    void closeSpan() override;
    void insertTab() override;
    void insertSpace() override;
    void insertText(const librevenge::RVNGString &text) override;
    void insertLineBreak() override;

    // What WordPerfect graphics don't have or ODF doesn't need
    void startDocument(const librevenge::RVNGPropertyList &) override { }
    // librevenge declares these callbacks pure virtual, so even the ones with nothing to write
    // need a body, or the class could not be instantiated.
    void endDocument() override { }
    void setDocumentMetaData(const librevenge::RVNGPropertyList &) override { }
    void defineEmbeddedFont(const librevenge::RVNGPropertyList &) override { }
    void startMasterPage(const librevenge::RVNGPropertyList &) override { }
    void endMasterPage() override { }
    void startLayer(const librevenge::RVNGPropertyList &) override { }
    void endLayer() override { }
    void startEmbeddedGraphics(const librevenge::RVNGPropertyList &) override { }
    void endEmbeddedGraphics() override { }
    void openGroup(const librevenge::RVNGPropertyList &) override { }
    // With both ends of a group ignored, the shapes in it still arrive through the draw callbacks
    // and come out ungrouped.
    void closeGroup() override { }
    // A connector has no other callback to carry it, so it is left out of the drawing altogether.
    void drawConnector(const librevenge::RVNGPropertyList &) override { }
    void startTableObject(const librevenge::RVNGPropertyList &) override { }
    void openTableRow(const librevenge::RVNGPropertyList &) override { }
    void closeTableRow() override { }
    void openTableCell(const librevenge::RVNGPropertyList &) override { }
    void closeTableCell() override { }
    void insertCoveredTableCell(const librevenge::RVNGPropertyList &) override { }
    // Only the table's structure is dropped here. Paragraphs and text in its cells come through
    // callbacks of their own, which are not empty.
    void endTableObject() override { }
    void insertField(const librevenge::RVNGPropertyList &) override { }
    void openOrderedListLevel(const librevenge::RVNGPropertyList &) override { }
    void openUnorderedListLevel(const librevenge::RVNGPropertyList &) override { }
    void closeOrderedListLevel() override { }
    void closeUnorderedListLevel() override { }
    void openListElement(const librevenge::RVNGPropertyList &) override { }
    void closeListElement() override { }
    void defineParagraphStyle(const librevenge::RVNGPropertyList &) override { }
    void defineCharacterStyle(const librevenge::RVNGPropertyList &) override { }
    void openLink(const librevenge::RVNGPropertyList &) override { }
    // The text of a link still arrives through insertText(); only its target is lost.
    void closeLink() override { }

private:
    QByteArray viewSettings() const;
    QByteArray pageStyles() const;
    QString nextStyleName();
    /// Writes the present style for one shape and gives its name.
    QString emitShapeStyle();
    Properties stroke() const;
    // Not const, unlike stroke(): a shape refers to an ODF gradient by name, so a gradient fill
    // needs a definition besides the properties returned.
    Properties fill();
    Properties gradientFill();
    // isClosed tells a polygon, whose last point is joined to its first, from a polyline, whose
    // ends stay apart.
    void emitVertexShape(const QVector<Properties> &vertices, bool isClosed);
    void emitPath(const QVector<Properties> &path);

    // Separate buffers, because a shape in the middle of a page can need a new style or gradient,
    // and ODF puts those ahead of the drawing's body.
    Markup m_gradients;
    Markup m_styles;
    Markup m_pages;
    TextStyles m_textStyles;

    // librevenge sends the style on its own, ahead of the shapes it applies to, so it has to
    // outlive the setStyle() call.
    Properties m_style;
    // Kept beside m_style because Properties holds one string for a key, while the stops come as a
    // list of property lists.
    QVector<Properties> m_gradientStops;
    int m_gradientCount = 0;
    int m_styleCount = 0;
    int m_pageCount = 0;
    double m_width = 0; // of the largest page, in inches
    double m_height = 0;
    bool m_inTextObject = false;
};
