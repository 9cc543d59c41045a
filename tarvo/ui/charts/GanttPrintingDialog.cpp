// SPDX-License-Identifier: LGPL-2.0-or-later
#include "GanttPrintingDialog.h"

#include "DateTimeGrid.h"
#include "GanttRowsModel.h"
#include "GanttTreeView.h"
#include "GanttViewBase.h"
#include "ItemModelBase.h"

#include <KGanttConstraint>
#include <KGanttStyleOptionGanttItem>
#include <QPainter>
#include <QPrinter>

namespace Mondrel
{
namespace
{
// Prints a Gantt chart over several sheets, painting it anew with the chart's own delegate instead
// of copying the screen. The constructor takes down the tree's open rows and the time they span.
// From these sheets() works out the scale, the day width and the sheets to print, and does so
// again when the paper's size changes. It also sets the day width of m_grid, so it has to run
// before a page is painted. printPage() then moves the painter into the whole chart's coordinates,
// in which barRect() places bars and arrows alike.
constexpr double lowestRow = 4, highestRow = 6.5; // mm
constexpr double namesWidth = 200; // in the chart's pixels
constexpr double indentation = 12;
constexpr double roomForNames = 160; // behind the last bar

// Counts the ancestors: 0 for a top-level row, 2 for a grandchild, which printNames() indents by
// 24 pixels.
int levelOf(const QModelIndex &index)
{
    int level = 0;
    for (QModelIndex parent = index.parent(); parent.isValid(); parent = parent.parent())
        ++level;
    return level;
}
}

GanttPrintingDialog::GanttPrintingDialog(ViewBase *view, const GanttViewBase &chart)
    : PrintingDialog(view)
    , m_chart(chart)
    , m_rows(std::make_unique<GanttRowsModel>())
    , m_grid(std::make_unique<DateTimeGrid>())
    , m_rowHeight(chart.treeView()->rowHeight())
    , m_headerHeight(2.4 * m_rowHeight)
{
    const GanttTreeView &tree = *chart.treeView();
    QVector<QPersistentModelIndex> rows;
    // indexBelow() passes over closed branches, so what is folded away on screen is missing on
    // paper too. m_places leads from a tree index back to its row number.
    for (QModelIndex row = tree.model()->index(0, 0); row.isValid(); row = tree.indexBelow(row)) {
        m_places.insert(row, rows.count());
        rows.append(row);
    }
    m_rows->setRows(rows);

    for (const QPersistentModelIndex &row : qAsConst(rows)) {
        const QDateTime start = row.data(Role::StartTime).toDateTime();
        const QDateTime end = row.data(Role::EndTime).toDateTime();
        if (!start.isValid() || !end.isValid())
            continue;
        m_start = m_start.isValid() ? qMin(m_start, start) : start;
        m_end = m_end.isValid() ? qMax(m_end, end) : end;
    }
    // Beginning at midnight makes the first day a whole one. Without a dated row the grid begins
    // today, so layOut() still has a valid start.
    m_grid->setStartDateTime((m_start.isValid() ? m_start : QDateTime::currentDateTime()).date().startOfDay());
    m_grid->setDaysOff(chart.timeGrid()->daysOff());
}

// Stands here because the header merely declares the row model and the grid, and unique_ptr needs
// their full types to delete them.
GanttPrintingDialog::~GanttPrintingDialog() = default;

const GanttPrintingDialog::Sheets &GanttPrintingDialog::sheets() const
{
    // The layout is kept until the paper's size changes. As m_paper is set first, withBars() has
    // to be handed its sheets: calling sheets() from within layOut() would answer the old ones.
    if (m_paper != paper().size()) {
        m_paper = paper().size();
        m_sheets = layOut();
    }
    return m_sheets;
}

GanttPrintingDialog::Sheets GanttPrintingDialog::layOut() const
{
    auto *self = const_cast<GanttPrintingDialog *>(this);
    const double pixelsPerMm = self->printer().resolution() / 25.4;
    const int rows = qMax(1, m_rows->rowCount());
    const double whole = paper().height() / (rows + m_headerHeight / m_rowHeight); // if all rows went on one sheet
    Sheets sheets;
    // Rows are sized to fill one sheet as long as they stay between 4 and 6.5 mm. At 300 dpi that
    // is 47 to 77 printer pixels: 40 rows on a height of 3000 get 3000 / 42.4 = 71, while 100 rows
    // would get 29, are held at 47 and need more sheets.
    sheets.scale = qBound(lowestRow * pixelsPerMm, whole, highestRow * pixelsPerMm) / m_rowHeight;
    sheets.width = paper().width() / sheets.scale - namesWidth;
    sheets.height = paper().height() / sheets.scale - m_headerHeight;
    // The small addition makes up for rounding: 40 rows that just fit may come out as 39.9999, and
    // cutting that to 39 would cost a second sheet.
    sheets.rows = qMax(1, int(sheets.height / m_rowHeight + 0.001));

    // The days are as wide as it takes to fill the last sheet, or somewhat narrower than one with hardly anything on it.
    const double days = qMax(1.0, m_grid->startDateTime().secsTo(m_end) / 86400.0);
    const double wanted = days * m_chart.timeGrid()->dayWidth() + roomForNames;
    // Up to three quarters of a sheet is squeezed into the ones before it: 2.7 widths give 2
    // columns, 2.8 give 3.
    sheets.columns = qMax(1, int(std::ceil(wanted / sheets.width - 0.75)));
    m_grid->setDayWidth((sheets.columns * sheets.width - roomForNames) / days);
    // Has to follow setDayWidth(), since the bars' places depend on it.
    sheets.printed = withBars(sheets);
    return sheets;
}

QVector<QPoint> GanttPrintingDialog::withBars(const Sheets &sheets) const
{
    QVector<QPoint> printed;
    // The first pass runs even without rows, so an empty chart still has one page.
    for (int firstRow = 0; firstRow == 0 || firstRow < m_rows->rowCount(); firstRow += sheets.rows) {
        QVector<bool> hasBar(sheets.columns, false);
        for (int row = firstRow; row < qMin(firstRow + sheets.rows, m_rows->rowCount()); ++row) {
            const QPersistentModelIndex &task = m_rows->rows().at(row);
            // An open phase is known by its first child being among the rows. A closed one counts
            // with its own bar.
            if (m_places.contains(task.model()->index(0, 0, task)))
                continue; // a phase is where its tasks are
            const QRectF bar = barRect(row);
            // With -1 a row without a bar marks no column. The cap keeps the index in range for a
            // bar that m_end doesn't cover, such as one without an end.
            const int last = bar.isNull() ? -1 : qMin(int(bar.right() / sheets.width), sheets.columns - 1);
            for (int column = qMax(0, int(bar.left() / sheets.width)); column <= last; ++column)
                hasBar[column] = true;
        }
        if (!hasBar.contains(true))
            hasBar[0] = true; // for the names of its rows
        for (int column = 0; column < sheets.columns; ++column) {
            if (hasBar.at(column))
                printed.append({column, firstRow / sheets.rows});
        }
    }
    return printed;
}

int GanttPrintingDialog::lastPage() const
{
    return sheets().printed.count();
}

void GanttPrintingDialog::printPage(int page, QPainter &painter)
{
    const Sheets &sheets = this->sheets();
    const QPoint place = sheets.printed.value(page - 1);
    const int firstRow = place.y() * sheets.rows;
    const int lastRow = qMin(firstRow + sheets.rows, m_rows->rowCount()) - 1;
    const double left = place.x() * sheets.width;
    const double height = (lastRow - firstRow + 1) * m_rowHeight;

    painter.scale(sheets.scale, sheets.scale);
    QFont font = m_chart.font();
    font.setPixelSize(int(m_rowHeight * 0.65));
    painter.setFont(font);
    painter.save();
    painter.translate(0, m_headerHeight);
    printNames(painter, firstRow, lastRow);
    painter.restore();

    painter.translate(namesWidth, 0);
    painter.setClipRect(QRectF(0, 0, sheets.width, m_headerHeight + height));
    printTimes(painter, left, sheets.width);
    // From here on x and y are those of the whole chart. With rows of 20 pixels and 40 of them on
    // a sheet, row 40 lies at 800; it moves up by 800 and down by the header's 48, right below the
    // times.
    painter.translate(-left, m_headerHeight - firstRow * m_rowHeight);
    const QRectF scene(left, firstRow * m_rowHeight, sheets.width, height);
    painter.setClipRect(scene); // arrows come from other sheets
    m_grid->paintGrid(&painter, scene, scene, nullptr, nullptr);
    printArrows(painter, firstRow, lastRow);
    printBars(painter, firstRow, lastRow);
}

void GanttPrintingDialog::printTimes(QPainter &painter, double left, double width) const
{
    const double lineHeight = m_headerHeight / 2;
    double top = 0;
    for (const KGantt::DateTimeScaleFormatter *scale : {m_grid->userDefinedUpperScale(), m_grid->userDefinedLowerScale()}) {
        QDateTime begin = scale->currentRangeBegin(m_grid->mapToDateTime(left));
        while (m_grid->mapFromDateTime(begin) < left + width) {
            const QDateTime end = scale->nextRangeBegin(begin);
            const QRectF whole(m_grid->mapFromDateTime(begin) - left, top, m_grid->mapFromDateTime(end) - m_grid->mapFromDateTime(begin), lineHeight);
            const QRectF cell = whole & QRectF(0, top, width, lineHeight);
            painter.setPen(QPen(Qt::gray, 0.5));
            painter.drawRect(cell);
            painter.setPen(Qt::black);
            const QString text = scale->text(begin);
            // A cell cut off by the sheet's edge keeps its text if there is room for it; a whole
            // one gets it regardless.
            if (cell == whole || painter.fontMetrics().horizontalAdvance(text) < cell.width())
                painter.drawText(cell, Qt::AlignCenter, text);
            begin = end;
        }
        top += lineHeight;
    }
}

void GanttPrintingDialog::printNames(QPainter &painter, int firstRow, int lastRow) const
{
    for (int row = firstRow; row <= lastRow; ++row) {
        const double left = indentation * levelOf(m_rows->rows().at(row));
        const QRectF cell(left, (row - firstRow) * m_rowHeight, namesWidth - left - 4, m_rowHeight);
        const QString name = m_rows->index(row).data().toString();
        painter.drawText(cell, Qt::AlignVCenter, painter.fontMetrics().elidedText(name, Qt::ElideRight, int(cell.width())));
    }
    painter.setPen(QPen(Qt::gray, 0.5));
    painter.drawLine(QPointF(namesWidth, -m_headerHeight), QPointF(namesWidth, (lastRow - firstRow + 1) * m_rowHeight));
}

QRectF GanttPrintingDialog::barRect(int row) const
{
    const QModelIndex index = m_rows->index(row);
    const QDateTime start = index.data(KGantt::StartTimeRole).toDateTime();
    const QDateTime end = index.data(KGantt::EndTimeRole).toDateTime();
    // Type 0 is KGantt's TypeNone, a row without a bar. Callers test for the null rectangle.
    if (!start.isValid() || !index.data(KGantt::ItemTypeRole).toInt())
        return QRectF();
    const double left = m_grid->mapFromDateTime(start);
    const double right = m_grid->mapFromDateTime(end.isValid() ? end : start);
    // The bar takes the middle 60% of its row: row 3 of 20 pixels has it from 64 to 76. The least
    // width keeps a bar visible that starts and ends at the same time.
    return QRectF(left, (row + 0.2) * m_rowHeight, qMax(0.5, right - left), 0.6 * m_rowHeight);
}

void GanttPrintingDialog::printBars(QPainter &painter, int firstRow, int lastRow) const
{
    for (int row = firstRow; row <= lastRow; ++row) {
        KGantt::StyleOptionGanttItem option;
        option.itemRect = barRect(row);
        if (option.itemRect.isNull())
            continue;
        option.boundingRect = QRectF(option.itemRect.left(), row * m_rowHeight, option.itemRect.width() + roomForNames, m_rowHeight);
        option.grid = m_grid.get();
        option.palette.setColor(QPalette::Text, Qt::black);
        m_chart.ganttDelegate()->paintGanttItem(&painter, option, m_rows->index(row));
    }
}

void GanttPrintingDialog::printArrows(QPainter &painter, int firstRow, int lastRow) const
{
    if (!m_chart.ganttDelegate()->showRelations)
        return;
    for (int row = firstRow; row <= lastRow; ++row) {
        const auto links = m_chart.links(m_rows->rows().at(row));
        for (const GanttViewBase::Link &link : links) {
            const int from = m_places.value(link.from, -1);
            const int to = m_places.value(link.to, -1);
            // A link from row 12 to row 15 of one sheet is drawn at 12 and passed over at 15. If
            // it comes from row 5 on the sheet before, it is drawn at 15 and clipped at the edge.
            const bool drawnBefore = row == to && from >= firstRow && from <= lastRow; // it is a link of both
            if (from < 0 || to < 0 || drawnBefore || barRect(from).isNull() || barRect(to).isNull())
                continue;
            KGantt::Constraint arrow(m_rows->index(from), m_rows->index(to), KGantt::Constraint::TypeSoft, KGantt::Constraint::RelationType(link.type));
            if (link.critical && m_chart.ganttDelegate()->showCriticalPath)
                arrow.setData(KGantt::Constraint::ValidConstraintPen, QPen(Qt::red, 2));
            const bool fromStart = link.type == KGantt::Constraint::StartStart;
            const bool toFinish = link.type == KGantt::Constraint::FinishFinish;
            const QPointF start(fromStart ? barRect(from).left() : barRect(from).right(), barRect(from).center().y());
            const QPointF end(toFinish ? barRect(to).right() : barRect(to).left(), barRect(to).center().y());
            m_chart.ganttDelegate()->paintConstraintItem(&painter, QStyleOptionGraphicsItem(), start, end, arrow);
        }
    }
}
}
