// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <Style.h>
#include <Value.h>

#include <KPageDialog>

#include <QPen>
#include <QRect>
#include <QSet>

#include <array>
#include <utility>

class VyUnit;

namespace Orvanta::Abacon
{
class CellFormatPageBorder;
class CellFormatPagePosition;
class CustomStyle;
class FormatPage;
class GeneralTab;
class Map;
class Selection;
class Sheet;
class StyleManager;

/**
 * Sets everything about the look of the selected cells, or of a named style.
 *
 * The pages show the look of one cell, the first of the last range. Where others differ, that is marked; what the
 * user leaves alone stays as it is in each cell.
 */
class ABACONCOMMON_EXPORT CellFormatDialog : public KPageDialog
{
    Q_OBJECT
public:
    enum Border {
        Top,
        Bottom,
        Left,
        Right,
        InnerVertical,
        InnerHorizontal,
        FallDiagonal,
        GoUpDiagonal,
        BorderCount,
    };
    /// Those that each cell has, as styles name them.
    static constexpr std::pair<Border, Style::Key> ownBorders[] = {
        {Top, Style::TopPen},
        {Bottom, Style::BottomPen},
        {Left, Style::LeftPen},
        {Right, Style::RightPen},
        {FallDiagonal, Style::FallDiagonalPen},
        {GoUpDiagonal, Style::GoUpDiagonalPen},
    };
    struct BorderRecord {
        QPen pen = Qt::NoPen;
        bool isMixed = false;
    };

    CellFormatDialog(QWidget *parent, Selection *selection);
    CellFormatDialog(QWidget *parent, Selection *selection, CustomStyle *style, StyleManager *manager);

    Sheet *sheet() const { return m_sheet; }
    Map *map() const;
    VyUnit unit() const;
    CustomStyle *customStyle() const { return m_customStyle; } ///< null for cells
    StyleManager *styleManager() const { return m_styleManager; }

    const Style &look() const { return m_look; }
    bool isMixed(Style::Key key) const { return m_mixed.contains(key); }
    const BorderRecord &border(Border side) const { return m_borders[std::size_t(side)]; }
    const Value &value() const { return m_value; }

    bool isOneColumn() const { return m_range.width() == 1; }
    bool isOneRow() const { return m_range.height() == 1; }
    bool isMerged() const { return m_isMerged; }
    bool isMergeable() const { return m_isMergeable; }
    bool hasWholeRows() const { return m_hasWholeRows; }
    bool hasWholeColumns() const { return m_hasWholeColumns; }
    double columnWidth() const { return m_columnWidth; } ///< the widest
    double rowHeight() const { return m_rowHeight; } ///< the highest

    void setAcceptable(bool on);
    /// Shows what the style inherits by now, under what has been chosen here.
    void followParent();

public Q_SLOTS:
    void accept() override;

private:
    void gatherGeometry();
    void gatherLook();
    void gatherBorders();
    void gatherBordersOfStyle();
    Style lookOfStyle() const;
    void buildPages();
    void buildFormatPages();
    bool applyToCells();
    void applyToStyle();

    Selection *const m_selection;
    Sheet *const m_sheet;
    CustomStyle *const m_customStyle = nullptr;
    StyleManager *const m_styleManager = nullptr;

    Style m_look;
    Style m_chosen; ///< on pages that had to be built anew
    QSet<Style::Key> m_mixed;
    std::array<BorderRecord, BorderCount> m_borders;
    Value m_value;
    QRect m_range{1, 1, 1, 1};
    bool m_isMerged = false;
    bool m_isMergeable = false;
    bool m_hasWholeRows = false;
    bool m_hasWholeColumns = false;
    double m_columnWidth = 0;
    double m_rowHeight = 0;

    GeneralTab *m_general = nullptr;
    CellFormatPagePosition *m_position = nullptr;
    CellFormatPageBorder *m_border = nullptr;
    QList<FormatPage *> m_pages;
    QList<KPageWidgetItem *> m_items; ///< that show them
};
}
