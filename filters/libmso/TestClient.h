// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ODrawToOdf.h"
#include "ShapeStyle.h"
#include "VyGenStyle.h"
#include "VyGenStyles.h"
#include "VyXmlWriter.h"
#include "Writer.h"

#include <QImage>
#include <QSizeF>

/// A document without pictures and palettes, whose lengths are millimetres.
class TestClient : public ODrawToOdf::Client
{
public:
    // The anchor is not looked at: whatever it holds, the shape lies at 1, 2 and is 30 wide and 40
    // high, so a test can work out the lengths it expects.
    QRectF getRect(const MSO::OfficeArtClientAnchor &) override { return QRectF(1, 2, 30, 40); }
    QRectF getFallbackRect() override { return QRectF(); }
    // The size is set before the number is looked at, so a caller gets 200 by 100 even for a
    // picture that has no path. Only picture 1 has one.
    QString pictureStorePath(quint32 pib, QSizeF *size) override
    {
        if (size)
            *size = QSizeF(200, 100);
        return pib == 1 ? QStringLiteral("Pictures/1.png") : QString();
    }
    QString storePicture(const QImage &picture) override
    {
        // Only the picture stored last is kept, for a test to look at afterwards.
        storedPicture = picture;
        return QStringLiteral("Pictures/2.png");
    }
    bool onlyClientData(const MSO::OfficeArtClientData &) override { return false; }
    void writeClientDataText(const MSO::OfficeArtClientTextBox *, const MSO::OfficeArtClientData &, Writer &) override { }
    // The same paragraph comes out for any text box, so a test sees that the text was asked for
    // and where it was put.
    void processClientTextBox(const MSO::OfficeArtClientTextBox &, const MSO::OfficeArtClientData *, Writer &out) override
    {
        out.xmlOut->startElement("text:p");
        out.xmlOut->addTextNode("text");
        out.xmlOut->endElement();
    }
    bool rectangleIsTextBox(const MSO::OfficeArtClientData &) override { return false; }
    VyGenStyle newGraphicStyle(const MSO::OfficeArtClientTextBox *, const MSO::OfficeArtClientData *, const ShapeStyle &,
                               Writer &) override
    {
        return VyGenStyle(VyGenStyle::GraphicAutoStyle, "graphic");
    }
    void insertGraphicStyle(const MSO::OfficeArtClientTextBox *, const MSO::OfficeArtClientData *, VyGenStyle &style,
                            Writer &out) override
    {
        // The attribute goes to the element that is open now, so this must run after its start and
        // before any content.
        out.xmlOut->addAttribute("draw:style-name", out.stylesOut->insert(style, QStringLiteral("gr")));
    }
    QColor colorFromRef(const MSO::OfficeArtCOLORREF &color) override { return QColor(color.red, color.green, color.blue); }
    QString formatLength(double length) override { return formatMillimetres(length); }
    const MSO::OfficeArtDggContainer *drawingGroupOf() override { return drawingGroup; }
    const MSO::OfficeArtSpContainer *masterShapeOf(quint32) override { return nullptr; }

    // Not owned: the group that a test puts here must stay alive as long as the client is asked
    // for it.
    const MSO::OfficeArtDggContainer *drawingGroup = nullptr;
    QImage storedPicture;
};
