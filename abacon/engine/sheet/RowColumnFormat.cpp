// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RowColumnFormat.h"

#include "CellStorage.h"
#include "ColumnCluster.h"
#include "Global.h"
#include "Map.h"
#include "Region.h"
#include "RowFormatStorage.h"
#include "Sheet.h"
#include "SheetPrint.h"
#include "Style.h"
#include "StyleManager.h"
#include "StyleStorage.h"

#include <VyXmlElement.h>

#include <QDebug>
#include <QDomDocument>

#include <cmath>

using namespace Orvanta::Abacon;

/// How columns and rows stand in the native format.
struct Orvanta::Abacon::LineElement {
    const char *name; // also of the attribute with the number
    const char *size;
    int last;
    QRect (*cells)(int line);
    Style (StyleStorage::*look)(int line) const; ///< of the line itself, whatever its cells say
};

namespace
{
const LineElement columnElement{"column", "width", lastColumn, [](int column) { return QRect(column, 1, 1, lastRow); }, &StyleStorage::columnStyle};
const LineElement rowElement{"row", "height", lastRow, [](int row) { return QRect(1, row, lastColumn, 1); }, &StyleStorage::rowStyle};

/// Sizes of the first version of the format are millimetres.
bool readSize(const VyXmlElement &element, const char *attribute, int syntaxVersion, double *size)
{
    bool ok;
    const double stored = element.attribute(attribute).toDouble(&ok);
    if (!ok || !std::isfinite(stored) || stored < 0) {
        qWarning() << element.tagName() << "has no usable size:" << element.attribute(attribute);
        return false;
    }
    *size = syntaxVersion < 1 ? std::floor(stored * pointsPerMillimetre + 0.5) : stored;
    return true;
}
}

QDomElement LineFormat::save(QDomDocument &doc, const LineElement &names, int offset) const
{
    QDomElement element = doc.createElement(names.name);
    element.setAttribute(names.size, m_size);
    element.setAttribute(names.name, m_index - offset);
    if (m_hidden)
        element.setAttribute("hide", 1);
    if (m_pageBreak)
        element.setAttribute("break", 1);

    const Style style = (m_sheet->styleStorage()->*names.look)(m_index);
    if (!style.isEmpty()) {
        QDomElement format = doc.createElement("format");
        style.saveXML(doc, format, m_sheet->map()->styleManager());
        element.appendChild(format);
    }
    return element;
}

bool LineFormat::load(const VyXmlElement &element, const LineElement &names, int offset)
{
    const Map *map = m_sheet->map();
    bool ok;
    m_index = element.attribute(names.name).toInt(&ok) + offset;
    if (!ok || m_index < 1 || m_index > names.last) {
        qWarning() << names.name << "out of range:" << element.attribute(names.name);
        return false;
    }
    if (element.hasAttribute(names.size) && !readSize(element, names.size, map->syntaxVersion(), &m_size))
        return false;
    if (element.hasAttribute("hide")) {
        m_hidden = element.attribute("hide").toInt(&ok) != 0;
        if (!ok)
            return false;
    }

    m_pageBreak = element.attribute("break") == "1";

    const VyXmlElement format = element.firstChildElement("format");
    if (format.isNull())
        return true;
    Style style;
    if (!style.loadXML(format))
        return false;
    m_sheet->cellStorage()->setStyle(Region(names.cells(m_index), m_sheet), style);
    return true;
}

ColumnFormat *ColumnFormat::next() const
{
    return m_sheet ? m_sheet->columnFormats()->next(column()) : nullptr;
}

void ColumnFormat::setWidth(double width)
{
    if (width == m_size || width < 0 || !std::isfinite(width))
        return;
    const double before = visibleWidth();
    m_size = width;
    visibleWidthChanged(before);
}

void ColumnFormat::setHidden(bool on)
{
    const double before = visibleWidth();
    m_hidden = on;
    visibleWidthChanged(before);
}

void ColumnFormat::setFiltered(bool on)
{
    const double before = visibleWidth();
    m_filtered = on;
    visibleWidthChanged(before);
}

void ColumnFormat::visibleWidthChanged(double before)
{
    if (!m_sheet || m_sheet->columnFormats()->lookup(column()) != this)
        return;
    m_sheet->columnFormats()->widthsChanged();
    if (visibleWidth() != before)
        m_sheet->adjustDocumentWidth(visibleWidth() - before);
    m_sheet->print()->updateHorizontalPageParameters(column());
}

QDomElement ColumnFormat::save(QDomDocument &doc, int xOffset) const
{
    return LineFormat::save(doc, columnElement, xOffset);
}

bool ColumnFormat::load(const VyXmlElement &column, int xOffset)
{
    return LineFormat::load(column, columnElement, xOffset);
}

RowFormat::RowFormat(const RowFormatStorage *rows, int row)
{
    m_sheet = rows->sheet();
    m_index = row;
    m_size = rows->rowHeight(row);
    m_hidden = rows->isHidden(row);
    m_filtered = rows->isFiltered(row);
    m_pageBreak = rows->hasPageBreak(row);
}

QDomElement RowFormat::save(QDomDocument &doc, int yOffset) const
{
    return LineFormat::save(doc, rowElement, yOffset);
}

bool RowFormat::load(const VyXmlElement &row, int yOffset)
{
    return LineFormat::load(row, rowElement, yOffset);
}
