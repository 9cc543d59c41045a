// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>
#include <QRectF>

class QImage;
class QLineF;
class QSizeF;
class ShapeStyle;
class VyGenStyle;
class VyGenStyles;
class VyXmlWriter;
class Writer;
struct Placement;

namespace MSO
{
struct OfficeArtClientAnchor;
struct OfficeArtClientData;
struct OfficeArtClientTextBox;
struct OfficeArtCOLORREF;
struct OfficeArtDggContainer;
struct OfficeArtSpContainer;
}

/**
 * Writes the shapes of binary Office drawings as ODF drawing elements.
 *
 * Whatever depends on the document around them is asked of the client: where an anchor lies, what unit its
 * lengths have, where pictures are, whose text a shape shows.
 */
class ODrawToOdf
{
public:
    class Client
    {
    public:
        virtual ~Client() = default;

        virtual QRectF getRect(const MSO::OfficeArtClientAnchor &anchor) = 0;
        /// For a shape whose anchor the client keeps elsewhere.
        virtual QRectF getFallbackRect() = 0;
        /// The file of a picture, and its natural size in points; empty when there is none.
        virtual QString pictureStorePath(quint32 pib, QSizeF *size) = 0;
        /// Stores a picture that was made of one of the drawing's; where it is then, or nothing where that can't be done.
        virtual QString storePicture(const QImage & /*picture*/) { return {}; }
        /// The embedded file that a picture stands for, by the drawing's word for it; empty when it is only a picture.
        virtual QString objectPath(quint32 /*pictureId*/) { return {}; }

        /// Whether the shape's text comes from its client data, not from its text box.
        virtual bool onlyClientData(const MSO::OfficeArtClientData &data) = 0;
        virtual void writeClientDataText(const MSO::OfficeArtClientTextBox *textBox,
                                         const MSO::OfficeArtClientData &data, Writer &out)
            = 0;
        virtual void processClientTextBox(const MSO::OfficeArtClientTextBox &textBox,
                                          const MSO::OfficeArtClientData *data, Writer &out)
            = 0;
        virtual bool rectangleIsTextBox(const MSO::OfficeArtClientData &data) = 0;

        virtual VyGenStyle newGraphicStyle(const MSO::OfficeArtClientTextBox *textBox,
                                           const MSO::OfficeArtClientData *data, const ShapeStyle &style,
                                           Writer &out)
            = 0;
        /// Inserts the finished style and names it on the open element.
        virtual void insertGraphicStyle(const MSO::OfficeArtClientTextBox *textBox,
                                        const MSO::OfficeArtClientData *data, VyGenStyle &style, Writer &out)
            = 0;

        /// Whether a text box that fits its text may do without a size, as the frames of text documents can.
        virtual bool sizesByText() { return false; }
        /// Whether a text box that is turned by a quarter may stand upright, with lines that run up or down.
        virtual bool framesTurnText() { return false; }
        /// How the text runs in a shape that doesn't say it itself, in the numbers of `txflTextFlow`.
        virtual quint32 textFlow() { return 0; }

        virtual QColor colorFromRef(const MSO::OfficeArtCOLORREF &color) = 0;
        virtual QString formatLength(double length) = 0;

        virtual const MSO::OfficeArtDggContainer *drawingGroupOf() = 0;
        virtual const MSO::OfficeArtSpContainer *masterShapeOf(quint32 spid) = 0;

        quint16 shapeType = 0; ///< Of the shape that is being written.
    };

    explicit ODrawToOdf(Client *client);

    void processDrawingObject(const MSO::OfficeArtSpContainer &o, Writer &out);
    void processText(const MSO::OfficeArtSpContainer &o, Writer &out);

    /// For elements that a client writes itself.
    void fillGraphicProperties(VyGenStyle &style, const ShapeStyle &shape, VyGenStyles &styles);
    void writeFrameGeometry(const MSO::OfficeArtSpContainer &o, Writer &out);

    static void writePicture(const QString &picture, const QString &object, VyXmlWriter &xml);
    /// Says on the open element that the shape, or the group with it, is not to be seen.
    static void hideIfHidden(const MSO::OfficeArtSpContainer &o, VyXmlWriter &xml);

    QRectF shapeRect(const MSO::OfficeArtSpContainer &o);
    QColor resolveColor(const MSO::OfficeArtCOLORREF &color, const ShapeStyle &shape);

private:
    // The kinds of elements
    void convertRectangle(const MSO::OfficeArtSpContainer &o, Writer &out);
    void convertEllipse(const MSO::OfficeArtSpContainer &o, Writer &out);
    void convertPictureFrame(const MSO::OfficeArtSpContainer &o, Writer &out);
    void convertTextBox(const MSO::OfficeArtSpContainer &o, Writer &out);
    void convertLine(const MSO::OfficeArtSpContainer &o, Writer &out);
    void convertConnector(const MSO::OfficeArtSpContainer &o, Writer &out);
    void convertBentConnector(const MSO::OfficeArtSpContainer &o, Writer &out);
    void writeCustomShape(const MSO::OfficeArtSpContainer &o, Writer &out);
    void writeWordArt(const MSO::OfficeArtSpContainer &o, const QString &text, Writer &out);

    // What they share
    void writeFrameStyle(const MSO::OfficeArtSpContainer &o, Writer &out, const QString &clip = QString());
    void applyGraphicStyle(const MSO::OfficeArtSpContainer &o, Writer &out, const QString &clip = QString());
    void writeFrameGeometry(const Placement &place, Writer &out);
    void writePosition(const Placement &place, Writer &out);
    void writeLine(const QLineF &line, Writer &out);
    bool hasText(const MSO::OfficeArtSpContainer &o);
    Placement placementOf(const MSO::OfficeArtSpContainer &o, const Writer &out);
    bool isUprightThoughTurned(const MSO::OfficeArtSpContainer &o) const;
    int textTurn(const MSO::OfficeArtSpContainer &o) const;

    // The parts of a graphic style
    void addFill(VyGenStyle &style, const ShapeStyle &shape, VyGenStyles &styles);
    void addShadow(VyGenStyle &style, const ShapeStyle &shape);
    void addLine(VyGenStyle &style, const ShapeStyle &shape, VyGenStyles &styles);
    void addMarker(VyGenStyle &style, const QByteArray &end, quint32 arrowhead, quint32 size, double lineWidth,
                   VyGenStyles &styles);

    // Named styles that it refers to
    QString insertMarkerStyle(VyGenStyles &styles, int arrowhead);
    QString insertDashStyle(VyGenStyles &styles, int dashing);
    void addGradient(VyGenStyle &style, const ShapeStyle &shape, VyGenStyles &styles);
    QString insertFillImageStyle(VyGenStyles &styles, const ShapeStyle &shape);
    QString storePattern(const ShapeStyle &shape);
    QString storeWithHoles(const ShapeStyle &shape);

    Client *m_client;
};

// What an import needs to place frames by itself.
const char *horizontalPosName(quint32 posH);
const char *horizontalRelName(quint32 posRelH);
const char *verticalPosName(quint32 posV);
const char *verticalRelName(quint32 posRelV);
/// How lines run in a box that is turned by a quarter, alone or with its text; null for all others.
const char *writingModeOfTurned(const ShapeStyle &shape);
