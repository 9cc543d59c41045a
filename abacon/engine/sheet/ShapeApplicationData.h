// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <VyShapeApplicationData.h>

#include <QPoint>
#include <QPointF>
#include <QRectF>
#include <QSizeF>

namespace Orvanta::Abacon
{
/// What the engine knows of a shape on a sheet.
class ABACONODF_EXPORT ShapeApplicationData : public VyShapeApplicationData
{
public:
    /// An anchored shape moves along with the cells under it.
    bool isAnchoredToCell() const { return m_anchoredToCell; }
    void setAnchoredToCell(bool on) { m_anchoredToCell = on; }

    /// The anchor as the file has it. While the shape has not moved, it is written back like this: working it out
    /// anew would give the neighbouring cell for a shape on a border, and an end cell to shapes that had none.
    struct Anchor {
        QPoint startCell; // (0, 0): none
        QPointF offset;
        QSizeF size;
        QPoint endCell; // (0, 0): none
        QPointF endPoint;
        QRectF box; // where that put the shape
        bool isHidden = false; // with its cell
    };
    const Anchor &loadedAnchor() const { return m_loadedAnchor; }
    void setLoadedAnchor(const Anchor &anchor) { m_loadedAnchor = anchor; }

    /// Its cell while the column or row is hidden, as long as the shape stands where that has put it: there it lies on the next cell.
    struct HiddenCell {
        QPoint cell; // (0, 0): none
        QPointF shapePosition;
    };
    const HiddenCell &hiddenCell() const { return m_hiddenCell; }
    void setHiddenCell(const HiddenCell &cell) { m_hiddenCell = cell; }

    /// Where the shape lay among those of its sheet when it was taken off, for the way back; else -1.
    int formerPlace() const { return m_formerPlace; }
    void setFormerPlace(int place) { m_formerPlace = place; }

private:
    bool m_anchoredToCell = true;
    int m_formerPlace = -1;
    Anchor m_loadedAnchor;
    HiddenCell m_hiddenCell;
};
}
