// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QMap>
#include <QPoint>
#include <QPointF>

namespace Orvanta::Abacon
{
class Sheet;

/// What a file says about the views, and is to say when it is saved.
class LoadingInfo
{
public:
    Sheet *initialActiveSheet() const { return m_initialActiveSheet; }
    void setInitialActiveSheet(Sheet *sheet) { m_initialActiveSheet = sheet; }

    const QMap<Sheet *, QPoint> &cursorPositions() const { return m_cursorPositions; }
    void setCursorPosition(Sheet *sheet, const QPoint &position) { m_cursorPositions.insert(sheet, position); }

    const QMap<Sheet *, QPointF> &scrollingOffsets() const { return m_scrollingOffsets; }
    void setScrollingOffset(Sheet *sheet, const QPointF &offset) { m_scrollingOffsets.insert(sheet, offset); }

    bool loadTemplate() const { return m_loadTemplate; }
    void setLoadTemplate(bool on) { m_loadTemplate = on; }

    /// Whether rows of which the file says nothing are as high as their texts need.
    bool fitsRows() const { return m_fitsRows; }
    void setFitsRows(bool on) { m_fitsRows = on; }

    /// Nothing here may outlive the sheet it speaks of.
    void forget(Sheet *sheet);

private:
    Sheet *m_initialActiveSheet = nullptr;
    QMap<Sheet *, QPoint> m_cursorPositions;
    QMap<Sheet *, QPointF> m_scrollingOffsets;
    bool m_loadTemplate = false;
    bool m_fitsRows = false;
};

inline void LoadingInfo::forget(Sheet *sheet)
{
    if (m_initialActiveSheet == sheet)
        m_initialActiveSheet = nullptr;
    m_cursorPositions.remove(sheet);
    m_scrollingOffsets.remove(sheet);
}
}
