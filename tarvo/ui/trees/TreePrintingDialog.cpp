// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TreePrintingDialog.h"

#include "TreeViewBase.h"
#include "ViewBase.h"

#include <QFontMetricsF>
#include <QPainter>
#include <QPrinter>

namespace Mondrel
{
namespace
{
// In pixels of 96 to the inch
constexpr int fontHeight = 12;
constexpr double padding = 4, indentation = 12;
constexpr double widest = 260; // longer texts go on in the next line
constexpr double smallest = 0.75;
constexpr int measuredRows = 2000; // numbers of further rows are hardly longer

QFont bold(QFont font)
{
    font.setBold(true);
    return font;
}
}

TreePrintingDialog::TreePrintingDialog(ViewBase *view, const QList<const TreeViewBase *> &trees)
    : PrintingDialog(view)
    , m_model(*trees.first()->model())
    , m_font(view->font())
{
    m_font.setPixelSize(fontHeight);
    for (const TreeViewBase *tree : trees) {
        const auto shown = tree->shownColumns();
        for (int column : shown)
            m_columns.append({column, bool(m_model.index(0, column).data(Qt::TextAlignmentRole).toInt() & Qt::AlignRight)});
    }
    collectRows(*trees.first(), QModelIndex(), 0);
    measure();
}

void TreePrintingDialog::collectRows(const TreeViewBase &tree, const QModelIndex &parent, int level)
{
    for (int row = 0; row < m_model.rowCount(parent); ++row) {
        const QModelIndex index = m_model.index(row, 0, parent);
        m_rows.append({index, level});
        if (tree.isExpanded(index))
            collectRows(tree, index, level + 1);
    }
}

void TreePrintingDialog::measure()
{
    const QFontMetricsF plainMetrics(m_font), boldMetrics(bold(m_font));
    const auto metrics = [&](const Row &row, const Column &column) -> const QFontMetricsF & { return font(row, column).bold() ? boldMetrics : plainMetrics; };
    for (Column &column : m_columns) {
        double width = boldMetrics.horizontalAdvance(m_model.headerData(column.number, Qt::Horizontal).toString());
        for (int number = 0; number < qMin(m_rows.count(), measuredRows); ++number) {
            const Row &row = m_rows.at(number);
            width = qMax(width, metrics(row, column).horizontalAdvance(text(row, column)) + (column.number ? 0 : indentation * row.level));
        }
        column.width = qMin(std::ceil(width), widest) + 2 * padding;
    }
    const double line = boldMetrics.height() + padding;
    for (Row &row : m_rows) {
        row.height = line;
        for (const Column &column : qAsConst(m_columns)) {
            const QRectF room = textRect(row, column);
            const QString text = column.isNumeric ? QString() : this->text(row, column);
            if (text.isEmpty())
                continue;
            const QFontMetricsF &letters = metrics(row, column);
            if (letters.horizontalAdvance(text) > room.width())
                row.height = qMax(row.height, letters.boundingRect(room, Qt::TextWordWrap, text).height() + padding);
        }
    }
}

QFont TreePrintingDialog::font(const Row &row, const Column &column) const
{
    const bool isMarked = row.index.sibling(row.index.row(), column.number).data(Qt::FontRole).value<QFont>().bold();
    return isMarked ? bold(m_font) : m_font;
}

QString TreePrintingDialog::text(const Row &row, const Column &column) const
{
    return row.index.sibling(row.index.row(), column.number).data().toString();
}

QRectF TreePrintingDialog::textRect(const Row &row, const Column &column) const
{
    const double indent = column.number ? 0 : indentation * row.level;
    return QRectF(padding + indent, padding / 2, column.width - 2 * padding - indent, row.height - padding);
}

TreePrintingDialog::Sheets TreePrintingDialog::sheets() const
{
    const double pixel = const_cast<TreePrintingDialog *>(this)->printer().resolution() / 96.0;
    double wanted = 0;
    for (const Column &column : m_columns)
        wanted += column.width;
    Sheets sheets{pixel * qBound(smallest, paper().width() / pixel / qMax(1.0, wanted), 1.0), {0}, {0}};

    const double width = paper().width() / sheets.scale + 0.5;
    const double nameWidth = m_columns.isEmpty() ? 0 : m_columns.first().width;
    double used = nameWidth;
    for (int column = 1; column < m_columns.count(); ++column) {
        if (used + m_columns.at(column).width > width && column > sheets.firstColumns.last() + 1) {
            sheets.firstColumns << column;
            used = nameWidth;
        }
        used += m_columns.at(column).width;
    }
    sheets.firstColumns << m_columns.count();

    const double header = QFontMetricsF(m_font).height() + padding;
    const double height = paper().height() / sheets.scale - header;
    used = 0;
    for (int row = 0; row < m_rows.count(); ++row) {
        if (used + m_rows.at(row).height > height && used > 0) {
            sheets.firstRows << row;
            used = 0;
        }
        used += m_rows.at(row).height;
    }
    sheets.firstRows << m_rows.count();
    return sheets;
}

int TreePrintingDialog::lastPage() const
{
    const Sheets sheets = this->sheets();
    return sheets.across() * sheets.down();
}

void TreePrintingDialog::printPage(int page, QPainter &painter)
{
    const Sheets sheets = this->sheets();
    const int across = (page - 1) % sheets.across(), down = (page - 1) / sheets.across();
    QVector<Column> columns = m_columns.mid(sheets.firstColumns.at(across), sheets.firstColumns.at(across + 1) - sheets.firstColumns.at(across));
    if (across > 0)
        columns.prepend(m_columns.first());
    double width = 0;
    for (const Column &column : qAsConst(columns))
        width += column.width;

    painter.scale(sheets.scale, sheets.scale);
    painter.setFont(bold(m_font));
    const double header = QFontMetricsF(m_font).height() + padding;
    double left = 0;
    for (const Column &column : qAsConst(columns)) {
        painter.drawText(QRectF(left + padding, 0, column.width - 2 * padding, header), (column.isNumeric ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignVCenter,
                         m_model.headerData(column.number, Qt::Horizontal).toString());
        left += column.width;
    }
    painter.setPen(QPen(Qt::black, 1));
    painter.drawLine(QPointF(0, header), QPointF(width, header));

    double top = header;
    for (int row = sheets.firstRows.at(down); row < sheets.firstRows.at(down + 1); ++row) {
        left = 0;
        for (const Column &column : qAsConst(columns)) {
            printCell(painter, QRectF(left, top, column.width, m_rows.at(row).height), m_rows.at(row), column);
            left += column.width;
        }
        top += m_rows.at(row).height;
        painter.setPen(QPen(Qt::lightGray, 0.5));
        painter.drawLine(QPointF(0, top), QPointF(width, top));
    }
}

void TreePrintingDialog::printCell(QPainter &painter, const QRectF &cell, const Row &row, const Column &column) const
{
    painter.setFont(font(row, column));
    painter.setPen(Qt::black);
    painter.drawText(textRect(row, column).translated(cell.topLeft()), (column.isNumeric ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignTop | Qt::TextWordWrap,
                     text(row, column));
}
}
