// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxReader.h"
#include "DocxWords.h"
#include "DocxXmlDocumentReader.h"

#include <QScopedValueRollback>
#include <Utils.h>
#include <VmlValues.h>
#include <VyXmlWriter.h>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

/// An object of another program: its data, and the picture of it that the shape holds.
Status DocxXmlDocumentReader::read_object()
{
    m_objectWidth = Utils::ST_TwipsMeasure_to_cm(attribute("w:dxaOrig"));
    m_objectHeight = Utils::ST_TwipsMeasure_to_cm(attribute("w:dyaOrig"));
    m_vmlImagePath.clear();
    const QScopedValueRollback<VmlShapePropertySet> properties(m_currentVmlProperties);
    static constexpr ElementReader readers[] = {
        {"v:shapetype", &DocxXmlDocumentReader::read_shapetype},
        {"o:OLEObject", &DocxXmlDocumentReader::read_OLEObject},
        {"w:control", &DocxXmlDocumentReader::read_control},
    };
    return readElement("w:object", [this] {
        if (name() == QLatin1String("shape")) {
            const QScopedValueRollback<bool> frames(m_outputFrames, false);
            read_shape();
            takeObjectSize();
        } else {
            readBy(readers);
        }
    });
}

/// The shape has the size that the object is shown in.
void DocxXmlDocumentReader::takeObjectSize()
{
    const QString width = m_currentVmlProperties.vmlStyle.value("width"), height = m_currentVmlProperties.vmlStyle.value("height");
    const auto isLength = [](const QString &text) { return text.size() > 2 && text.at(0).isDigit() && text.at(text.size() - 1).isLetter(); };
    if (isLength(width) && isLength(height)) {
        m_objectWidth = width;
        m_objectHeight = height;
    }
}

void DocxXmlDocumentReader::startObjectFrame()
{
    m_bodyWriter->startElement("draw:frame");
    if (!m_objectWidth.isEmpty())
        m_bodyWriter->addAttribute("svg:width", m_objectWidth);
    if (!m_objectHeight.isEmpty())
        m_bodyWriter->addAttribute("svg:height", m_objectHeight);
    m_bodyWriter->addAttribute("text:anchor-type", "as-char");
}

void DocxXmlDocumentReader::endObjectFrame()
{
    if (!m_vmlImagePath.isEmpty()) {
        m_bodyWriter->startElement("draw:image");
        m_bodyWriter->addAttribute("xlink:type", "simple");
        m_bodyWriter->addAttribute("xlink:show", "embed");
        m_bodyWriter->addAttribute("xlink:actuate", "onLoad");
        m_bodyWriter->addAttribute("xlink:href", m_vmlImagePath);
        m_bodyWriter->endElement();
    }
    m_bodyWriter->endElement();
}

void DocxXmlDocumentReader::read_OLEObject()
{
    const QString name = copyObject(*m_context->import, relationshipTarget(attribute("r:id")));
    if (name.isEmpty() && m_vmlImagePath.isEmpty())
        return;
    startObjectFrame();
    if (!name.isEmpty()) {
        m_bodyWriter->startElement("draw:object-ole");
        m_bodyWriter->addAttribute("xlink:href", name);
        m_bodyWriter->addAttribute("xlink:type", "simple");
        m_bodyWriter->endElement();
    }
    endObjectFrame();
}

void DocxXmlDocumentReader::read_control()
{
    if (m_vmlImagePath.isEmpty())
        return;
    startObjectFrame();
    endObjectFrame();
}

Status DocxXmlDocumentReader::read_wrap()
{
    static constexpr DocxWord sides[] = {{"left", "left"}, {"largest", "dynamic"}, {"right", "right"}, {"both", "parallel"}};
    VyGenStyle &style = *m_currentDrawStyle;
    const QString type = attribute("type"), side = attribute("side");
    const auto addSide = [&](const char *whenEmpty) {
        if (const char *const meaning = side.isEmpty() ? whenEmpty : meaningOf(side, sides))
            style.addProperty("style:wrap", meaning);
    };
    if (type.isEmpty() || type == "none") {
        letTextRunThrough();
    } else if (type == "square" || type == "tight" || type == "through") {
        const bool isThrough = type == "through";
        style.addProperty("style:wrap-contour-mode", isThrough ? "full" : "outside");
        style.addProperty("style:wrap-contour", isThrough);
        addSide("parallel");
    } else if (type == "topAndBottom") {
        style.addProperty("style:wrap", "none");
    } else {
        addSide("dynamic");
    }
    return VmlReader::read_wrap();
}

