// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DrawingMLReader.h"

#include <QStringList>

namespace REVAZIV
{
/// A diagram, as its parts are read into it one after the other.
class RevaZivDiagramReaderContext : public DrawingReaderContext
{
public:
    /// `frame` is where the diagram goes, `ownSize` how large it says it is. Both are EMU.
    RevaZivDiagramReaderContext(const DrawingReaderContext &host, const QRectF &frame, const QSizeF &ownSize);

    void setPart(const QString &part); ///< The one that is read next.
    int shapeListSize() const { return m_shapeCount; }
    void saveIndex(VyXmlWriter *writer) const; ///< Writes its shapes.

    bool isInStylesPart = false;
    QString layer; ///< "foreground" or "background", where there is a text around it.
    int listFilterKind = Utils::ParagraphBulletProperties::TextDocument;
    QString drawingId; ///< The host's relationship to the finished drawing, empty where there is none.

private:
    friend class RevaZivDiagramReader;
    QRectF m_frame;
    QSizeF m_ownSize;
    QString m_shapes;
    int m_shapeCount = 0;
};

/**
 * Reads the data of a diagram, and its drawing.
 *
 * Programs that write diagrams store the finished drawing beside the data; that is what is shown. Without
 * it the texts of the data are listed as boxes.
 */
class RevaZivDiagramReader : public DrawingMLReader
{
public:
    using DrawingMLReader::DrawingMLReader;
    Status read(RevaZivReaderContext *context = nullptr) override;

protected:
    const char *shapePrefix() const override { return "dsp"; }
    int listFilterKind() const override { return m_diagram->listFilterKind; }
    void saveGraphicStyle() override;
    void writeFrameStyle() override;
    void shapeWritten() override { ++m_shapeCount; }

private:
    void writeBackground();
    void placeShape(const QRectF &box);
    Status readData();
    void listTexts(const QStringList &texts);

    RevaZivDiagramReaderContext *m_diagram = nullptr;
    int m_shapeCount = 0;
};
}
