// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>
#include <QStringList>
#include <QVector>

class ORODocument;
class OROPrimitive;
class OROSection;

/// How a rendered report becomes a table: its sections are rows, and what stands in them cells.
namespace ReportTable
{
struct Cell {
    /// The first one of the cell: says how it looks, and is the picture of a cell without text.
    const OROPrimitive *primitive;
    bool isText;
    /// From the top. Several boxes in the same column are one cell.
    QStringList lines;
};

/// Pages have no place in a table: only the first header of all and a footer at the very end are rows, if they are wanted.
QVector<OROSection *> rows(const ORODocument &document, bool withPageSections);

/// From left to right. With `byPlace`, only boxes that stand exactly at the same place are one cell.
QVector<Cell> cells(OROSection &section, bool byPlace = false);

/// On a dark section it is usually a light one.
QColor textColor(const Cell &cell);
}