/// How the text stands in the shape.
void DocxXmlDocumentReader::takeTextBoxLayout(VmlShapePropertySet &shape)
{
    parseVmlStyle(attribute("style"));
    const auto &style = m_currentVmlProperties.vmlStyle;
    if (style.value("layout-flow").startsWith("vertical"))
        shape.textTurn = style.value("mso-layout-flow-alt") == "bottom-to-top" ? -90 : 90;
    shape.fitShapeToText = shape.fitShapeToText || style.value("mso-fit-shape-to-text") == "t";
    shape.fitTextToShape = shape.fitTextToShape || style.value("mso-fit-text-to-shape") == "t";

    QString *const insets[] = {&shape.insetLeft, &shape.insetTop, &shape.insetRight, &shape.insetBottom};
    const QStringList given = attribute("inset").split(',');
    for (int i = 0; i < qMin(given.size(), 4); ++i) {
        const QString inset = given[i].trimmed();
        if (!inset.isEmpty() && inset != "d") // the default
            *insets[i] = inset == "0" ? QStringLiteral("0in") : (inset.startsWith('.') ? '0' + inset : inset);
    }
}

Status DocxXmlDocumentReader::read_textbox()
{
    VmlShapePropertySet shape = m_currentVmlProperties;
    const bool isInLine = shape.vmlStyle.value("position") != "absolute", isTurned = vmlTurn() != 0;
    const bool hasBoxAbove = !isInLine && !shape.insideGroup && isUpright(vmlTurn()), hasNoBox = isInLine && !isRectangle();
    const QPointF corner = vmlBox().topLeft();
    takeTextBoxLayout(shape);

    const QScopedValueRollback<bool> isInShape(m_isInShape, shape.insideGroup || shape.textTurn != 0 || isTurned || hasNoBox);
    const QScopedValueRollback<QString> zIndex(m_textZIndex, shape.vmlStyle.value("z-index"));
    const MemberText outerText = std::exchange(m_memberText, MemberText());
    if (shape.insideGroup)
        m_memberText = {true, corner + QPointF(Vml::points(shape.insetLeft), Vml::points(shape.insetTop)), QString()};
    const int tablesBefore = m_tableCount, drawingsBefore = m_drawingCount, itemsBefore = m_listItemCount;
    const Status status = readElement("v:textbox", [this] { return isElement("w:txbxContent") ? read_txbxContent() : VyFilter::StatusOk; });
    shape.textPictures = m_memberText.pictures;
    m_memberText = outerText;
    shape.hasText = true;
    shape.hasLists = m_listItemCount > itemsBefore;
    const bool needsBox = m_tableCount > tablesBefore || (!shape.insideGroup && m_drawingCount > drawingsBefore);
    shape.isTextBox = needsBox && !hasBoxAbove; // in place of the shape
    m_currentVmlProperties = shape;
    return status;
}

/// A box stands within the paragraph that holds it, which can't continue its lists.
Status DocxXmlDocumentReader::read_txbxContent()
{
    const auto listsBefore = m_lists.ends();
    ++m_openBoxes;
    const Status status = readText(DocxText::InBox);
    --m_openBoxes;
    m_lists.goBackTo(listsBefore);
    return status;
}

QRectF DocxXmlDocumentReader::pageArea(const QString &name) const
{
    return context().filter->pageArea(name);
}

/// Drawings are read in their newer words. All else that only some programs know has a fallback in words that all do.
Status DocxXmlDocumentReader::read_Choice()
{
    static const QStringList drawings{"wps", "wpg", "wpc"};
    const bool isDrawing = drawings.contains(attribute("Requires").section(' ', 0, 0));
    if (!isDrawing && !isChoiceWithoutFallback())
        return VyFilter::StatusOk;
    m_choiceTaken = true;
    return read_Fallback();
}

/// What programs that know less than the author's get to see: the same drawing in older words.
Status DocxXmlDocumentReader::read_Fallback()
{
    return readElement(qualifiedName().toUtf8(), [this] {
        readDrawingChild();
        if (isStartElement() && m_text.paragraph)
            readRunChild();
        if (isStartElement())
            readContent();
    });
}
