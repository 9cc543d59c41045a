// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RevaZivDrawingTableStyleReader.h"

#include "DrawingMLTheme.h"

#include <KLocalizedString>

namespace REVAZIV
{
// Fills the caller's map with table styles read from XML, one DrawingTableStyle per id, each with
// a set of properties for the table parts it describes. The context brings the map, the theme and
// the colour map; read() stores a pointer to it that the other methods use, so nothing here works
// before that. Control follows the nesting of the XML from style to part, then to text, cell and
// borders. A method that is entered on an element has to leave the reader at its end, or the loop
// of its caller would lose its place among the siblings.
RevaZivDrawingTableStyleReaderContext::RevaZivDrawingTableStyleReaderContext(RevaZivImport *import, const QString &path,
                                                                             const QString &file, DrawingMLTheme *theme,
                                                                             QMap<QString, DrawingTableStyle *> *toFill,
                                                                             const QMap<QString, QString> &colorMap)
    : import(import)
    , path(path)
    , file(file)
    , theme(theme)
    , styles(toFill)
{
    this->colorMap = colorMap;
}

RevaZivDrawingTableStyleReader::RevaZivDrawingTableStyleReader(VyOdfWriters *writers)
    : RevaZivReader(writers)
{
}

VyFilter::ConversionStatus RevaZivDrawingTableStyleReader::read(RevaZivReaderContext *context)
{
    m_context = static_cast<RevaZivDrawingTableStyleReaderContext *>(context);
    readNextStartElement();
    // There is no return after the error: readNextStartElement() yields false from then on, so the
    // loop is passed over and failure() hands out the status.
    if (name() != "tblStyleLst")
        raiseError(i18n("unexpected %1", qualifiedName().toString()));
    while (readNextStartElement()) {
        if (name() == "tblStyle")
            readStyle();
        else
            skipCurrentElement();
    }
    return failure();
}

void RevaZivDrawingTableStyleReader::readStyle()
{
    static const QHash<QString, DrawingTableStyle::Type> parts{
        // clang-format off
        {"wholeTbl", DrawingTableStyle::WholeTbl},     {"band1H", DrawingTableStyle::Band1Horizontal},
        {"band2H", DrawingTableStyle::Band2Horizontal}, {"band1V", DrawingTableStyle::Band1Vertical},
        {"band2V", DrawingTableStyle::Band2Vertical},  {"firstRow", DrawingTableStyle::FirstRow},
        {"lastRow", DrawingTableStyle::LastRow},       {"firstCol", DrawingTableStyle::FirstCol},
        {"lastCol", DrawingTableStyle::LastCol},       {"neCell", DrawingTableStyle::NeCell},
        {"nwCell", DrawingTableStyle::NwCell},         {"seCell", DrawingTableStyle::SeCell},
        {"swCell", DrawingTableStyle::SwCell}};
    // clang-format on
    DrawingTableStyle *&style = (*m_context->styles)[attributes().value("styleId").toString()];
    // operator[] has put a null pointer into the map for a new id, and the reference stores the
    // new style right there. An id that occurs twice keeps its first object, which then gets the
    // parts of both.
    if (!style)
        style = new DrawingTableStyle;
    while (readNextStartElement()) {
        const auto part = parts.constFind(name().toString());
        if (part == parts.constEnd()) {
            skipCurrentElement();
            continue;
        }
        auto properties = std::make_unique<TableStyleProperties>();
        readPart(*properties);
        // release() ends the ownership of this method; until then the unique_ptr frees the
        // properties.
        style->addProperties(*part, properties.release());
    }
}

void RevaZivDrawingTableStyleReader::readPart(TableStyleProperties &properties)
{
    while (readNextStartElement()) {
        if (name() == "tcTxStyle")
            readText(properties);
        else if (name() == "tcStyle")
            readCell(properties);
        else
            skipCurrentElement();
    }
}

void RevaZivDrawingTableStyleReader::readText(TableStyleProperties &properties)
{
    // Only "on" adds a property. With other values, or without the attribute, nothing is written,
    // not even an explicit normal weight.
    if (attributes().value("b") == "on")
        properties.textStyle.addProperty("fo:font-weight", "bold");
    if (attributes().value("i") == "on")
        properties.textStyle.addProperty("fo:font-style", "italic");
    QColor color;
    while (readNextStartElement()) {
        if (name() == "fontRef") {
            const auto &fonts = m_context->theme->fontScheme;
            // Has to be read before readColorElement() below, which moves the reader to the end of
            // the element, where its attributes are gone.
            const QStringRef kind = attributes().value("idx");
            const QString font = kind == "major" ? fonts.major.latin : (kind == "minor" ? fonts.minor.latin : QString());
            if (!font.isEmpty())
                properties.textStyle.addProperty("fo:font-family", font);
        }
        const QColor found = readColorElement();
        // An element without a colour must not wipe out one found earlier. If fontRef holds black
        // and a schemeClr follows it, black is kept first and then replaced by the scheme colour.
        color = found.isValid() ? found : color;
    }
    if (color.isValid())
        properties.textStyle.addProperty("fo:color", color.name());
}

void RevaZivDrawingTableStyleReader::readCell(TableStyleProperties &properties)
{
    while (readNextStartElement()) {
        if (name() == "tcBdr") {
            readBorders(properties);
        } else if (name() == "fill") {
            while (readNextStartElement()) {
                if (DrawingFill::isFillElement(name()))
                    properties.fill(DrawingFill::read(*this, m_context->theme->colorScheme, m_context->colorMap));
                else
                    skipCurrentElement();
            }
        } else if (name() == "fillRef") {
            // Just the colour within the reference is used; its idx is not looked at.
            properties.setBackground(readColor());
        } else {
            skipCurrentElement();
        }
    }
}

void RevaZivDrawingTableStyleReader::readBorders(TableStyleProperties &properties)
{
    using P = TableStyleProperties;
    // Ties the element's name to its flag and to the member that takes the border, so that one
    // loop serves all sides and diagonals.
    struct Side {
        const char *element;
        P::Property property;
        VyBorder::BorderData P::*data;
    };
    // clang-format off
    static constexpr Side sides[] = {
        {"left", P::LeftBorder, &P::left},          {"right", P::RightBorder, &P::right},     {"top", P::TopBorder, &P::top},
        {"bottom", P::BottomBorder, &P::bottom},    {"insideH", P::InsideHBorder, &P::insideH}, {"insideV", P::InsideVBorder, &P::insideV},
        {"tl2br", P::Tl2brBorder, &P::tl2br},       {"tr2bl", P::Tr2blBorder, &P::tr2bl}};
    // clang-format on
    while (readNextStartElement()) {
        const auto side = std::find_if(std::begin(sides), std::end(sides), [&](const Side &s) { return name() == QLatin1String(s.element); });
        if (side == std::end(sides)) {
            skipCurrentElement();
            continue;
        }
        // The arrow binds tighter than ".*", so this is the member that side->data points to. The
        // flag is set even if readBorder() found no line: an empty border counts as set as well.
        properties.*side->data = readBorder();
        properties.setProperties |= side->property;
    }
}

VyBorder::BorderData RevaZivDrawingTableStyleReader::readBorder()
{
    const QList<DrawingLine> &ofTheme = m_context->theme->formatScheme.lineStyles;
    VyBorder::BorderData border;
    while (readNextStartElement()) {
        if (name() == "ln") {
            border = cellBorder(DrawingLine::read(*this, m_context->theme->colorScheme, m_context->colorMap));
            continue;
        }
        // Whatever is not "ln" is taken for a reference to a line of the theme. Its idx is read
        // first because readColor() leaves the start element, and readColor() runs even for idx 0,
        // to get to the end.
        const int index = attributes().value("idx").toInt();
        const QColor color = readColor();
        // idx counts from 1, and 0 leaves the border as it is. With three lines in the theme, idx
        // 2 takes entry 1, and idx 5 is cut to 3 and takes entry 2. Without lines the position is
        // -1, for which value() returns a default DrawingLine.
        if (index > 0)
            border = cellBorder(ofTheme.value(qMin(index, ofTheme.size()) - 1), color);
    }
    return border;
}

QColor RevaZivDrawingTableStyleReader::readColor()
{
    QColor color;
    while (readNextStartElement()) {
        const QColor found = readColorElement();
        color = found.isValid() ? found : color;
    }
    return color;
}

QColor RevaZivDrawingTableStyleReader::readColorElement()
{
    if (ThemeColor::isColorElement(name()))
        return ThemeColor::read(*this, m_context->colorMap).resolve(m_context->theme->colorScheme);
    // These only wrap a colour, so readColor() goes through their children and comes back here for
    // each of them.
    if (name() == "solidFill" || name() == "fontRef")
        return readColor();
    skipCurrentElement();
    return QColor();
}
}
