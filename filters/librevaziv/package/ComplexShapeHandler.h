// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ShapeGeometry.h"

#include <QHash>

class QXmlStreamReader;

namespace REVAZIV
{
/**
 * Reads the parts of one custom geometry; every operation starts on its element and stops at the end of it.
 *
 * Equations come back as markup, ready to stand in the shape's geometry element.
 */
class ComplexShapeHandler
{
public:
    QString defaultEquations();
    QString handle_avLst(QXmlStreamReader *reader);
    QString handle_gdLst(QXmlStreamReader *reader);
    QString handle_pathLst(QXmlStreamReader *reader);
    QString handle_rect(QXmlStreamReader *reader);
    QString pathEquationsCreated();

private:
    QString readGuides(QXmlStreamReader *reader);

    ShapeGeometry m_geometry;
};

/// The outlines of the preset shapes, by name, in the form that the handler gives those of others.
struct PresetShapes {
    QHash<QString, QString> equations, paths, textAreas;

    static const PresetShapes &all();
};
}
