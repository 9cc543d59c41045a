// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

#include "ComplexShapeHandler.h"
#include "RevaZivImport.h"
#include "Units.h"

#include <VyXmlWriter.h>

namespace REVAZIV
{
// Reads the geometry of a shape, preset or custom, and later writes it as draw:enhanced-geometry.
// m_presetShape decides which data count: a preset's name leads to the importer's tables, with
// m_adjustValues put into their equations, while "custom" selects the path, equations and text
// areas that read_custGeom() gathered. The element has to be read before the shape is asked
// whether it is a line or is written.
DrawingMLReader::Status DrawingMLReader::read_prstGeom()
{
    m_presetShape = attributeValueString(attributes(), "prst");
    // read_gd() only adds values, so those of the shape before would otherwise change this one.
    m_adjustValues.clear();
    return readElement("a:prstGeom", [this] { return isElement("a:avLst") ? read_avLst() : VyFilter::StatusOk; });
}

DrawingMLReader::Status DrawingMLReader::read_avLst()
{
    return readElement("a:avLst", [this] { return isElement("a:gd") ? read_gd() : VyFilter::StatusOk; });
}

DrawingMLReader::Status DrawingMLReader::read_gd()
{
    const QString formula = attributeValueString(attributes(), "fmla");
    // "val 25000" is kept as "25000". Any other formula is kept whole, and adjusted() passes over
    // it because it isn't a number.
    m_adjustValues.insert(attributeValueString(attributes(), "name"), formula.startsWith("val ") ? formula.mid(4) : formula);
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_custGeom()
{
    ComplexShapeHandler handler;
    // All three members start afresh, so a shape without a path or text rectangle doesn't get
    // those of the one before.
    m_customEquations = handler.defaultEquations();
    m_customPath.clear();
    m_customTextAreas.clear();
    const auto readChild = [&] {
        if (isElement("a:avLst")) {
            m_customEquations += handler.handle_avLst(this);
        } else if (isElement("a:gdLst")) {
            m_customEquations += handler.handle_gdLst(this);
        } else if (isElement("a:pathLst")) {
            m_customPath = handler.handle_pathLst(this);
        } else if (isElement("a:rect")) {
            m_customTextAreas = handler.handle_rect(this);
        }
    };
    const Status status = readElement("a:custGeom", readChild);
    // Asked for only now, when the children, and with them the paths, have been handled.
    m_customEquations += handler.pathEquationsCreated();
    // After an error the name stays as it was, so a half-read geometry isn't selected here.
    if (status == VyFilter::StatusOk)
        m_presetShape = QStringLiteral("custom");
    return status;
}

bool DrawingMLReader::isLine() const
{
    // Flow charts have "connectors" that are circles.
    return m_presetShape == "line" || m_presetShape.startsWith("straightConnector") || !connectorType().isEmpty();
}

QString DrawingMLReader::connectorType() const
{
    // Straight connectors give an empty string too, though isLine() counts them as lines by their
    // name.
    return m_presetShape.startsWith("bentConnector")  ? QStringLiteral("standard")
        : m_presetShape.startsWith("curvedConnector") ? QStringLiteral("curve")
                                                      : QString();
}

bool DrawingMLReader::hasConvertiblePresetGeometry() const
{
    // "custom" passes this test as well, so both kinds of geometry reach the writer.
    return !m_presetShape.isEmpty() && m_presetShape != "rect" && !isLine();
}

void DrawingMLReader::writeEnhancedGeometryElement()
{
    const bool isCustom = m_presetShape == "custom";
    const RevaZivImport &shapes = *m_context->import;
    const QString path = isCustom ? m_customPath : shapes.presetShapePaths().value(m_presetShape);
    QString textAreas = isCustom ? m_customTextAreas : shapes.presetShapeTextAreas().value(m_presetShape);
    // A text area of its own replaces that of the geometry. The values are left, top, right and
    // bottom: an area at 10, 20 that is 100 wide and 50 high becomes "10 20 110 70".
    if (!m_textArea.isNull())
        textAreas = QStringLiteral("%1 %2 %3 %4").arg(m_textArea.x()).arg(m_textArea.y()).arg(m_textArea.x() + m_textArea.width()).arg(m_textArea.y() + m_textArea.height());
    QString equations = isCustom ? m_customEquations : adjusted(shapes.presetShapeEquations().value(m_presetShape));
    // This may add equations, so it has to come before they are written.
    if (directionTurn() != 0 && m_textRot == 0)
        turnTextAreas(textAreas, equations);

    m_bodyWriter->startElement("draw:enhanced-geometry");
    m_bodyWriter->addAttribute("svg:viewBox", QStringLiteral("0 0 %1 %2").arg(m_svgWidth).arg(m_svgHeight));
    if (m_flipV)
        m_bodyWriter->addAttribute("draw:mirror-vertical", "true");
    if (m_flipH)
        m_bodyWriter->addAttribute("draw:mirror-horizontal", "true");
    // The sign changes on the way out: a turn of 90 degrees is written as -90, and no turn at all
    // needs no attribute.
    if (const int turn = m_textRot + directionTurn())
        m_bodyWriter->addAttribute("draw:text-rotate-angle", QString::number(-turn / qreal(degree)));
    QString plainPath = path; // the standard has no lighter and darker faces
    for (const char *shade : {" H ", " I ", " J ", " K "})
        plainPath.replace(QLatin1String(shade), QLatin1String(" "));
    m_bodyWriter->addAttribute("draw:enhanced-path", plainPath);
    if (plainPath != path) {
        m_bodyWriter->addAttribute("draw:type", "non-primitive"); // only of these readers shade the faces
        m_bodyWriter->addAttribute("xmlns:drawooo", "http://openoffice.org/2010/draw");
        m_bodyWriter->addAttribute("drawooo:enhanced-path", path);
    }
    if (!textAreas.isEmpty())
        m_bodyWriter->addAttribute("draw:text-areas", textAreas);
    // The equations are ready-made elements and go in after the last attribute, since a start tag
    // can't take more once it has content.
    m_bodyWriter->addCompleteElement(equations);
    m_bodyWriter->endElement();
}

/// Readers break the lines first and turn them then, around the middle.
void DrawingMLReader::turnTextAreas(QString &textAreas, QString &equations)
{
    // Anything but exactly one area of four values stays unturned.
    const QStringList sides = textAreas.split(' ', Qt::SkipEmptyParts);
    if (sides.size() != 4)
        return;
    // Width and height change places around the same middle. For "0 0 200 100" the formulas give
    // 50, -50, 150 and 150, which is 100 wide and 200 high around 100, 50.
    constexpr const char *formulas[] = {"(%1+%3-%4+%2)/2", "(%2+%4-%3+%1)/2", "(%1+%3+%4-%2)/2", "(%2+%4+%3-%1)/2"};
    QStringList turned;
    for (const char *formula : formulas) {
        const QString name = QStringLiteral("turned%1").arg(turned.size());
        // The sides may themselves refer to equations, so the sums are left to the reader of the
        // file instead of being worked out here.
        equations += QStringLiteral("<draw:equation draw:name=\"%1\" draw:formula=\"%2\"/>").arg(name, QString::fromLatin1(formula).arg(sides[0], sides[1], sides[2], sides[3]));
        turned << '?' + name;
    }
    textAreas = turned.join(' ');
}

/// Puts the shape's own values into the equations that it may change.
QString DrawingMLReader::adjusted(QString equations) const
{
    for (auto value = m_adjustValues.begin(); value != m_adjustValues.end(); ++value) {
        bool isNumber = false;
        value->toDouble(&isNumber);
        // This relies on the name standing right before the formula, one space apart, in the
        // preset's equations.
        const QString start = "draw:name=\"" + value.key() + "\" draw:formula=\"";
        const int found = equations.indexOf(start), formula = found + start.size(), end = equations.indexOf('"', formula);
        // With an adjust value of 25000 the formula "50000" becomes "25000". A name that the
        // preset lacks changes nothing.
        if (isNumber && found >= 0 && end > 0)
            equations.replace(formula, end - formula, *value);
    }
    return equations;
}
}
