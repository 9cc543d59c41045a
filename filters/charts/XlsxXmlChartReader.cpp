// SPDX-License-Identifier: LGPL-2.0-or-later
#include "XlsxXmlChartReader.h"

#include <DrawingMLTheme.h>
#include <OdfChartWriter.h>
#include <RevaZivImport.h>
#include <RevaZivRelationships.h>
#include <Units.h>
#include <Utils.h>

using namespace Charting;
using REVAZIV::DrawingFill;
using REVAZIV::DrawingLine;

// Reads the chart part of an OOXML document into the chart that an OdfChartWriter already points
// to, then has that writer store it as an ODF object. XlsxXmlChartReader::read() starts at
// c:chartSpace and passes child elements down to the methods for them, which fill the chart, or a
// font, fill or line of it, through references. Such a method expects the reader to stand on the
// start of its element. What depends on several elements, such as the title, is settled after the
// whole part was read.
XlsxXmlChartReaderContext::XlsxXmlChartReaderContext(VyStore *storage, OdfChartWriter *chartWriter, const REVAZIV::DrawingMLTheme *theme)
    : m_storage(storage)
    , m_chartWriter(chartWriter)
    , m_chart(chartWriter->chart())
    , m_theme(theme)
{
}

XlsxXmlChartReader::XlsxXmlChartReader(VyOdfWriters *writers)
    : RevaZivReader(writers)
{
}

XlsxXmlChartReader::~XlsxXmlChartReader() = default;

// An element without a value counts as true.
bool XlsxXmlChartReader::flag() const
{
    return REVAZIV::Utils::convertBooleanAttr(value(), true);
}

// The context has to be an XlsxXmlChartReaderContext, as the cast is not checked. A chart that
// cannot be written still gives StatusOk; the cleared object name is what tells the caller.
XlsxXmlChartReader::Status XlsxXmlChartReader::read(REVAZIV::RevaZivReaderContext *context)
{
    m_context = static_cast<XlsxXmlChartReaderContext *>(context);
    m_chart = m_context->m_chart;
    readNextStartElement();
    const Status status = readElement("c:chartSpace", [this] { readChartSpaceChild(); });
    if (status != VyFilter::StatusOk)
        return status;
    // Has to wait until here, because it needs the number of series and the name of the first.
    chooseTitle();
    constexpr int firstStyleWithArea = 33;
    // From style 33 on, a missing format stays missing, which leaves the background to the writer.
    // Below that, an explicit unfilled one is set.
    if (!m_chart->areaFormat && m_chart->style < firstStyleWithArea) // the page shows through
        m_chart->areaFormat = AreaFormat{QColor(), QColor(), false};

    OdfChartWriter &writer = *m_context->m_chartWriter;
    const int number = context->loader ? context->loader->nextNumber() : 1;
    writer.objectName = QStringLiteral("Chart%1").arg(number);
    if (!writer.writeObject(m_context->m_storage, manifestWriter))
        writer.objectName.clear(); // so that no frame points to it
    return VyFilter::StatusOk;
}

// Calls itself for the two wrappers, so that a c:style inside mc:Fallback is handled like one
// directly below the root. An mc:Choice is not entered, and its content has no effect.
void XlsxXmlChartReader::readChartSpaceChild()
{
    // The style number of newer programs comes with one for all others.
    if (isElement("c:chart"))
        readElement("c:chart", [this] { readChartChild(); });
    else if (isElement("mc:AlternateContent") || isElement("mc:Fallback"))
        readElement(qualifiedName().toLatin1(), [this] { readChartSpaceChild(); });
    else if (isElement("c:spPr"))
        readAreaFormat(*m_chart, m_chart->fillGradient, m_chart->fillPicture);
    else if (isElement("c:txPr"))
        read_txPr(m_chart->font);
    else if (isElement("c:style"))
        m_chart->style = value().toInt();
}

void XlsxXmlChartReader::readChartChild()
{
    if (isElement("c:plotArea")) {
        read_plotArea();
    } else if (isElement("c:title")) {
        // Remembered apart from the text, since a title element without text still asks for a
        // title; see chooseTitle().
        m_hasTitle = true;
        read_title(m_chart->title, m_chart->titleFont);
    } else if (isElement("c:legend") && !m_chart->legend) {
        read_legend();
    } else if (isElement("c:autoTitleDeleted")) {
        m_autoTitleDeleted = flag();
    }
}

XlsxXmlChartReader::Status XlsxXmlChartReader::read_title(QString &title, Font &font)
{
    font.bold = 1; // unless it says otherwise
    const auto readChild = [&] {
        if (isElement("c:txPr"))
            read_txPr(font);
        else if (isElement("c:tx"))
            read_tx(title, font);
    };
    return readElement("c:title", readChild);
}

