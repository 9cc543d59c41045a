// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

#include <VyGenStyles.h>

namespace REVAZIV
{
DrawingMLReader::Status DrawingMLReader::readFill()
{
    Status status = VyFilter::StatusOk;
    if (name().endsWith(QLatin1String("Fill"))) { // the placeholder's is of no use for another fill
        m_currentDrawStyle->removeProperty("draw:opacity");
        m_currentDrawStyle->removeProperty("draw:opacity-name");
    }
    if (isElement("a:solidFill")) {
        m_currentColor = QColor();
        status = read_solidFill();
        if (m_currentColor.isValid()) {
            m_currentDrawStyle->addProperty("draw:fill", "solid");
            m_currentDrawStyle->addProperty("draw:fill-color", m_currentColor.name());
            if (m_currentAlpha >= 0)
                m_currentDrawStyle->addProperty("draw:opacity", QString::number(m_currentAlpha) + '%');
            m_currentColor = QColor();
        }
    } else if (isElement("a:noFill")) {
        m_currentDrawStyle->addProperty("draw:fill", "none");
    } else if (isElement("a:grpFill")) {
        fillLikeGroup();
    } else if (isElement("a:gradFill")) {
        status = read_gradFill();
        if (status == VyFilter::StatusOk && !m_currentGradientStyle.isEmpty()) {
            m_currentDrawStyle->addProperty("draw:fill", "gradient");
            m_currentDrawStyle->addProperty("draw:fill-gradient-name", m_mainStyles->insert(m_currentGradientStyle, "gradient"));
        }
    } else if (isElement("a:blipFill")) {
        m_imagePath.clear();
        status = read_blipFill();
        if (!m_imagePath.isEmpty()) {
            if (m_currentAlpha >= 0)
                m_currentDrawStyle->addProperty("draw:opacity", QString::number(m_currentAlpha) + '%');
            fillWithPicture();
        }
    }
    return status;
}

void DrawingMLReader::fillLikeGroup()
{
    if (m_groupStack.isEmpty())
        return;
    const VyGenStyle &group = m_groupStack.last().style;
    for (const char *property : {"draw:fill", "draw:fill-color", "draw:fill-gradient-name", "draw:fill-image-name", "style:repeat", "draw:opacity", "draw:opacity-name"}) {
        const QString value = group.property(property);
        if (!value.isEmpty())
            m_currentDrawStyle->addProperty(property, value);
    }
}

void DrawingMLReader::fillWithPicture()
{
    VyGenStyle image(VyGenStyle::FillImageStyle);
    image.addAttribute("xlink:href", m_imagePath);
    image.addAttribute("xlink:type", "simple");
    image.addAttribute("xlink:show", "embed");
    image.addAttribute("xlink:actuate", "onLoad");
    m_currentDrawStyle->addProperty("draw:fill", "bitmap");
    m_currentDrawStyle->addProperty("draw:fill-image-name", m_mainStyles->insert(image, "picture"));
    m_imagePath.clear();
}

/// Reads an element whose one child is a colour.
DrawingMLReader::Status DrawingMLReader::readColorChild(const QByteArray &element)
{
    return readElement(element, [this] { return read_color(); });
}

DrawingMLReader::Status DrawingMLReader::read_solidFill()
{
    return readColorChild("a:solidFill");
}

DrawingMLReader::Status DrawingMLReader::read_gsLst(QVector<ColorStop> &stops)
{
    const auto readStop = [&] {
        if (!isElement("a:gs"))
            return VyFilter::StatusOk;
        const int position = attributes().value("pos").toInt() / 1000;
        m_currentColor = QColor();
        const Status status = readColorChild("a:gs");
        if (m_currentColor.isValid())
            stops.append({position, m_currentColor});
        return status;
    };
    return readElement("a:gsLst", readStop);
}

DrawingMLReader::Status DrawingMLReader::read_gradFill()
{
    QVector<ColorStop> stops;
    double angle = 0; // degrees, as ODF turns gradients: counterclockwise from top to bottom
    const auto readChild = [&] {
        if (isElement("a:gsLst"))
            return read_gsLst(stops);
        if (isElement("a:lin"))
            angle = ((900 - attributes().value("ang").toInt() / 6000) % 3600 + 3600) % 3600 / 10.0;
        return VyFilter::StatusOk;
    };
    m_currentGradientStyle = VyGenStyle(VyGenStyle::GradientStyle);
    const Status status = readElement("a:gradFill", readChild);
    if (status != VyFilter::StatusOk || stops.isEmpty())
        return status;
    const auto byPosition = [](const ColorStop &a, const ColorStop &b) { return a.position < b.position; };
    const auto ends = std::minmax_element(stops.cbegin(), stops.cend(), byPosition);
    QColor start = ends.first->color;
    const QColor end = ends.second->color;
    const bool isSymmetric = start == end;
    if (isSymmetric) // these start at the middle
        start = colorAtMiddle(stops);
    const auto describe = [&](VyGenStyle &gradient) {
        gradient.addAttribute("draw:style", isSymmetric ? "axial" : "linear");
        gradient.addAttribute("draw:angle", QString::number(angle) + "deg");
    };
    describe(m_currentGradientStyle);
    m_currentGradientStyle.addAttribute("draw:start-color", start.name());
    m_currentGradientStyle.addAttribute("draw:end-color", end.name());
    if (start.alpha() < 255 || end.alpha() < 255) { // it may lie over a picture
        const auto percent = [](const QColor &color) { return QString::number(qRound(color.alphaF() * 100)) + '%'; };
        VyGenStyle opacity(VyGenStyle::OpacityStyle);
        describe(opacity);
        opacity.addAttribute("draw:start", percent(start));
        opacity.addAttribute("draw:end", percent(end));
        m_currentDrawStyle->addProperty("draw:opacity-name", m_mainStyles->insert(opacity, "opacity"));
    }
    m_currentColor = QColor();
    return status;
}

QColor DrawingMLReader::colorAtMiddle(const QVector<ColorStop> &stops)
{
    constexpr int middle = 50;
    const ColorStop *below = nullptr, *above = nullptr;
    for (const ColorStop &stop : stops) {
        if (stop.position <= middle && (!below || stop.position > below->position || stop.position == middle))
            below = &stop;
        if (stop.position >= middle && (!above || stop.position < above->position))
            above = &stop;
    }
    if (!below || !above)
        return below ? below->color : (above ? above->color : QColor());
    if (below->position == middle)
        return below->color;

    // The nearer colour counts as often as it is nearer.
    const int toBelow = middle - below->position, toAbove = above->position - middle;
    const ColorStop *near = toBelow <= toAbove ? below : above, *far = near == below ? above : below;
    const int weight = qMax(toBelow, toAbove) / qMin(toBelow, toAbove);
    const auto mixed = [&](int (QColor::*channel)() const) {
        return (weight * (near->color.*channel)() + (far->color.*channel)()) / (weight + 1);
    };
    return QColor(mixed(&QColor::red), mixed(&QColor::green), mixed(&QColor::blue));
}

DrawingMLReader::Status DrawingMLReader::read_runGradFill()
{
    QVector<ColorStop> stops;
    const Status status = readElement("a:gradFill", [&] { return isElement("a:gsLst") ? read_gsLst(stops) : VyFilter::StatusOk; });
    m_currentColor = colorAtMiddle(stops);
    return status;
}
}
