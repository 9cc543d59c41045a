// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LayoutDialog.h"

#include "CarryOut.h"
#include "CellFormatPageBorder.h"
#include "CellFormatPageFloat.h"
#include "CellFormatPageFont.h"
#include "CellFormatPagePattern.h"
#include "CellFormatPagePosition.h"
#include "CellFormatPageProtection.h"
#include "DefaultSizesCommand.h"
#include "Dialog.h"
#include "GeneralTab.h"
#include "LineRuns.h"
#include "MergeCommand.h"
#include "Selection.h"
#include "StyleCommand.h"

#include <Cell.h>
#include <CellStorage.h>
#include <CustomStyle.h>
#include <Map.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <StyleManager.h>
#include <SubStyle.h>

#include <VyCanvasBase.h>
#include <VyUnit.h>

#include <KLocalizedString>

#include <QPushButton>
#include <QTabBar>

using namespace Orvanta::Abacon;

CellFormatDialog::CellFormatDialog(QWidget *parent, Selection *selection)
    : KPageDialog(parent)
    , m_selection(selection)
    , m_sheet(selection->activeSheet())
{
    gatherGeometry();
    gatherLook();
    gatherBorders();
    buildPages();
}

CellFormatDialog::CellFormatDialog(QWidget *parent, Selection *selection, CustomStyle *style, StyleManager *manager)
    : KPageDialog(parent)
    , m_selection(selection)
    , m_sheet(selection->activeSheet())
    , m_customStyle(style)
    , m_styleManager(manager)
    , m_look(lookOfStyle())
    , m_columnWidth(map()->defaultColumnFormat()->width())
    , m_rowHeight(map()->defaultRowFormat()->height())
{
    gatherBordersOfStyle();
    buildPages();
}

/// With all that it inherits
Style CellFormatDialog::lookOfStyle() const
{
    Style look = m_styleManager->inheritedStyle(m_customStyle->parentName());
    look.merge(*m_customStyle);
    return look;
}

Map *CellFormatDialog::map() const
{
    return m_sheet->map();
}

VyUnit CellFormatDialog::unit() const
{
    return m_selection->canvas() ? m_selection->canvas()->unit() : VyUnit();
}

void CellFormatDialog::setAcceptable(bool on)
{
    button(QDialogButtonBox::Ok)->setEnabled(on);
}

void CellFormatDialog::gatherGeometry()
{
    const Region marked = m_selection->marked();
    m_range = marked.lastRange();
    m_hasWholeRows = marked.isRowSelected();
    m_hasWholeColumns = marked.isColumnSelected();

    const Cell first(m_sheet, m_range.topLeft());
    const QRect merged(m_range.topLeft(), QSize(first.mergedXCells() + 1, first.mergedYCells() + 1));
    m_isMerged = first.doesMergeCells() && merged.contains(m_range);
    m_isMergeable = (m_isMerged || m_range.size() != QSize(1, 1)) && !m_hasWholeRows && !m_hasWholeColumns;

    for (int column = m_range.left(); column <= m_range.right() && !m_hasWholeRows; ++column)
        m_columnWidth = std::max(m_columnWidth, m_sheet->columnFormat(column)->width());
    for (int row = m_range.top(), last = 0; row <= m_range.bottom() && !m_hasWholeColumns; row = last + 1)
        m_rowHeight = std::max(m_rowHeight, m_sheet->rowFormats()->rowHeight(row, &last));
}

void CellFormatDialog::gatherLook()
{
    const Cell first(m_sheet, m_range.topLeft());
    m_look = first.style();
    m_value = first.value();
    for (const QRect &rect : m_selection->marked().rects()) {
        const Style common = m_sheet->cellStorage()->style(rect);
        m_mixed |= m_look.difference(common) | common.difference(m_look);
    }
}

void CellFormatDialog::gatherBorders()
{
    const CellStorage *const cells = m_sheet->cellStorage();
    const auto compare = [&](Border side, const QPen &pen) {
        const QPen &shown = border(side).pen;
        if (shown.style() != pen.style() || shown.width() != pen.width() || shown.color() != pen.color())
            m_borders[side].isMixed = true;
    };
    const auto styleAt = [&](int column, int row) { return Cell(m_sheet, column, row).masterCell().style(); };

    const Style first = m_look;
    const Style topRight = styleAt(m_range.right(), m_range.top());
    const Style bottomLeft = styleAt(m_range.left(), m_range.bottom());
    m_borders[Top].pen = first.topBorderPen();
    m_borders[Left].pen = first.leftBorderPen();
    m_borders[Right].pen = topRight.rightBorderPen();
    m_borders[Bottom].pen = bottomLeft.bottomBorderPen();
    m_borders[InnerVertical].pen = topRight.leftBorderPen();
    m_borders[InnerHorizontal].pen = bottomLeft.topBorderPen();
    m_borders[FallDiagonal].pen = first.fallDiagonalPen();
    m_borders[GoUpDiagonal].pen = first.goUpDiagonalPen();

    for (const QRect &rect : m_selection->marked().rects()) {
        compare(Left, cells->style(QRect(rect.left(), rect.top(), 1, rect.height())).leftBorderPen());
        compare(Right, cells->style(QRect(rect.right(), rect.top(), 1, rect.height())).rightBorderPen());
        compare(Top, cells->style(QRect(rect.left(), rect.top(), rect.width(), 1)).topBorderPen());
        compare(Bottom, cells->style(QRect(rect.left(), rect.bottom(), rect.width(), 1)).bottomBorderPen());
        if (rect.width() > 1)
            compare(InnerVertical, cells->style(rect.adjusted(1, 0, 0, 0)).leftBorderPen());
        if (rect.height() > 1)
            compare(InnerHorizontal, cells->style(rect.adjusted(0, 1, 0, 0)).topBorderPen());
        const Style common = cells->style(rect);
        compare(FallDiagonal, common.fallDiagonalPen());
        compare(GoUpDiagonal, common.goUpDiagonalPen());
    }
}

