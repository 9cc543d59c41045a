// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VmlReader.h"
#include "VmlValues.h"

#include "XmlWriteBuffer.h"

#include <VyGenStyles.h>
#include <QDomDocument>
#include <QScopedValueRollback>
#include <VyEnhancedPath.h>
#include <VyXmlWriter.h>

namespace REVAZIV
{
namespace
{
/// The outline that shape types for pictures have.
const QString textBoxFrame = QStringLiteral("M 0 0 L 0 21600 L 21600 21600 L 21600 0 Z N");
// This is compared as it stands, while the frame for text boxes is compared with a trimmed path,
// so the space at the beginning counts.
const QString pictureFrame = QStringLiteral(" M ?f4 ?f5 L ?f4 ?f11 ?f9 ?f11 ?f9 ?f5 Z N");
}

DrawingMLReader::Status VmlReader::read_textbox()
{
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_wrap()
{
    m_currentVmlProperties.wrapRead = true;
    return VyFilter::StatusOk;
}

// Replaces the whole map rather than adding to it, so a caller that still needs the old style has
// to keep a copy, as `read_textpath` does. From "width:10pt; flip:x" come the entries width = 10pt
// and flip = x. If a name stands twice, the later value wins.
void VmlReader::parseVmlStyle(const QString &style)
{
    m_currentVmlProperties.vmlStyle.clear();
    for (const QString &piece : style.split(';', Qt::SkipEmptyParts)) {
        const int colon = piece.indexOf(':');
        // Without a colon the index is -1, and `left(-1)` would return the whole piece as a name.
        // With 0 the name is empty and the piece is dropped below.
        const QByteArray name = piece.left(qMax(0, colon)).trimmed().toLatin1();
        QString value = piece.mid(colon + 1).trimmed();
        if (value.startsWith('\'') && value.endsWith('\''))
            value = value.mid(1, value.size() - 2);
        if (!name.isEmpty())
            m_currentVmlProperties.vmlStyle.insert(name, value);
    }
}

/// Nothing of the shape before is left, only the group stays around them.
void VmlReader::startShape(const QXmlStreamAttributes &attributes)
{
    // The assignment from the shape type replaces the complete set, so what belongs to the
    // surrounding group has to be saved before and put back after it.
    const bool insideGroup = m_currentVmlProperties.insideGroup;
    const VmlGroup group = m_currentVmlProperties.group;
    const QString type = attributeValueString(attributes, "type");
    // A reference such as "#abc" finds the type stored under "abc". For an unknown or missing type
    // `value` returns a default set, so the shape begins with the defaults of the struct.
    m_currentVmlProperties = m_vmlShapeTypes.value(type.startsWith('#') ? type.mid(1) : type);
    m_currentVmlProperties.insideGroup = insideGroup;
    m_currentVmlProperties.group = group;
    m_currentVmlProperties.wrapRead = false;

    const QString id = attributeValueString(attributes, "o:spid");
    m_currentVmlProperties.shapeId = id.isEmpty() ? attributeValueString(attributes, "id") : id;
    m_currentVmlProperties.description = attributeValueString(attributes, "alt");
    m_currentVmlProperties.title = attributeValueString(attributes, "title");
    m_currentVmlProperties.link = attributeValueString(attributes, "href");
    // The attributes are applied after the type has been copied, so that what the shape says
    // itself can replace what it took over.
    parseVmlStyle(attributeValueString(attributes, "style"));
    handleStrokeAndFill(attributes);
    handlePathValues(attributes);
}

// Shapes met here begin outside of a group, as `startShape` carries the flag on. The rollback puts
// back just this flag when the method is left, not the rest of the properties.
DrawingMLReader::Status VmlReader::read_pict()
{
    // In the text of a group's member the lengths are those of the page again.
    const QScopedValueRollback<bool> insideGroup(m_currentVmlProperties.insideGroup, false);
    return readElement("w:pict", [this] { readGroupMember(); });
}

bool VmlReader::isGroupMember() const
{
    // These are the names in the table of `readGroupMember`. A new kind has to be added in both
    // places, or `readVmlShape` hands it to `readShapeChild` as if it were a property of the
    // group.
    static const QStringList members{"shapetype", "shape", "rect", "roundrect", "oval", "line", "group"};
    return prefix() == "v" && members.contains(name());
}

void VmlReader::readGroupMember()
{
    static constexpr ElementReader<VmlReader> readers[] = {
        {"v:shapetype", &VmlReader::read_shapetype},
        {"v:shape", &VmlReader::read_shape},
        {"v:rect", &VmlReader::read_rect},
        {"v:roundrect", &VmlReader::read_roundrect},
        {"v:oval", &VmlReader::read_oval},
        {"v:line", &VmlReader::read_line},
        {"v:group", &VmlReader::read_group},
    };
    readBy(readers);
}

void VmlReader::readShapeChild()
{
    static constexpr ElementReader<VmlReader> readers[] = {
        {"v:fill", &VmlReader::read_fill},
        {"v:stroke", &VmlReader::read_stroke},
        {"v:shadow", &VmlReader::read_shadow},
        {"v:imagedata", &VmlReader::read_imagedata},
        {"v:formulas", &VmlReader::read_formulas},
        {"v:path", &VmlReader::read_path},
        {"v:textbox", &VmlReader::read_textbox},
        {"v:textpath", &VmlReader::read_textpath},
        {"w10:wrap", &VmlReader::read_wrap},
    };
    readBy(readers);
}

/// Letters as large as the shape, bent along its path.
DrawingMLReader::Status VmlReader::read_textpath()
{
    const QString text = attributeValueString(attributes(), "string");
    if (!text.isEmpty()) {
        m_currentVmlProperties.isTextOnPath = true;
        // `parseVmlStyle` writes into the style of the current shape, and `vmlStyle` is then used
        // to look up the font. The shape's own style is borrowed for this and put back below;
        // otherwise its place and size would be lost.
        const QMap<QByteArray, QString> shapeStyle = m_currentVmlProperties.vmlStyle;
        parseVmlStyle(attributeValueString(attributes(), "style"));
        VyGenStyle style(VyGenStyle::TextAutoStyle, "text");
        style.setAutoStyleInStylesDotXml(m_moveToStylesXml);
        const auto add = [&](const char *property, const char *name) {
            const QString value = vmlStyle(name).remove('"');
            if (!value.isEmpty())
                style.addProperty(property, value);
        };
        add("fo:font-family", "font-family");
        add("fo:font-weight", "font-weight");
        add("fo:font-style", "font-style");
        m_currentVmlProperties.vmlStyle = shapeStyle;

        // While a shape is being read, `m_bodyWriter` is directed into the buffer of
        // `readVmlShape`, so this paragraph ends up as the text of the shape.
        m_bodyWriter->startElement("text:p");
        m_bodyWriter->startElement("text:span");
        m_bodyWriter->addAttribute("text:style-name", m_mainStyles->insert(style));
        m_bodyWriter->addTextSpan(text);
        m_bodyWriter->endElement();
        m_bodyWriter->endElement();
    }
    return VyFilter::StatusOk;
}

void VmlReader::makeTextFrame(VyGenStyle &style)
{
    style.setParentName(m_mainStyles->insert(VyGenStyle(VyGenStyle::GraphicStyle, "graphic"), "Frame", VyGenStyles::KeepName));
}

DrawingMLReader::Status VmlReader::read_rect()
{
    startShape(attributes());
    // Such a rule becomes the lower border of the current paragraph, and the method returns before
    // a frame or a drawing style is begun. A height of 0.5pt is raised to 0.75pt, one of 2pt
    // stays.
    if (attributeValueString(attributes(), "o:hr") == "t") { // a rule as wide as the text, whatever its width says
        constexpr double thinnest = 0.75;
        // `fillColor` has a value even if none was given, by default white, which would hardly be
        // seen on paper. So the attribute itself is asked for, and grey is used without it.
        const bool hasColor = attributes().hasAttribute("fillcolor");
        const QString line = Vml::inPoints(qMax(thinnest, Vml::points(vmlStyle("height")))) + " solid " + (hasColor ? m_currentVmlProperties.fillColor : QStringLiteral("#808080"));
        m_currentParagraphStyle.addProperty("fo:border-bottom", line, VyGenStyle::ParagraphType);
        return VyFilter::StatusOk;
    }
    return readVmlShape(Rect);
}

DrawingMLReader::Status VmlReader::read_roundrect()
{
    startShape(attributes());
    const QString arcs = attributeValueString(attributes(), "arcsize");
    // Has to follow `startShape`, which replaces the whole set. The division turns percent into a
    // share: 20 becomes 0.2, the same as without the attribute.
    m_currentVmlProperties.roundedShare = arcs.isEmpty() ? 0.2 : Vml::percentOf(arcs) / 100;
    return readVmlShape(Rect);
}

DrawingMLReader::Status VmlReader::read_oval()
{
    startShape(attributes());
    VmlShapePropertySet &shape = m_currentVmlProperties;
    // An ellipse is written without this geometry unless `writeVmlShape` makes it a custom shape
    // to hold its text. The path also keeps `isRectangle` from taking the oval for a rectangle.
    // The text area is the largest upright square in the circle: its corners are 10800 × 0.7071 ≈
    // 7637 from the middle, which gives 3163 and 18437.
    shape.viewBox = QStringLiteral("0 0 21600 21600");
    shape.enhancedPath = QStringLiteral("U 10800 10800 10800 10800 0 360 Z N");
    shape.textArea = QStringLiteral("3163 3163 18437 18437");
    return readVmlShape(Ellipse);
}

DrawingMLReader::Status VmlReader::read_shape()
{
    startShape(attributes());
    return readVmlShape(CustomShape);
}

/// The ends stand in attributes of their own, in the units of the group or with their unit.
DrawingMLReader::Status VmlReader::read_line()
{
    const QXmlStreamAttributes attributes = this->attributes();
    startShape(attributes);
    const QStringList from = attributeValueString(attributes, "from").split(','), to = attributeValueString(attributes, "to").split(',');
    const double x = Vml::points(from.value(0)), y = Vml::points(from.value(1));
    // Twelve digits are kept because the usual six would turn a group coordinate such as 1234567
    // into 1.23457e+06.
    const auto length = [this](double value) { return QString::number(value, 'g', 12) + (m_currentVmlProperties.insideGroup ? "" : "pt"); };
    QMap<QByteArray, QString> &style = m_currentVmlProperties.vmlStyle;
    // The line is expressed as a box, and the margins go so that they don't compete with its left
    // and top. From "10pt,20pt" to "5pt,60pt" gives left 10pt, top 20pt, width -5pt and height
    // 40pt; the negative width keeps the direction of the line.
    style.remove("margin-left");
    style.remove("margin-top");
    style["left"] = length(x);
    style["top"] = length(y);
    style["width"] = length(Vml::points(to.value(0)) - x);
    style["height"] = length(Vml::points(to.value(1)) - y);
    return readVmlShape(Line);
}

// Builds the coordinate system that the members of a group are placed in, so it has to run while
// the current properties are still those of the group. With a box 100pt wide and a coordinate
// width of 2000, a member's width of 500 is mapped to 25pt.
VmlGroup VmlReader::groupInside(const QXmlStreamAttributes &attributes) const
{
    VmlGroup group;
    const QRectF box = boxBeforeTurns();
    group.x = box.x();
    group.y = box.y();
    group.width = box.width();
    group.height = box.height();
    // An inner group takes this over from the one around it, because the outermost alone decides
    // whether the drawing stands in the line.
    group.isInLine = m_currentVmlProperties.insideGroup ? m_currentVmlProperties.group.isInLine : vmlStyle("position") != "absolute";
    const QStringList size = attributeValueString(attributes, "coordsize").split(',');
    const QStringList origin = attributeValueString(attributes, "coordorigin").split(',');
    // A missing, zero or negative size leaves the default of 1000, since `mappedWidth` and
    // `mappedHeight` divide by these values.
    if (size.value(0).toInt() > 0)
        group.coordWidth = size[0].toInt();
    if (size.value(1).toInt() > 0)
        group.coordHeight = size[1].toInt();
    group.coordOriginX = origin.value(0).toInt();
    group.coordOriginY = origin.value(1).toInt();
    const QString flip = vmlStyle("flip");
    const VmlTurn own{box.center(), Vml::degrees(vmlStyle("rotation")), flip.contains('x'), flip.contains('y')};
    // The turns of the outer groups are copied first and the own one is put before them.
    // `turnWithGroups` relies on this order from the inside to the outside.
    if (m_currentVmlProperties.insideGroup)
        group.turns = m_currentVmlProperties.group.turns;
    if (own.degrees != 0 || own.flipX || own.flipY)
        group.turns.prepend(own);
    return group;
}

// Folds the turns of the surrounding groups into the shape's own rotation and flip. It is left out
// for groups, which hand their turns on to their members through `groupInside`; doing both would
// count them twice.
void VmlReader::turnWithGroups()
{
    VmlShapePropertySet &shape = m_currentVmlProperties;
    if (!shape.insideGroup || shape.group.turns.isEmpty())
        return;
    double degrees = Vml::degrees(vmlStyle("rotation"));
    bool flipX = vmlStyle("flip").contains('x'), flipY = vmlStyle("flip").contains('y');
    for (const VmlTurn &group : qAsConst(shape.group.turns)) {
        // Mirroring along one axis reverses the sense of a rotation, along both axes it doesn't. A
        // shape turned by 30 in a group with flipX and a turn of 10 ends at -30 + 10 = -20, and
        // its own flipX is toggled.
        degrees = (group.flipX != group.flipY ? -degrees : degrees) + group.degrees;
        flipX = flipX != group.flipX;
        flipY = flipY != group.flipY;
    }
    shape.vmlStyle["rotation"] = QString::number(degrees);
    shape.vmlStyle["flip"] = QLatin1String(flipX ? "x" : "") + QLatin1String(flipY ? "y" : "");
}

DrawingMLReader::Status VmlReader::read_group()
{
    startShape(attributes());
    return readVmlShape(Group);
}

DrawingMLReader::Status VmlReader::read_shapetype()
{
    const QXmlStreamAttributes attributes = this->attributes();
    startShape(attributes);
    // The children are read before the set is stored, so that shapes of this type also inherit
    // what stands in them, such as fill, stroke and formulas.
    const Status status = readElement("v:shapetype", [this] { readShapeChild(); });
    // Place and size are not inherited: what is stored has no style, and each shape parses its
    // own.
    m_currentVmlProperties.vmlStyle.clear();
    m_vmlShapeTypes.insert(attributeValueString(attributes, "id"), m_currentVmlProperties);
    return status;
}

// Called after `startShape` by the kinds that are drawn. It reads the children first and writes
// the shape afterwards, as fill, stroke or picture may still change how the frame has to begin.
// For a group it calls itself again through `readGroupMember`.
DrawingMLReader::Status VmlReader::readVmlShape(FrameStartElement kind)
{
    // Taken before the children are read, because the first member's `startShape` replaces the
    // current properties.
    const VmlGroup inside = kind == Group ? groupInside(attributes()) : VmlGroup();
    if (kind != Group)
        turnWithGroups();
    const auto readChild = [&] {
        if (kind != Group || !isGroupMember())
            return readShapeChild();
        // A member overwrites the current properties with its own. The copy brings back those of
        // the group, both for the next member and for writing the group at the end.
        const VmlShapePropertySet group = m_currentVmlProperties;
        m_currentVmlProperties.insideGroup = true;
        m_currentVmlProperties.group = inside;
        readGroupMember();
        m_currentVmlProperties = group;
    };
    if (m_currentVmlProperties.insideGroup || m_memberText.isMember)
        startShapeStyle();
    else
        pushCurrentDrawStyle(new VyGenStyle(VyGenStyle::GraphicAutoStyle, "graphic"));
    if (kind == Group && !m_currentVmlProperties.insideGroup)
        m_currentDrawStyle->addProperty("style:run-through", liesBehindText() ? "background" : "foreground");
    // Text and members are collected here. The scope below ends before `writeVmlShape` is called,
    // so the frame goes to the former writer and can take in the content at the right place.
    Utils::XmlWriteBuffer content;
    Status status;
    {
        Utils::BodyWriterScope scope(content, m_bodyWriter);
        status = readElement(qualifiedName().toLatin1(), readChild);
    }
    // When frames aren't wanted, the content is still passed on, without a shape around it.
    if (status == VyFilter::StatusOk && !m_outputFrames)
        content.releaseWriter();
    else if (status == VyFilter::StatusOk)
        writeVmlShape(kind, content);
    popCurrentDrawStyle();
    return status;
}

bool VmlReader::isRectangle() const
{
    const VmlShapePropertySet &shape = m_currentVmlProperties;
    // A rounded rectangle in the line therefore counts as a plain one, and its text can go into a
    // text box.
    const bool hasArcs = shape.roundedShare > 0 && vmlStyle("position") == "absolute"; // what stands in a line does without them
    return !hasArcs && (shape.enhancedPath.isEmpty() || shape.enhancedPath.trimmed() == textBoxFrame);
}

/// The text of shapes knows neither the styles nor the fields, pictures and notes of a text document: it needs a box.
void VmlReader::writeVmlShape(FrameStartElement kind, Utils::XmlWriteBuffer &content)
{
    VmlShapePropertySet &shape = m_currentVmlProperties;
    const QString &path = shape.enhancedPath;
    // An image in a shape with another outline isn't written as a picture frame: it stays a custom
    // shape, which keeps its path.
    const bool isPicture = kind == CustomShape && !shape.imageFile.isEmpty() && (path.isEmpty() || path == pictureFrame);
    const bool isAbsolute = vmlStyle("position") == "absolute";
    const bool isTextOfDocument = shape.hasText && !shape.insideGroup && isUpright(vmlTurn()); // boxes can't be turned
    shape.isTextBox = shape.isTextBox || (isTextOfDocument && isRectangle());
    if (shape.isTextBox && !isPicture) {
        writeVmlTextBox(content);
        return;
    }
    // Here the shape is written first without its text, then a second time below as a bare text
    // box that lies above it.
    const bool hasBoxAbove = isTextOfDocument && !isPicture && isAbsolute; // nothing lies above what stands in a line
    if ((kind == Ellipse || kind == Rect) && shape.hasText && !hasBoxAbove) {
        kind = CustomShape; // others let their text begin in the corner of the box around them, and run over its edge
        if (shape.roundedShare > 0)
            roundCorners();
    }
    // Copied before the frame is begun, so that the box above the shape and those for page numbers
    // can start from the style as it was read.
    const VyGenStyle ownStyle = *m_currentDrawStyle;
    if (shape.insideGroup && shape.hasText && takePageNumbers(content))
        shape.hasText = false;
    shape.filled = shape.filled && !isPicture;
    if (kind == CustomShape && shape.insideGroup && shape.hasLists && vmlTurn() == 0)
        makeTextFrame(*m_currentDrawStyle); // else they have no labels
    // Kind, fill and parent style have to be settled by now, since the start of the frame is
    // written from them.
    createFrameStart(isPicture ? Frame : kind);
    if (isPicture) {
        m_bodyWriter->startElement("draw:image");
        m_bodyWriter->addAttribute("xlink:href", shape.imageFile);
        m_bodyWriter->addAttribute("xlink:type", "simple");
        m_bodyWriter->addAttribute("xlink:show", "embed");
        m_bodyWriter->addAttribute("xlink:actuate", "onLoad");
        m_bodyWriter->endElement();
        writeAlternativeText(shape.title, shape.description);
    } else {
        // ODF wants title and description before the text in shapes, but after the content in a
        // frame, as with the picture above.
        writeAlternativeText(shape.title, shape.description);
        if (!hasBoxAbove)
            content.releaseWriter();
    }
    // In a custom shape the geometry comes last, after the text.
    if (kind == CustomShape && !isPicture)
        writeVmlGeometry();
    endFrame();
    m_bodyWriter->addCompleteElement(shape.textPictures);
    if (hasBoxAbove) {
        *m_currentDrawStyle = ownStyle;
        // The shape below already shows fill, stroke and shadow and carries the title and
        // description. The box repeats none of these and adds just the text.
        shape.filled = shape.stroked = shape.shadowed = false;
        shape.isTextBox = true;
        shape.title.clear();
        shape.description.clear();
        moveTo(textBox());
        writeVmlTextBox(content);
    }
    // Done after the end of the group's frame, so that the boxes lie outside of it. Inner groups
    // leave the collected numbers to the outermost.
    if (kind == Group && !shape.insideGroup)
        writePageNumbers(ownStyle);
}

void VmlReader::roundCorners()
{
    constexpr int perPoint = 100;
    const QSize size = (vmlBox().size() * perPoint).toSize();
    // The view box has the proportions of the real shape, so the corners stay round instead of
    // being stretched. For 100pt by 50pt and a share of 0.2, right is 10000, bottom is 5000 and
    // the arc takes 0.2 × 5000 = 1000: the path starts at 1000 0, runs to 9000 0 and bends to
    // 10000 1000.
    const int right = size.width(), bottom = size.height(), arc = qRound(m_currentVmlProperties.roundedShare * qMin(right, bottom));
    m_currentVmlProperties.viewBox = QStringLiteral("0 0 %1 %2").arg(right).arg(bottom);
    // clang-format off
    m_currentVmlProperties.enhancedPath = QStringLiteral("M %1 0 L %2 0 X %3 %1 L %3 %4 Y %2 %5 L %1 %5 X 0 %4 L 0 %1 Y %1 0 Z N")
                                              .arg(arc).arg(right - arc).arg(right).arg(bottom - arc).arg(bottom);
    // clang-format on
}

/// Readers leave page numbers out of the text of shapes, and groups can't hold boxes: this text goes into one above the group.
bool VmlReader::takePageNumbers(Utils::XmlWriteBuffer &content)
{
    if (m_currentVmlProperties.group.isInLine || !isUpright(vmlTurn()))
        return false;
    QString text;
    // This moves the content out of the buffer to look at it. If it has no page number or page
    // count, it is written back, so the caller finds the buffer filled as before.
    content.releaseWriter(text);
    if (!text.contains("<text:page-")) {
        content.setWriter(m_bodyWriter)->addCompleteElement(text);
        return false;
    }
    // The whole text of the member is taken, not just the number. Its box is worked out now, while
    // the member's properties are current.
    m_pageNumbers.append({m_currentVmlProperties, textBox(), text});
    return true;
}

// Writes a text box for each text that `takePageNumbers` has set aside. The loop uses the current
// properties as its workspace, so those of the group are kept and put back at the end.
void VmlReader::writePageNumbers(const VyGenStyle &groupStyle)
{
    const VmlShapePropertySet group = m_currentVmlProperties;
    const QRectF groupBox = vmlBox();
    // The stored boxes know nothing of an alignment of the group, so this gives the shift it
    // causes. For a group 200pt wide in an area of 500pt, center gives 150, right gives 300 and
    // left gives 0. The property is then removed, or the small box would be aligned by itself.
    const auto aligned = [&](const char *position, const char *relation, qreal (QSizeF::*side)() const) {
        const QString align = vmlStyle(position);
        const QSizeF whole = pageArea(vmlStyle(relation)).size();
        if (whole.isEmpty() || align.isEmpty() || align == "absolute")
            return 0.0;
        m_currentVmlProperties.vmlStyle.remove(position);
        const double space = (whole.*side)() - (groupBox.size().*side)();
        return align == "center" ? space / 2 : (align == "right" || align == "bottom" ? space : 0.0);
    };
    // The exchange empties the list before the boxes are written, so the next group begins without
    // old numbers.
    for (const PageNumber &number : std::exchange(m_pageNumbers, {})) {
        VmlShapePropertySet &shape = m_currentVmlProperties;
        shape = number.shape;
        // The box is anchored like the group, from which it takes the style; just the vertical
        // place of the text in it is the member's. This has to come before `aligned`, which reads
        // and changes this style.
        shape.vmlStyle = group.vmlStyle;
        shape.vmlStyle["v-text-anchor"] = number.shape.vmlStyle.value("v-text-anchor");
        shape.wrapRead = group.wrapRead;
        shape.anchorType = group.anchorType;
        shape.insideGroup = shape.filled = shape.stroked = shape.shadowed = false;
        shape.isTextBox = true;
        const double x = aligned("mso-position-horizontal", "mso-position-horizontal-relative", &QSizeF::width);
        const double y = aligned("mso-position-vertical", "mso-position-vertical-relative", &QSizeF::height);
        moveTo(number.box.translated(x, y));
        *m_currentDrawStyle = groupStyle;
        Utils::XmlWriteBuffer text;
        text.setWriter(m_bodyWriter)->addCompleteElement(number.text);
        writeVmlTextBox(text);
    }
    m_currentVmlProperties = group;
}

QRectF VmlReader::textBox()
{
    const QRectF box = vmlBox();
    if (m_currentVmlProperties.textArea.isEmpty())
        return box;
    // The geometry is written to a document of its own and read back, so that the text area is
    // worked out from the same markup as the shape. For an oval of 216pt by 216pt at 10, 10 the
    // area starts at 10 + 31.63 = 41.63 and is 152.74pt wide.
    const QDomDocument geometry = readBack([this] { writeVmlGeometry(); });
    return VyEnhancedPath::textArea(geometry.documentElement().firstChildElement(), box.size()).translated(box.topLeft());
}

void VmlReader::moveTo(const QRectF &box)
{
    QMap<QByteArray, QString> &style = m_currentVmlProperties.vmlStyle;
    // Place and size are set in points below, so the shares in percent no longer apply.
    for (const char *share : {"mso-left-percent", "mso-top-percent", "mso-width-percent", "mso-height-percent"})
        style.remove(share);
    const auto set = [&](const char *name, double points) { style[name] = QString::number(points, 'g', 12) + "pt"; };
    set("margin-left", box.x());
    set("margin-top", box.y());
    set("width", box.width());
    set("height", box.height());
}

// Writes the content as a text box with the current properties and drawing style. Callers that
// want it elsewhere than the shape have to call `moveTo` before.
void VmlReader::writeVmlTextBox(Utils::XmlWriteBuffer &content)
{
    makeTextFrame(*m_currentDrawStyle);
    createFrameStart(Frame);
    m_bodyWriter->startElement("draw:text-box");
    if (vmlBox().width() <= 0)
        m_bodyWriter->addAttributePt("fo:min-width", 1);
    // As a minimum the height lets the box grow with longer text. If the shape is to fit its text,
    // no minimum is set, so that it can also become lower.
    if (!m_currentVmlProperties.fitShapeToText)
        m_bodyWriter->addAttributePt("fo:min-height", vmlBox().height());
    content.releaseWriter();
    m_bodyWriter->endElement();
    writeAlternativeText(m_currentVmlProperties.title, m_currentVmlProperties.description);
    endFrame();
}
}
