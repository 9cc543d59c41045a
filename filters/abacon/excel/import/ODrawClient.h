// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <ODrawToOdf.h>
#include <Pictures.h>

namespace Brantel
{
struct DrawingObject;
struct Sheet;
class Workbook;
}

namespace MSO
{
struct XlsOfficeArtClientAnchor;
}

/// What the drawings of sheets need to know of them. Lengths are points from the cell under the top left corner.
class ODrawClient : public ODrawToOdf::Client
{
public:
    ODrawClient(const Brantel::Workbook &workbook, const Brantel::Sheet &sheet, const MSO::OfficeArtDggContainer *drawingGroup,
                const StoredPictures &pictures, VyStore &package);

    /// The object whose shape is written next; may be null.
    void setObject(const Brantel::DrawingObject *object) { m_object = object; }

    /// With its formats.
    void writeText(const Brantel::DrawingObject &object, Writer &out) const;

    QRectF getRect(const MSO::OfficeArtClientAnchor &anchor) override;
    QRectF getFallbackRect() override { return QRectF(); }
    QString pictureStorePath(quint32 pib, QSizeF *size) override;
    QString storePicture(const QImage &picture) override;
    QString objectPath(quint32) override;
    bool onlyClientData(const MSO::OfficeArtClientData &) override;
    void writeClientDataText(const MSO::OfficeArtClientTextBox *, const MSO::OfficeArtClientData &, Writer &out) override;
    void processClientTextBox(const MSO::OfficeArtClientTextBox &, const MSO::OfficeArtClientData *, Writer &) override { }
    bool rectangleIsTextBox(const MSO::OfficeArtClientData &) override { return false; }
    VyGenStyle newGraphicStyle(const MSO::OfficeArtClientTextBox *, const MSO::OfficeArtClientData *, const ShapeStyle &, Writer &out) override;
    void insertGraphicStyle(const MSO::OfficeArtClientTextBox *, const MSO::OfficeArtClientData *, VyGenStyle &style, Writer &out) override;
    quint32 textFlow() override;
    QColor colorFromRef(const MSO::OfficeArtCOLORREF &color) override;
    QString formatLength(double length) override;
    const MSO::OfficeArtDggContainer *drawingGroupOf() override { return m_drawingGroup; }
    const MSO::OfficeArtSpContainer *masterShapeOf(quint32) override { return nullptr; }

    static QString filePath(quint32 number); ///< Of a file of another program, in the package.

    QPointF endInCell(const MSO::XlsOfficeArtClientAnchor &cells) const; ///< In the last cell that the anchor names.

private:
    double columnWidth(int column, bool evenHidden = false) const; ///< Else 0 for hidden ones.
    double rowHeight(int row, bool evenHidden = false) const;

    const Brantel::Workbook &m_workbook;
    const Brantel::Sheet &m_sheet;
    const MSO::OfficeArtDggContainer *m_drawingGroup;
    const StoredPictures &m_pictures;
    VyStore &m_package;
    const Brantel::DrawingObject *m_object = nullptr;
};
