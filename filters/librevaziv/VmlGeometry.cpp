// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VmlReader.h"
#include "VmlValues.h"

namespace REVAZIV
{
// Reads the outline of a VML shape into m_currentVmlProperties: adjust values, coordinate space,
// path, formulas and text area. Attributes of the shape itself come through handlePathValues,
// those of its child elements through read_path and read_formulas. An attribute that is left out
// keeps the earlier value, so a path in read_path replaces the one the shape had. Paths and text
// areas name formulas as ?f0 and adjust values as $0, so the order of both lists matters.
void VmlReader::handlePathValues(const QXmlStreamAttributes &attributes)
{
    VmlShapePropertySet &shape = m_currentVmlProperties;
    const QString adjustments = attributeValueString(attributes, "adj"), path = attributeValueString(attributes, "path");
    const QStringList size = attributeValueString(attributes, "coordsize").split(',');
    if (!adjustments.isEmpty()) {
        const QStringList given = adjustments.split(',');
        QStringList values = shape.modifiers.split(' ', Qt::SkipEmptyParts); // what is left out stays as the shape's type has it, else 0
        for (int i = 0; i < given.size(); ++i) {
            if (i >= values.size())
                values << QString::number(given[i].toDouble(), 'g', 12);
            else if (!given[i].trimmed().isEmpty())
                values[i] = QString::number(given[i].toDouble(), 'g', 12);
        }
        shape.modifiers = values.join(' ');
    }
    if (size.size() == 2) {
        // A zero, negative or unreadable extent becomes 1000, so "0,0" gives the view box "0 0
        // 1000 1000", which has no empty side.
        const auto extent = [&](int i) { return size[i].toInt() > 0 ? size[i].toInt() : 1000; };
        shape.viewBox = QStringLiteral("0 0 %1 %2").arg(extent(0)).arg(extent(1));
    }
    if (!path.isEmpty()) {
        // The conversion numbers its extra equations from 1 again, so those of the former path
        // would clash with the new ones.
        shape.extraEquations.clear();
        shape.enhancedPath = Vml::enhancedPath(path, shape.extraEquations);
    }
}

DrawingMLReader::Status VmlReader::read_path()
{
    VmlShapePropertySet &shape = m_currentVmlProperties;
    const auto given = [this](const char *name) { return attributeValueString(attributes(), name); };
    if (Vml::isFalse(given("shadowok")))
        shape.shadowed = false;
    if (Vml::isFalse(given("fillok")))
        shape.filled = false;
    if (Vml::isFalse(given("strokeok")))
        shape.stroked = false;
    if (!given("v").isEmpty()) {
        shape.extraEquations.clear();
        shape.enhancedPath = Vml::enhancedPath(given("v"), shape.extraEquations);
    }
    const QStringList area = given("textboxrect").section(';', 0, 0).split(',');
    if (area.size() == 4) {
        QStringList sides;
        for (const QString &side : area)
            sides << Vml::operand(side.trimmed());
        shape.textArea = sides.join(' ');
    }
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_formulas()
{
    QString &equations = m_currentVmlProperties.equations;
    // Counts the v:f elements in order, including one whose formula is unknown: "@2" in a path has
    // to find the third as f2.
    int number = 0;
    equations.clear();
    const auto readChild = [&] {
        if (isElement("v:f"))
            equations += Vml::equation(QStringLiteral("f%1").arg(number++), Vml::formula(attributeValueString(attributes(), "eqn")));
    };
    return readElement("v:formulas", readChild);
}
}
