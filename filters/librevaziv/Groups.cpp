// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

#include "Units.h"
#include "Utils.h"
#include "XmlWriteBuffer.h"

#include <cmath>
#include <QScopedValueRollback>
#include <VyGenStyles.h>
#include <VyXmlWriter.h>

namespace REVAZIV
{
namespace
{
/// Toward zero; what doesn't fit becomes the largest or smallest number.
template<class Integer>
Integer truncated(double value)
{
    // The bound is half the type's maximum, 1073741823 for int. For 64 bits the conversion to
    // double rounds it up slightly, and it still fits. NaN is caught separately because no bound
    // would hold it.
    constexpr double limit = double(std::numeric_limits<Integer>::max() / 2);
    return std::isnan(value) ? 0 : Integer(qBound(-limit, value, limit));
}

/// By a quarter or so, to either side.
bool isOnItsSide(int rot)
{
    constexpr int eighth = fullTurn / 8;
    // Adding a full turn makes negative angles positive, and the eighth moves the borders to the
    // diagonals. For 90 degrees, (90 + 360 + 45) / 90 is 5, which is odd, so it lies on its side;
    // for 30 degrees it is 4. The ranges are 45 up to 135 and 225 up to 315, without their upper
    // ends.
    return (rot % fullTurn + fullTurn + eighth) / (2 * eighth) % 2 == 1;
}

QRectF turnedBox(const QRectF &box)
{
    // Swaps width and height around the same middle, so doing it twice gives the first box back.
    QRectF turned(QPointF(), box.size().transposed());
    turned.moveCenter(box.center());
    return turned;
}
}

DrawingMLReader::Status DrawingMLReader::read_graphicFrame()
{
    return VyFilter::StatusOk;
}

// Reads the children into a buffer first, because the style of draw:g, its name and its texts are
// known only after they have been read. After an error no group is written. In either case the
// group stack and the draw style return to what they were outside.
DrawingMLReader::Status DrawingMLReader::read_grpSp()
{
    QString action, target, title, description; // the shapes inside have their own
    bool isHidden = false;
    const auto readClick = [&] {
        if (isShapeElement("cNvPr"))
            read_cNvPr(CNvPrFromConnector);
        // Copied at once, since the shapes that follow write to the same members.
        isHidden = m_isHidden;
        action = m_clickAction;
        target = m_clickTarget;
        title = m_shapeTitle;
        description = m_shapeDescription;
    };
    const auto readChild = [&] {
        if (isShapeElement("nvGrpSpPr"))
            readElement(shapeElement("nvGrpSpPr"), readClick);
        else if (isShapeElement("grpSp"))
            read_grpSp();
        else if (isShapeElement("grpSpPr"))
            read_grpSpPr();
        else if (isShapeElement("pic"))
            read_pic();
        else if (isShapeElement("sp"))
            read_sp();
        else if (isShapeElement("cxnSp"))
            read_cxnSp();
        else if (isShapeElement("graphicFrame"))
            read_graphicFrame();
        else if (m_inLockedCanvas && isElement("a:txSp"))
            read_txSp();
        else if (isElement("mc:AlternateContent"))
            read_AlternateContent();
    };
    const int groupsOutside = m_groupStack.size();
    startShapeStyle();
    Utils::XmlWriteBuffer content;
    Status status;
    {
        // Sends what the children write to the buffer. The scope has to close before draw:g is
        // started, or that would land in the buffer too.
        Utils::BodyWriterScope scope(content, m_bodyWriter);
        status = readElement(shapeElement("grpSp"), readChild);
    }
    if (status == VyFilter::StatusOk) {
        m_bodyWriter->startElement("draw:g");
        if (m_moveToStylesXml)
            m_currentDrawStyle->setAutoStyleInStylesDotXml(true);
        m_bodyWriter->addAttribute("draw:style-name", m_mainStyles->insert(*m_currentDrawStyle, "gr"));
        writeVisibility(isHidden);
        writeAlternativeText(title, description);
        // writeClick() works from the members, which by now may hold the click of a shape inside.
        m_clickAction = action;
        m_clickTarget = target;
        writeClick();
        // Puts the buffered children into draw:g, after its attributes and before its end.
        content.releaseWriter();
        m_bodyWriter->endElement();
    }
    m_groupStack.resize(groupsOutside);
    popCurrentDrawStyle();
    return status;
}

DrawingMLReader::Status DrawingMLReader::read_grpSpPr()
{
    GroupTransform group;
    const auto readChild = [&] {
        if (isElement("a:xfrm")) {
            // Keeps read_xfrm() from applying the outer groups. The box stays in the coordinates
            // of the parent, and applyGroups() goes through the parents for each shape; otherwise
            // they would count twice.
            m_inGroupProperties = true;
            // Zero stands for an extent that isn't given, and the group's own size is taken below.
            m_childOffsetX = m_childOffsetY = m_childExtentWidth = m_childExtentHeight = 0;
            read_xfrm();
            m_inGroupProperties = false;
            group.maps = m_svgWidth >= 0 && m_svgHeight >= 0;
        } else if (isElement("a:effectLst")) {
            read_effectLst();
        } else if (isElement("a:ln")) {
            read_ln();
        } else {
            readFill();
        }
    };
    const Status status = readElement(qualifiedName().toLatin1(), readChild);
    if (group.maps) {
        group.box = QRectF(m_svgX, m_svgY, m_svgWidth, m_svgHeight);
        // Without an extent of their own the children are as large as they say.
        group.childBox = QRectF(m_childOffsetX, m_childOffsetY, m_childExtentWidth > 0 ? m_childExtentWidth : m_svgWidth,
                                m_childExtentHeight > 0 ? m_childExtentHeight : m_svgHeight);
        group.rot = m_rot;
        group.flipH = m_flipH;
        group.flipV = m_flipV;
    }
    // The style is kept for fillLikeGroup(). The group is added only now, so while its own
    // properties were read the last entry was still the group around it.
    group.style = *m_currentDrawStyle;
    m_groupStack.append(group);
    return status;
}

DrawingMLReader::Status DrawingMLReader::read_xfrm(const char *element)
{
    const QXmlStreamAttributes attributes = this->attributes();
    m_flipH = Utils::convertBooleanAttr(attributeValueString(attributes, "flipH"));
    m_flipV = Utils::convertBooleanAttr(attributeValueString(attributes, "flipV"));
    m_rot = 0;
    toInt(attributeValueString(attributes, "rot"), m_rot, "xfrm@rot");
    const auto readChild = [this] {
        if (isElement("a:off"))
            read_off();
        else if (isElement("a:ext"))
            read_ext();
        else if (isElement("a:chOff"))
            readPair("x", m_childOffsetX, "y", m_childOffsetY);
        else if (isElement("a:chExt"))
            readPair("cx", m_childExtentWidth, "cy", m_childExtentHeight);
    };
    const Status status = readElement(element, readChild);
    // Waits for all children, because the position and the size are both needed to place the
    // shape.
    if (!m_inGroupProperties)
        applyGroups();
    return status;
}

DrawingMLReader::Status DrawingMLReader::read_txXfrm()
{
    // read_xfrm() writes to the same members as the shape's own transform. The copy gives the
    // point to measure from, and the rollback returns the shape's place on leaving.
    const DrawingMLPlace shape = *this;
    const QScopedValueRollback<DrawingMLPlace> place(*this);
    const Status status = read_xfrm("dsp:txXfrm");
    // Measured from the corner of the shape: with the shape at 1000 and the text at 1200, the area
    // starts at 200.
    m_textArea = QRect(int(m_svgX - shape.m_svgX), int(m_svgY - shape.m_svgY), m_svgWidth, m_svgHeight);
    m_textRot = m_rot;
    return status;
}

DrawingMLReader::Status DrawingMLReader::readPair(const char *first, int &a, const char *second, int &b)
{
    const QXmlStreamAttributes attributes = this->attributes();
    requireAttribute(attributes, first);
    requireAttribute(attributes, second);
    toInt(attributeValueString(attributes, first), a, first);
    toInt(attributeValueString(attributes, second), b, second);
    return failure();
}

DrawingMLReader::Status DrawingMLReader::read_off()
{
    const QXmlStreamAttributes attributes = this->attributes();
    requireAttribute(attributes, "x");
    requireAttribute(attributes, "y");
    // Positions are read as long numbers, unlike the sizes, so readPair() doesn't serve here.
    toLong(attributeValueString(attributes, "x"), m_svgX, "off@x");
    toLong(attributeValueString(attributes, "y"), m_svgY, "off@y");
    return failure();
}

DrawingMLReader::Status DrawingMLReader::read_ext()
{
    return readPair("cx", m_svgWidth, "cy", m_svgHeight);
}

/// Takes the shape from the coordinates of its group to those of the drawing, one group after the other.
void DrawingMLReader::applyGroups()
{
    if (m_groupStack.isEmpty())
        return;
    // A negative size means unknown. It counts as 0 for the sums, and the member keeps its
    // negative value at the end.
    QRectF box(m_svgX, m_svgY, qMax(0, m_svgWidth), qMax(0, m_svgHeight));
    // From the innermost group outward, since each box is given in the coordinates of the next
    // group.
    for (auto group = m_groupStack.crbegin(); group != m_groupStack.crend(); ++group) {
        if (!group->maps)
            continue;
        // A group 200 wide whose children span 400 halves them: with the group at 50 and its
        // children starting at 0, a child at 100 comes to 50 + 100 * 0.5 = 100. Without a child
        // width nothing is scaled.
        const double xScale = group->childBox.width() > 0 ? group->box.width() / group->childBox.width() : 1;
        const double yScale = group->childBox.height() > 0 ? group->box.height() / group->childBox.height() : 1;
        // What lies on its side is stretched along what was its height.
        const bool liesOnItsSide = isOnItsSide(m_rot);
        // A shape of 200 by 100 turned by 90 degrees looks 100 wide and 200 high. If the group
        // doubles widths, its own height has to grow to 200, so the box is turned for the scaling
        // and then turned back.
        if (liesOnItsSide)
            box = turnedBox(box);
        const QPointF offset = box.topLeft() - group->childBox.topLeft();
        box = QRectF(group->box.x() + offset.x() * xScale, group->box.y() + offset.y() * yScale, box.width() * xScale, box.height() * yScale);
        if (liesOnItsSide)
            box = turnedBox(box);

        // The group is mirrored, then turned, about its own middle; its children go round with it.
        QPointF arm = box.center() - group->box.center();
        if (group->flipH)
            arm.rx() = -arm.x();
        if (group->flipV)
            arm.ry() = -arm.y();
        // One mirroring reverses the sense of a turn; two together leave it as it is.
        if (group->flipH != group->flipV)
            m_rot = -m_rot;
        m_flipH = m_flipH != group->flipH;
        m_flipV = m_flipV != group->flipV;
        if (group->rot != 0) {
            const double turn = group->rot / qreal(degree) * M_PI / 180, cosine = std::cos(turn), sine = std::sin(turn);
            // A turn of 90 degrees takes an arm of 10, 0 to 0, 10, which is clockwise as y points
            // down. The mirroring above has to come first, as the two can't change places.
            arm = QPointF(arm.x() * cosine - arm.y() * sine, arm.x() * sine + arm.y() * cosine);
        }
        // Both are reduced before they are added, so the sum can't overflow. The result may be
        // negative, which isOnItsSide() allows for.
        m_rot = (m_rot % fullTurn + group->rot % fullTurn) % fullTurn;
        box.moveCenter(group->box.center() + arm);
    }
    m_svgX = truncated<qint64>(box.x());
    m_svgY = truncated<qint64>(box.y());
    if (m_svgWidth >= 0)
        m_svgWidth = truncated<int>(box.width());
    if (m_svgHeight >= 0)
        m_svgHeight = truncated<int>(box.height());
}
}