// Joins the paragraphs that have text with spaces, so "Sales" and "2024" give "Sales 2024".
// `wholeText` is replaced even if nothing was found. `hasFields` is set to true on a field but not
// reset, so the caller has to initialise it.
XlsxXmlChartReader::Status XlsxXmlChartReader::read_tx(QString &wholeText, Font &font, bool *hasFields)
{
    QStringList paragraphs;
    const auto readParagraph = [&] {
        QString text;
        const auto readRun = [&] {
            // One font has to do for the whole text, so run properties count until the first text
            // was read; those of later runs are ignored.
            if (isElement("a:rPr") && text.isEmpty() && paragraphs.isEmpty())
                readRunProperties(font);
            else if (isElement("a:t"))
                text += readElementText(SkipChildElements);
        };
        const auto readChild = [&] {
            if (isElement("a:fld") && hasFields)
                *hasFields = true;
            if (isElement("a:pPr"))
                read_txPr(font);
            else if (isElement("a:r") || isElement("a:fld"))
                readElement(qualifiedName().toLatin1(), readRun);
        };
        readElement("a:p", readChild);
        if (!text.isEmpty())
            paragraphs << text;
    };
    const auto readRichText = [&] {
        readAngle(font);
        if (isElement("a:p"))
            readParagraph();
    };
    const auto readText = [&] {
        if (isElement("c:rich")) {
            readElement("c:rich", readRichText);
        } else if (isElement("c:strRef")) {
            // For a reference, the strings stored with it in the chart part are taken, one
            // paragraph for each point.
            ChartData data;
            read_data(data);
            for (const ChartData::Point &point : qAsConst(data.points))
                paragraphs << point.value;
        }
    };
    const Status status = readElement("c:tx", readText);
    wholeText = paragraphs.join(' ');
    return status;
}

// Leaves a title that has text, or one that was deleted, as it is. Otherwise a single series lends
// its name, even without a title element; with several series, a title element without text gives
// the placeholder.
void XlsxXmlChartReader::chooseTitle()
{
    if (m_autoTitleDeleted || !m_chart->title.isEmpty())
        return;
    if (m_chart->series.size() == 1)
        m_chart->title = m_firstSeriesName;
    else if (m_hasTitle)
        m_chart->title = QStringLiteral("Chart Title");
}

XlsxXmlChartReader::Status XlsxXmlChartReader::read_legend()
{
    static const QHash<QString, QByteArray> positions{{"b", "bottom"}, {"t", "top"}, {"l", "start"}, {"r", "end"}, {"tr", "top-end"}};
    m_chart->legend = std::make_unique<Legend>();
    Legend *const legend = m_chart->legend.get();
    const auto readChild = [&] {
        if (isElement("c:txPr")) {
            read_txPr(legend->font);
        } else if (isElement("c:spPr")) {
            ShapeFill fill;
            read_spPr(fill);
            legend->border = fill.line;
        } else if (isElement("c:layout")) {
            readPlace(legend->place);
        } else if (isElement("c:legendPos")) {
            // An unknown value keeps the position that the legend already has.
            legend->position = positions.value(value(), legend->position);
        }
    };
    return readElement("c:legend", readChild);
}

void XlsxXmlChartReader::readPlace(std::optional<QRectF> &place, bool *hasAxes)
{
    int edges = 0; // that the distances count from, not from where it would usually be
    QPointF corner;
    QSizeF size(0, 0);
    const auto readDistance = [&] {
        if (isElement("c:xMode") || isElement("c:yMode"))
            edges += value() == "edge";
        else if (isElement("c:x"))
            corner.setX(value().toDouble());
        else if (isElement("c:y"))
            corner.setY(value().toDouble());
        else if (isElement("c:w"))
            size.setWidth(value().toDouble());
        else if (isElement("c:h"))
            size.setHeight(value().toDouble());
        else if (isElement("c:layoutTarget") && hasAxes)
            *hasAxes = value() != "inner";
    };
    readElement("c:layout", [&] { return isElement("c:manualLayout") ? readElement("c:manualLayout", readDistance) : VyFilter::StatusOk; });
    if (edges == 2 && QRectF(0, 0, 1, 1).contains(corner))
        place = QRectF(corner, size.boundedTo(QSizeF(1 - corner.x(), 1 - corner.y())));
}

// Calls itself on the way down through a:p and a:pPr to a:defRPr, which is why the element's name
// is taken from the reader instead of being fixed.
XlsxXmlChartReader::Status XlsxXmlChartReader::read_txPr(Font &font)
{
    const auto readChild = [&] {
        readAngle(font);
        if (isElement("a:p") || isElement("a:pPr"))
            read_txPr(font);
        else if (isElement("a:defRPr"))
            readRunProperties(font);
    };
    return readElement(qualifiedName().toLatin1(), readChild);
}

void XlsxXmlChartReader::readAngle(Font &font) const
{
    if (!isElement("a:bodyPr"))
        return;
    const QXmlStreamAttributes given = attributes();
    // The file counts clockwise in 60000ths of a degree, the font the other way round: a rot of
    // -5400000 is -90 and becomes (360 + 90) % 360 = 90.
    const int clockwise = given.value("vert") == "vert" ? 90 : (given.value("vert") == "vert270" ? -90 : given.value("rot").toInt() / REVAZIV::degree);
    if (given.hasAttribute("rot") && std::abs(clockwise) <= 90) // others stand for "as needed"
        font.angle = (360 - clockwise) % 360;
}

