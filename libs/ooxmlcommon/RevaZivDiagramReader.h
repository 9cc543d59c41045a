// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "RevaZivReader.h"

#include <QColor>
#include <QRectF>

namespace REVAZIV
{
struct DrawingMLTheme;

/// One shape of a diagram, placed as the drawing that comes with the diagram has it.
struct DiagramShape {
    struct Run {
        QString text;
        qreal size = 0; ///< Points; 0: not given.
        QColor color;
        bool bold = false, italic = false;
    };
    struct Paragraph {
        QString align;
        QVector<Run> runs;
    };
    QRectF box; ///< EMU
    qreal rotation = 0; ///< 60000ths of a degree
    QString preset = QStringLiteral("rect");
    QString customPath, customEquations;
    QColor fill, line;
    qreal lineWidth = 0; ///< EMU
    QVector<Paragraph> paragraphs;
};

/**
 * A diagram, as its parts are read into it one after the other.
 *
 * Programs that write diagrams store the finished drawing beside the data; that is what is shown. Without
 * it the texts of the data are listed as boxes.
 */
class RevaZivDiagramReaderContext : public RevaZivReaderContext
{
public:
    explicit RevaZivDiagramReaderContext(VyGenStyles *styles);

    const DrawingMLTheme *theme = nullptr; ///< Without one, colours that it names are left out.

    int shapeListSize() const { return m_shapes.isEmpty() ? m_texts.size() : m_shapes.size(); }
    void saveIndex(VyXmlWriter *writer, const QRectF &centimetres) const;

private:
    friend class RevaZivDiagramReader;
    QVector<DiagramShape> shapes() const;
    void saveShape(VyXmlWriter *writer, const DiagramShape &shape, const QRectF &box, qreal scale) const;
    void saveText(VyXmlWriter *writer, const DiagramShape &shape, qreal scale) const;

    VyGenStyles *m_styles;
    QVector<DiagramShape> m_shapes;
    QStringList m_texts;
};

class RevaZivDiagramReader : public RevaZivReader
{
public:
    explicit RevaZivDiagramReader(VyOdfWriters *writers);
    VyFilter::ConversionStatus read(RevaZivReaderContext *context = nullptr) override;

private:
    void readTexts();
    DiagramShape readShape();
    void readProperties(DiagramShape &shape);
    void readText(DiagramShape &shape);
    DiagramShape::Run readRun();
    QColor readColor();

    RevaZivDiagramReaderContext *m_context = nullptr;
};
}
