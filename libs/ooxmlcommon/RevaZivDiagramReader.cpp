// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RevaZivDiagramReader.h"

#include "ComplexShapeHandler.h"
#include "Constants.h"
#include "DrawingMLTheme.h"
#include "RevaZivImport.h"
#include "ThemeColor.h"
#include "Utils.h"

#include <QRegularExpression>
#include <VyGenStyles.h>
#include <VyXmlWriter.h>

namespace REVAZIV
{
namespace
{
// Reads a diagram into a context and writes it from there as an ODF group of custom shapes. `read`
// takes either of two parts: from the data model it collects the texts and then has a second
// reader load the matching drawing into the same context; from the drawing it collects the shapes.
// `saveIndex` comes after that and falls back to one box per text if no shapes were found. Boxes
// and line widths stay in EMU, 360000 to the centimetre, until they are written. The reading
// methods start on the start tag of their element and go on to its end, which the loops around
// them rely on.
constexpr qreal emuPerCm = 360000;

/// The drawing of a diagram has the number of its data.
QString drawingPartOf(const RevaZivImport &import, const QString &dataPart)
{
    // Takes the digits right before the extension, so "data12.xml" gives "12". A name without
    // digits gives an empty text and matches a drawing that has none either.
    static const QRegularExpression number(QStringLiteral("([0-9]*)\\.xml$"));
    const QString wanted = number.match(dataPart).captured(1);
    for (const QByteArray &name : import.partNames(ContentTypes::diagramDrawing)) {
        const QString part = QString::fromUtf8(name);
        if (number.match(part).captured(1) == wanted)
            return part;
    }
    return QString();
}
}

// The pointer is kept and used while saving, so the styles have to outlive that.
RevaZivDiagramReaderContext::RevaZivDiagramReaderContext(VyGenStyles *styles)
    : m_styles(styles)
{
}

QVector<DiagramShape> RevaZivDiagramReaderContext::shapes() const
{
    // Shapes from the drawing take the place of the texts; the two are not mixed.
    if (!m_shapes.isEmpty())
        return m_shapes;
    QVector<DiagramShape> boxes;
    for (const QString &text : m_texts) {
        DiagramShape box;
        box.preset = QStringLiteral("roundRect");
        // Boxes are 6 cm wide and 1 cm high and begin every 1.2 cm, which leaves gaps of 0.2 cm:
        // the third one starts at 2.4 cm.
        box.box = QRectF(0, boxes.size() * 1.2 * emuPerCm, 6 * emuPerCm, emuPerCm);
        box.fill = QColor(0xDCE6F1);
        box.line = QColor(0x4F81BD);
        // Size 0 and the invalid colour mean "not given", so `saveText` writes neither.
        box.paragraphs.append({QStringLiteral("center"), {{text, 0, QColor(), false, false}}});
        boxes.append(box);
    }
    return boxes;
}

void RevaZivDiagramReaderContext::saveIndex(VyXmlWriter *writer, const QRectF &centimetres) const
{
    const QVector<DiagramShape> all = shapes();
    QRectF bounds;
    for (const DiagramShape &shape : all)
        bounds = bounds.united(shape.box);
    // Without shapes the bounds stay empty and no group is written. The check also keeps the
    // divisions below from dividing by zero.
    if (bounds.isEmpty() || centimetres.isEmpty())
        return;
    // The finished drawing is made for its frame; only what doesn't fit in has to be scaled.
    const QRectF frame(QPointF(), centimetres.size() * emuPerCm);
    // With the frame as bounds the scale becomes 1 / `emuPerCm`, so shapes keep their size and
    // their distance from the frame's edges.
    if (frame.contains(bounds))
        bounds = frame;
    // Centimetres per EMU. The smaller ratio keeps the proportions: bounds of 20 x 10 cm in a
    // frame of 10 x 10 cm give 10 / 7200000, which is half the size.
    const qreal scale = qMin(centimetres.width() / bounds.width(), centimetres.height() / bounds.height());
    writer->startElement("draw:g");
    for (const DiagramShape &shape : all) {
        const QPointF position = centimetres.topLeft() + (shape.box.topLeft() - bounds.topLeft()) * scale;
        saveShape(writer, shape, QRectF(position, shape.box.size() * scale), scale);
    }
    writer->endElement();
}

void RevaZivDiagramReaderContext::saveShape(VyXmlWriter *writer, const DiagramShape &shape, const QRectF &box, qreal scale) const
{
    // Plain decimals with a point, whatever the locale: a line of 12700 EMU at full size gives
    // "0.0353cm".
    const auto centimetres = [](qreal value) { return QString::number(value, 'f', 4) + "cm"; };
    VyGenStyle style(VyGenStyle::GraphicAutoStyle, "graphic");
    style.addProperty("draw:fill", shape.fill.isValid() ? "solid" : "none");
    if (shape.fill.isValid())
        style.addProperty("draw:fill-color", shape.fill.name());
    // The colour's name has no alpha in it, so transparency needs a property of its own: alpha 128
    // gives 50%.
    if (shape.fill.isValid() && shape.fill.alpha() < 255)
        style.addProperty("draw:opacity", QString::number(qRound(shape.fill.alphaF() * 100)) + '%');
    style.addProperty("draw:stroke", shape.line.isValid() ? "solid" : "none");
    if (shape.line.isValid()) {
        style.addProperty("svg:stroke-color", shape.line.name());
        style.addProperty("svg:stroke-width", centimetres(shape.lineWidth * scale));
    }
    style.addProperty("draw:textarea-vertical-align", "middle");
    // The box has to keep the size it has in the diagram, even if the text needs more room.
    style.addProperty("draw:auto-grow-height", "false");
    style.addProperty("fo:wrap-option", "wrap");

    writer->startElement("draw:custom-shape");
    writer->addAttribute("draw:style-name", m_styles->insert(style, "gr"));
    writer->addAttribute("svg:width", centimetres(box.width()));
    writer->addAttribute("svg:height", centimetres(box.height()));
    // A turned shape has its position inside the transform, together with the shift that
    // `rotateString` works out from the size. Only unturned shapes get `svg:x` and `svg:y`.
    if (shape.rotation != 0) {
        qreal angle, xDiff, yDiff;
        Utils::rotateString(shape.rotation, box.width(), box.height(), angle, xDiff, yDiff);
        writer->addAttribute("draw:transform", QStringLiteral("rotate(%1) translate(%2 %3)")
                                 .arg(angle)
                                 .arg(centimetres(box.x() + xDiff), centimetres(box.y() + yDiff)));
    } else {
        writer->addAttribute("svg:x", centimetres(box.x()));
        writer->addAttribute("svg:y", centimetres(box.y()));
    }
    // ODF wants the paragraphs of a custom shape before its geometry.
    saveText(writer, shape, scale);

    writer->startElement("draw:enhanced-geometry");
    // The view box keeps the unscaled EMU size, and the width and height above do the scaling. As
    // whole numbers the values are written out; a qreal of 3600000 would become "3.6e+06".
    writer->addAttribute("svg:viewBox", QStringLiteral("0 0 %1 %2").arg(qint64(shape.box.width())).arg(qint64(shape.box.height())));
    const PresetShapes &presets = PresetShapes::all();
    const bool custom = !shape.customPath.isEmpty();
    // A preset without a path of its own is drawn as a rectangle. That path refers to the
    // equations r and b, so its fallback and the one for the equations below belong together.
    const QString path = custom ? shape.customPath : presets.paths.value(shape.preset, "M 0 0 L ?r 0 ?r ?b 0 ?b Z N");
    writer->addAttribute("draw:enhanced-path", path);
    writer->addCompleteElement(custom ? shape.customEquations
                                      : presets.equations.value(shape.preset, "<draw:equation draw:name=\"r\" draw:formula=\"width\"/>"
                                                                              "<draw:equation draw:name=\"b\" draw:formula=\"height\"/>"));
    writer->endElement();
    writer->endElement();
}

// Sizes are multiplied by a factor without a unit: at a scale of 1 / 720000 it is 0.5, and letters
// of 18 points become 9.
void RevaZivDiagramReaderContext::saveText(VyXmlWriter *writer, const DiagramShape &shape, qreal scale) const
{
    // The drawing was made for the size it has in the file; its letters grow and shrink with it.
    const qreal factor = scale * emuPerCm;
    for (const DiagramShape::Paragraph &paragraph : shape.paragraphs) {
        VyGenStyle paragraphStyle(VyGenStyle::ParagraphAutoStyle, "paragraph");
        if (!paragraph.align.isEmpty())
            paragraphStyle.addProperty("fo:text-align", paragraph.align);
        writer->startElement("text:p", false);
        writer->addAttribute("text:style-name", m_styles->insert(paragraphStyle, "P"));
        for (const DiagramShape::Run &run : paragraph.runs) {
            VyGenStyle style(VyGenStyle::TextAutoStyle, "text");
            // Rounded to tenths of a point and not below 1: 18 points at a factor of 0.37 are 6.66
            // and become 6.7. Without a size in the file, the property is left out.
            if (run.size > 0)
                style.addPropertyPt("fo:font-size", qMax(1.0, qRound(run.size * factor * 10) / 10.0));
            if (run.color.isValid())
                style.addProperty("fo:color", run.color.name());
            if (run.bold)
                style.addProperty("fo:font-weight", "bold");
            if (run.italic)
                style.addProperty("fo:font-style", "italic");
            writer->startElement("text:span", false);
            writer->addAttribute("text:style-name", m_styles->insert(style, "T"));
            writer->addTextSpan(run.text);
            writer->endElement();
        }
        writer->endElement();
    }
}

RevaZivDiagramReader::RevaZivDiagramReader(VyOdfWriters *writers)
    : RevaZivReader(writers)
{
}

VyFilter::ConversionStatus RevaZivDiagramReader::read(RevaZivReaderContext *context)
{
    // The cast checks nothing, so callers must pass a context of this very type and not rely on
    // the default argument.
    m_context = static_cast<RevaZivDiagramReaderContext *>(context);
    if (!readNextStartElement())
        return VyFilter::StatusWrongElement;
    if (name() == "dataModel") {
        readTexts();
        // At this point `loadedPart` still names the data part, whose number leads to the drawing.
        const QString drawing = context->loader ? drawingPartOf(*context->loader, context->loadedPart) : QString();
        if (!drawing.isEmpty() && !hasError()) {
            // The drawing needs a reader of its own because this one is still at work on the data.
            // Both fill the same context.
            RevaZivDiagramReader reader(this);
            QString error;
            // Remembered because loading the drawing can change it, and put back afterwards so
            // that the caller finds its own part there.
            const QString part = context->loadedPart;
            context->loader->loadAndParseDocument(&reader, drawing, error, context); // without it the texts are there
            context->loadedPart = part;
        }
    } else if (name() == "drawing") {
        // Walks through every level, so shapes are found however deep they are nested. `readShape`
        // ends on the closing tag of its shape, and the search goes on from there.
        while (!atEnd()) {
            if (readNext() == StartElement && name() == "sp")
                m_context->m_shapes.append(readShape());
        }
    } else {
        skipCurrentElement();
    }
    return hasError() ? VyFilter::StatusWrongElement : VyFilter::StatusOk;
}

/// The texts of the points that people typed into.
void RevaZivDiagramReader::readTexts()
{
    QString text;
    while (!atEnd()) {
        readNext();
        // Each point starts with an empty text, and the pieces inside it are joined without a
        // separator. The namespace matters because the data model has a "t" of its own around the
        // paragraphs; reading that one as text would skip the real texts within it.
        if (isStartElement() && name() == "pt")
            text.clear();
        else if (isStartElement() && name() == "t" && namespaceUri().endsWith(QLatin1String("drawingml/2006/main")))
            text += readElementText(SkipChildElements);
        else if (isEndElement() && name() == "pt" && !text.trimmed().isEmpty())
            m_context->m_texts << text.trimmed();
    }
}

DiagramShape RevaZivDiagramReader::readShape()
{
    DiagramShape shape;
    QColor fontColor;
    while (readNextStartElement()) {
        if (name() == "spPr") {
            readProperties(shape);
        } else if (name() == "style") {
            // Each reference has to be read to its end for the loop to go on, though only the
            // font's colour is kept. The name is copied first because `readColor` moves the reader
            // on.
            while (readNextStartElement()) {
                const QString reference = name().toString();
                const QColor color = readColor();
                if (reference == "fontRef")
                    fontColor = color;
            }
        } else if (name() == "txBody") {
            readText(shape);
        } else {
            skipCurrentElement();
        }
    }
    // Done last, so it doesn't matter whether the style or the text comes first. A run's own
    // colour wins over that of the style.
    for (DiagramShape::Paragraph &paragraph : shape.paragraphs) {
        for (DiagramShape::Run &run : paragraph.runs) {
            if (!run.color.isValid())
                run.color = fontColor;
        }
    }
    return shape;
}

void RevaZivDiagramReader::readProperties(DiagramShape &shape)
{
    while (readNextStartElement()) {
        if (name() == "xfrm") {
            shape.rotation = attributes().value("rot").toDouble();
            while (readNextStartElement()) {
                // Moving the corner keeps the size and setting the size keeps the corner, so the
                // two elements may come in either order.
                if (name() == "off")
                    shape.box.moveTopLeft(QPointF(attributes().value("x").toDouble(), attributes().value("y").toDouble()));
                else if (name() == "ext")
                    shape.box.setSize(QSizeF(attributes().value("cx").toDouble(), attributes().value("cy").toDouble()));
                skipCurrentElement();
            }
        } else if (name() == "prstGeom") {
            shape.preset = attributes().value("prst").toString();
            skipCurrentElement();
        } else if (name() == "custGeom") {
            // One handler serves all parts of the geometry, because reading the paths can create
            // further equations, which are fetched from it after the loop.
            ComplexShapeHandler geometry;
            while (readNextStartElement()) {
                if (name() == "avLst")
                    shape.customEquations += geometry.handle_avLst(this);
                else if (name() == "gdLst")
                    shape.customEquations += geometry.handle_gdLst(this);
                else if (name() == "pathLst")
                    shape.customPath = geometry.handle_pathLst(this);
                else
                    skipCurrentElement();
            }
            shape.customEquations += geometry.pathEquationsCreated();
        } else if (name() == "solidFill" || name() == "gradFill") {
            // A gradient is reduced to its first colour. Other kinds of fill are skipped and leave
            // the colour invalid, which is written as "none".
            shape.fill = readColor();
        } else if (name() == "ln") {
            // The width must be taken before `readColor` leaves the start tag. A line without a
            // colour inside is written without a stroke.
            shape.lineWidth = attributes().value("w").toDouble();
            shape.line = readColor();
        } else {
            skipCurrentElement();
        }
    }
}

void RevaZivDiagramReader::readText(DiagramShape &shape)
{
    // A missing or unknown value gives an empty text, and `saveText` then sets no alignment.
    static const QHash<QString, QString> aligns{{"ctr", "center"}, {"r", "end"}, {"just", "justify"}, {"l", "start"}};
    while (readNextStartElement()) {
        if (name() != "p") {
            skipCurrentElement();
            continue;
        }
        DiagramShape::Paragraph paragraph;
        while (readNextStartElement()) {
            if (name() == "r" || name() == "fld") {
                // `readRun` has already reached the end of the run. Skipping here as well would
                // swallow the rest of the paragraph, hence the `continue`.
                paragraph.runs.append(readRun());
                continue;
            }
            if (name() == "pPr")
                paragraph.align = aligns.value(attributes().value("algn").toString());
            skipCurrentElement();
        }
        // Paragraphs without runs are kept too, so that empty lines hold their place.
        shape.paragraphs.append(paragraph);
    }
}

DiagramShape::Run RevaZivDiagramReader::readRun()
{
    DiagramShape::Run run;
    while (readNextStartElement()) {
        if (name() == "rPr") {
            // The file counts in hundredths of a point: 1800 are 18 points. A missing size gives
            // 0, "not given".
            run.size = attributes().value("sz").toDouble() / 100;
            run.bold = Utils::convertBooleanAttr(attributes().value("b").toString());
            run.italic = Utils::convertBooleanAttr(attributes().value("i").toString());
            while (readNextStartElement()) {
                if (name() == "solidFill")
                    run.color = readColor();
                else
                    skipCurrentElement();
            }
        } else if (name() == "t") {
            run.text = readElementText(SkipChildElements);
        } else {
            skipCurrentElement();
        }
    }
    return run;
}

/// The first colour inside the present element, which is read to its end.
QColor RevaZivDiagramReader::readColor()
{
    // Stands in when the context has no theme, so that colours given by value can still be
    // resolved.
    static const DrawingMLColorScheme noScheme;
    QColor color;
    // Elements that are no colours are searched in turn, which finds the one in a line's fill or
    // in the stops of a gradient.
    while (readNextStartElement()) {
        const QColor found = ThemeColor::isColorElement(name())
            ? ThemeColor::read(*this, m_context->colorMap).resolve(m_context->theme ? m_context->theme->colorScheme : noScheme)
            : readColor();
        // Later colours are still read, to reach the end of the element, but they count only while
        // no valid one has been found.
        if (!color.isValid())
            color = found;
    }
    return color;
}
}