// Changes just what the element states, so values from an outer level stay in force. Sizes come in
// hundredths of a point: 1400 is 14.
void XlsxXmlChartReader::readRunProperties(Font &font)
{
    const QXmlStreamAttributes given = attributes();
    if (const double size = given.value("sz").toDouble() / 100; size > 0)
        font.size = size;
    if (given.hasAttribute("b"))
        font.bold = REVAZIV::Utils::convertBooleanAttr(given.value("b").toString());
    if (given.hasAttribute("i"))
        font.italic = REVAZIV::Utils::convertBooleanAttr(given.value("i").toString());
    if (given.hasAttribute("u"))
        font.underlined = given.value("u") != "none";
    const auto readChild = [&] {
        if (DrawingFill::isFillElement(name())) {
            const QColor color = DrawingFill::read(*this, colorScheme(), m_context->colorMap).color();
            font.color = color.isValid() ? color : font.color;
        } else if (isElement("a:latin")) {
            const QString family = attributes().value("typeface").toString();
            if (!family.startsWith('+')) // the theme's
                font.family = family;
        }
    };
    readElement(qualifiedName().toLatin1(), readChild);
}

const REVAZIV::DrawingMLColorScheme &XlsxXmlChartReader::colorScheme() const
{
    // Lets callers have a reference even without a theme; it has to be static to outlive the call.
    static const REVAZIV::DrawingMLColorScheme none;
    return m_context->m_theme ? m_context->m_theme->colorScheme : none;
}

/// Without a colour it counts for nothing.
static void take(bool isNone, const QColor &color, Fill &fill)
{
    // An explicit "none" is recorded as a type, so that it can be told from a fill that was not
    // mentioned. readLine() relies on that.
    if (isNone)
        fill.setType(Fill::None);
    else if (color.isValid())
        fill.setColor(color);
}

XlsxXmlChartReader::Status XlsxXmlChartReader::read_spPr(ShapeFill &fill)
{
    const auto readChild = [&] {
        // Pictures are picked out before the general test for fills, as they need the
        // relationships of the part to be loaded.
        if (isElement("a:blipFill")) {
            read_blipFill(fill.picture);
        } else if (isElement("a:ln")) {
            const DrawingLine line = DrawingLine::read(*this, colorScheme(), m_context->colorMap);
            take(line.isNone(), line.color(), fill.line);
            fill.line.width = line.width().value_or(0);
            fill.line.dash = line.dash();
        } else if (DrawingFill::isFillElement(name())) {
            const DrawingFill area = DrawingFill::read(*this, colorScheme(), m_context->colorMap);
            take(area.isNone(), area.color(), fill.area);
            fill.gradient = {{}, area.gradient(), area.hatching()};
        }
    };
    return readElement("c:spPr", readChild);
}

XlsxXmlChartReader::Status XlsxXmlChartReader::read_blipFill(std::optional<Picture> &picture)
{
    // Collected on the side, because the a:tile element follows a:blip, when the picture was
    // already made.
    bool isTiled = false;
    const auto readChild = [&] {
        isTiled = isTiled || isElement("a:tile");
        if (!isElement("a:blip") || !m_context->relationships || !m_context->loader)
            return;
        QString path, file;
        REVAZIV::Utils::splitPathAndFile(m_context->loadedPart, &path, &file);
        const QString source = m_context->relationships->target(path, file, attributes().value("r:embed").toString());
        const QByteArray data = m_context->loader->partData(source);
        if (!data.isEmpty())
            picture = Picture{source.section('/', -1), data};
    };
    const Status status = readElement("a:blipFill", readChild);
    if (picture)
        picture->isTiled = isTiled;
    return status;
}

// Style and colour stay as they were if the file says nothing about them, while width and dash are
// overwritten in either case; a missing width becomes 0.
void XlsxXmlChartReader::readLine(LineFormat &line)
{
    ShapeFill fill;
    read_spPr(fill);
    if (fill.line.isSet) {
        line.style = fill.line.type == Fill::None ? LineFormat::None : 0;
        line.color = fill.line.color;
    }
    line.points = fill.line.width;
    line.dash = fill.line.dash;
}

// A gradient or a plain format that is already there is not replaced, whereas the border is. An
// explicit "no fill" gives a format with isFilled false, which also keeps read() from adding its
// own.
void XlsxXmlChartReader::readAreaFormat(Obj &area, std::optional<Gradient> &gradient, std::optional<Picture> &picture)
{
    ShapeFill fill;
    read_spPr(fill);
    area.border = fill.line;
    if (fill.picture)
        picture = fill.picture;
    if (!fill.gradient.isNull() && !gradient)
        gradient = fill.gradient;
    else if (fill.area.isSet && !area.areaFormat)
        area.areaFormat = AreaFormat{fill.area.color, QColor(), fill.area.type == Fill::Solid};
}
