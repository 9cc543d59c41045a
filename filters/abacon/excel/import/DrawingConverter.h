// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <QBuffer>
#include <QHash>
#include <QPoint>
#include <QRectF>
#include <QVector>
#include <Pictures.h>

class ODrawClient;
class OdfChartWriter;
class ODrawToOdf;
class VyGenStyles;
class VyStore;
class VyXmlDocument;
class VyXmlWriter;
class Writer;

namespace Brantel
{
struct DrawingObject;
struct Sheet;
class Workbook;
}
namespace Charting
{
struct Chart;
}
namespace MSO
{
struct OfficeArtDggContainer;
struct OfficeArtSpContainer;
struct OfficeArtSpgrContainer;
}
namespace Orvanta::Abacon
{
class DocBase;
class Sheet;
}

/**
 * Brings the drawings, pictures and charts of all sheets into the document.
 *
 * The document loads shapes from ODF. So they are written as ODF into a package in memory, and loaded from there.
 */
class DrawingConverter
{
public:
    DrawingConverter(Brantel::Workbook &workbook, Orvanta::Abacon::DocBase &document);
    ~DrawingConverter();

    void convert(const QVector<Orvanta::Abacon::Sheet *> &sheets);

private:
    /// Where each drawing belongs, in the order in which they are written.
    struct Place {
        int sheet;
        QPoint cell;
    };

    /// Where and how the comment of a cell is shown.
    struct NoteBox {
        QPoint cell; ///< Under its top left corner, from which the rectangle counts.
        QRectF rect;
        QString style;
    };

    void storePictures();
    void writeSheet(int index, const Orvanta::Abacon::Sheet &target);
    void fillLists(int index);
    void writeShapes(const MSO::OfficeArtSpgrContainer &shapes, int index, Writer &out);
    void loseShape();
    void writeNotes(int index, const Orvanta::Abacon::Sheet &target, Writer &out);
    void writeShape(const MSO::OfficeArtSpContainer &shape, const Brantel::DrawingObject *object, Writer &out);
    QString linkOf(const MSO::OfficeArtSpContainer &shape) const;
    NoteBox noteBox(const MSO::OfficeArtSpContainer &shape, const Brantel::DrawingObject &object, Writer &out);
    void writeGroup(const MSO::OfficeArtSpgrContainer &group, Writer &out, int depth);
    void writeMembers(const MSO::OfficeArtSpgrContainer &group, Writer &out, int depth);
    void writeChartShape(const MSO::OfficeArtSpContainer &shape, const Brantel::DrawingObject &object, const Writer &out);
    void writeOnChart(const MSO::OfficeArtSpgrContainer &shapes, const Brantel::Sheet &chartSheet, const QRectF &rect);
    void writeChartSheet(int index);
    void writeChart(Charting::Chart *chart, const QRectF &rect, const QPoint &endCell = QPoint(-1, -1), const QPointF &end = QPointF());
    const Brantel::DrawingObject *nextObject(const MSO::OfficeArtSpContainer &shape);
    void writeObjects(); ///< Charts, and the files of other programs.
    void load(const QVector<Orvanta::Abacon::Sheet *> &sheets, const VyXmlDocument &drawings);

    Brantel::Workbook &m_workbook;
    Orvanta::Abacon::DocBase &m_document;
    QBuffer m_package;
    std::unique_ptr<VyStore> m_store;
    std::unique_ptr<MSO::OfficeArtDggContainer> m_drawingGroup;
    StoredPictures m_pictures;
    std::unique_ptr<VyGenStyles> m_styles;
    std::vector<std::unique_ptr<OdfChartWriter>> m_charts;
    QVector<Place> m_places;

    // Of the sheet whose drawings are being written
    const Brantel::Sheet *m_sheet = nullptr;
    ODrawClient *m_client = nullptr;
    VyXmlWriter *m_xml = nullptr;
    size_t m_nextObject = 0;
    QHash<const Brantel::DrawingObject *, NoteBox> m_noteBoxes;
};
