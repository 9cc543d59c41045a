// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <ODrawToOdf.h>
#include <Parser.h>

class LettrelGraphicsHandler;
class VyXmlWriter;

/// The drawing that is being written, and where it stands in the text.
struct PlacedDrawing {
    const WordBin::Word97::FSPA *floating = nullptr; ///< Null for one that stands in the line.
    QRectF rect; ///< In twips.
    int zIndex = 0;
    bool isInCell = false;
    QString inlinePicture; ///< The file of a picture that stands in the line.
    QString linkedFile = {}; ///< What it shows when the document doesn't hold it.
    quint32 object = 0; ///< That the picture in the line stands for.
    const WordBin::Word97::PICF *inlineHead = nullptr; ///< What the text says of it.
    bool isInGroup = false; ///< The group says where it stands.
    QString runThrough = {}; ///< Whether the group lies behind the text, in the words of ODF.
};

/// Tells the conversion of drawings what it needs to know of a text document.
class DrawClient : public ODrawToOdf::Client
{
public:
    DrawClient(LettrelGraphicsHandler &handler, const PlacedDrawing &drawing);

    QRectF getRect(const MSO::OfficeArtClientAnchor &anchor) override;
    QRectF getFallbackRect() override;
    QString pictureStorePath(quint32 pib, QSizeF *size) override;
    QString storePicture(const QImage &picture) override;
    QString objectPath(quint32 pictureId) override;
    bool onlyClientData(const MSO::OfficeArtClientData &data) override;
    void writeClientDataText(const MSO::OfficeArtClientTextBox *textBox, const MSO::OfficeArtClientData &data, Writer &out) override;
    void processClientTextBox(const MSO::OfficeArtClientTextBox &textBox, const MSO::OfficeArtClientData *data, Writer &out) override;
    bool rectangleIsTextBox(const MSO::OfficeArtClientData &data) override;
    VyGenStyle newGraphicStyle(const MSO::OfficeArtClientTextBox *textBox, const MSO::OfficeArtClientData *data, const ShapeStyle &shape, Writer &out) override;
    void insertGraphicStyle(const MSO::OfficeArtClientTextBox *textBox, const MSO::OfficeArtClientData *data, VyGenStyle &style, Writer &out) override;
    bool sizesByText() override;
    bool framesTurnText() override;
    QColor colorFromRef(const MSO::OfficeArtCOLORREF &color) override;
    QString formatLength(double length) override;
    const MSO::OfficeArtDggContainer *drawingGroupOf() override;
    const MSO::OfficeArtSpContainer *masterShapeOf(quint32 spid) override;

private:
    void addPosition(VyGenStyle &style, const ShapeStyle &shape) const;
    void addWrap(VyGenStyle &style, const ShapeStyle &shape) const;

    LettrelGraphicsHandler &m_handler;
    const PlacedDrawing &m_drawing;
};
