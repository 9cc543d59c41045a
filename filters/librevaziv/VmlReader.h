// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DrawingMLReader.h"
#include "VmlShapePropertySet.h"

namespace REVAZIV
{
/**
 * Reads VML, the older way to draw in text documents: w:pict and the shapes in it.
 *
 * `m_currentVmlProperties` collects what is known about the shape; when all its children are read, its
 * frame is written and the output of the children put into it.
 */
class VmlReader : public DrawingMLReader
{
public:
    using DrawingMLReader::DrawingMLReader;

protected:
    virtual Status read_textbox(); ///< v:textbox, with text in the words of the host. Skipped.
    virtual Status read_wrap(); ///< w10:wrap. Skipped.
    /// Whether the shape's text can stand in a box of the same form.
    bool isRectangle() const;
    /// In points: the "page", what its "margin" leaves, its "top-margin-area" or "bottom-margin-area".
    virtual QRectF pageArea(const QString &) const { return QRectF(); }
    virtual QString linkOfText() const { return QString(); } ///< Around the shape; empty when there is none.
    /// Where a shape stands on the page that is in a margin above or below the text: ODF has no place there.
    static double topInMargin(const QRectF &margin, double distance, double height, const QString &alignment);

    Status read_pict();
    Status read_rect();
    Status read_oval();
    Status read_roundrect();
    Status read_line();
    Status read_shape();
    Status read_group();
    Status read_shapetype();
    Status read_fill();
    Status read_stroke();
    Status read_shadow();
    Status read_imagedata();
    Status read_path();
    Status read_formulas();
    Status read_textpath();
    Status read_VML_background();

    /// Without a parent style readers take a text box for a drawing, whose text can't hold lists and tables.
    void makeTextFrame(VyGenStyle &style);
    /// What frames have in place of lines and shadows.
    static void addFrameBorder(VyGenStyle &style);
    static void paintTextFrame(VyGenStyle &style); ///< With the line and fill that the style has for a shape.
    void parseVmlStyle(const QString &style); ///< Into `m_currentVmlProperties.vmlStyle`.
    QRectF vmlBox() const;
    QRectF boxBeforeTurns() const; ///< Where it would lie if its groups stood upright.
    bool liesBehindText() const;
    void letTextRunThrough(); ///< In front of the drawing or behind it.
    static bool isUpright(double turn); ///< Also one that stands on its head.
    double vmlTurn() const; ///< Of the shape and its text, in degrees.

    VmlShapePropertySet m_currentVmlProperties;
    QMap<QString, VmlShapePropertySet> m_vmlShapeTypes; ///< By id.
    QString m_vmlImagePath; ///< The last picture, in the output.
    QString m_backgroundImage; ///< The page's, as one style:background-image; empty for none.
    struct MemberText {
        bool isMember = false;
        QPointF origin; ///< Points.
        QString pictures;
    } m_memberText; ///< The text of a group's member can't hold pictures: they become members beside it.
    QString m_textZIndex; ///< Of the shape whose text is being read: what stands in that lies as high.
    bool m_outputFrames = true; ///< False: shapes write only what is in them.

private:
    enum FrameStartElement {
        Frame = 0,
        Ellipse,
        Rect,
        Line,
        CustomShape,
        Group,
    };

    void startShape(const QXmlStreamAttributes &attributes);
    Status readVmlShape(FrameStartElement kind);
    void writeVmlShape(FrameStartElement kind, Utils::XmlWriteBuffer &content);
    void writeVmlTextBox(Utils::XmlWriteBuffer &content);
    void roundCorners();
    QRectF textBox(); ///< Where the outline leaves room for text.
    void moveTo(const QRectF &box);
    bool takePageNumbers(Utils::XmlWriteBuffer &content);
    void writePageNumbers(const VyGenStyle &groupStyle);
    bool isGroupMember() const;
    void readGroupMember();
    void readShapeChild();
    void turnWithGroups();
    VmlGroup groupInside(const QXmlStreamAttributes &attributes) const;

    void createFrameStart(FrameStartElement kind);
    void endFrame();
    void writeLineEnds(const QRectF &box);
    void writeAnchor();
    void writeVmlGeometry();
    void addPaint();
    void addTextProperties();
    bool m_isFrameLinked = false; ///< The open one stands in a link.
    struct PageNumber {
        VmlShapePropertySet shape; ///< The group's member that has it in its text.
        QRectF box;
        QString text;
    };
    QVector<PageNumber> m_pageNumbers; ///< Of the group being read.
    QString vmlStyle(const char *name) const { return m_currentVmlProperties.vmlStyle.value(name); }

    void handleStrokeAndFill(const QXmlStreamAttributes &attributes);
    void handlePathValues(const QXmlStreamAttributes &attributes);
    QString convertVmlColor(const QString &color) const;
    QString storeGradient(const QXmlStreamAttributes &fill);
};
}