void CellFormatDialog::gatherBordersOfStyle()
{
    for (const auto &[side, key] : ownBorders)
        m_borders[side].pen = m_look.pen(key);
}

void CellFormatDialog::buildPages()
{
    setObjectName("CellFormatDialog");
    setWindowTitle(i18n("Cell Format"));
    setStandardButtons(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    setFaceType(KPageDialog::Tabbed);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);

    if (m_customStyle) {
        m_general = new GeneralTab(this);
        addPage(m_general, i18n("&General"));
    }
    buildFormatPages();
    QWidget *const firstPage = m_general ? static_cast<QWidget *>(m_general) : m_pages.first();
    firstPage->setFocus();

    constexpr int margins = 40;
    const int tabs = findChild<QTabBar *>()->sizeHint().width() + margins; // or some are hidden
    setMinimumWidth(std::max({600, tabs, minimumSizeHint().width()}));
}

void CellFormatDialog::buildFormatPages()
{
    const auto add = [this](FormatPage *page, const QString &title) {
        m_items.append(addPage(page, title));
        m_pages.append(page);
    };
    add(new CellFormatPageFloat(this), i18n("&Data Format"));
    add(new CellFormatPageFont(this), i18n("&Font"));
    add(m_position = new CellFormatPagePosition(this), i18n("&Position"));
    add(m_border = new CellFormatPageBorder(this), i18n("&Border"));
    add(new CellFormatPagePattern(this), i18n("Back&ground"));
    add(new CellFormatPageProtection(this), i18n("&Cell Protection"));
}

void CellFormatDialog::followParent()
{
    for (const FormatPage *page : qAsConst(m_pages))
        page->writeTo(m_chosen);
    m_look = lookOfStyle();
    m_look.merge(m_chosen);
    gatherBordersOfStyle();
    m_pages.clear();
    while (!m_items.isEmpty())
        removePage(m_items.takeLast()); // deletes the page, too
    buildFormatPages();
}

void CellFormatDialog::accept()
{
    if (m_customStyle)
        applyToStyle();
    else if (!applyToCells())
        return;
    KPageDialog::accept();
}

/// False if the cells may not change so.
bool CellFormatDialog::applyToCells()
{
    auto group = std::make_unique<VyUndoCommand>();
    group->setText(i18nc("(qtundo-format)", "Change Format"));
    const Region marked = m_selection->marked();

    if (m_position->mergeCellsChecked() != m_isMerged) {
        auto *const merge = new MergeCommand(group.get());
        merge->setReverse(m_isMerged);
        merge->setSelection(m_selection);
        merge->workOn(marked);
    }

    Style changes;
    for (const FormatPage *page : qAsConst(m_pages))
        page->writeTo(changes);
    auto *const look = new StyleCommand(group.get());
    look->setStyle(changes);
    m_border->writeInnerLines(*look);
    look->workOn(marked);

    if (int(m_position->chosenRowHeight()) != int(m_rowHeight))
        sizing(Qt::Vertical, m_position->chosenRowHeight(), group.get())->workOn(marked);
    if (int(m_position->chosenColumnWidth()) != int(m_columnWidth))
        sizing(Qt::Horizontal, m_position->chosenColumnWidth(), group.get())->workOn(marked);
    const bool changesSomething = group->childCount() > 1 || !look->changesNothing();
    return !changesSomething || carryOut(std::move(group), m_selection->activeSheet()->map());
}

void CellFormatDialog::applyToStyle()
{
    m_general->apply();
    Style changes = m_chosen;
    for (const FormatPage *page : qAsConst(m_pages))
        page->writeTo(changes);
    // What it inherits, by now perhaps from another one, must go on coming from there.
    const QList<SharedSubStyle> own = (changes - lookOfStyle()).subStyles();
    for (const SharedSubStyle &subStyle : own)
        m_customStyle->insertSubStyle(subStyle);

    if (m_customStyle != m_styleManager->defaultStyle())
        return;
    const auto size = [](double chosen, double present) { return int(chosen) == int(present) ? present : chosen; };
    const QSizeF sizes(size(m_position->chosenColumnWidth(), m_columnWidth), size(m_position->chosenRowHeight(), m_rowHeight));
    if (sizes != QSizeF(m_columnWidth, m_rowHeight))
        carryOut(std::unique_ptr<VyUndoCommand>(new DefaultSizesCommand(map(), sizes)), map());
}
