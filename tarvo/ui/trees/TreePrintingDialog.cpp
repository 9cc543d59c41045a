// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TreePrintingDialog.h"

#include "TreeViewBase.h"
#include "ViewBase.h"

#include <QAbstractTextDocumentLayout>
#include <QPainter>
#include <QPrinter>
#include <QTextTable>

namespace Mondrel
{
namespace
{
struct Column
{
    int number;
    bool numeric;
    bool isTree; ///< The names, indented as in the tree.
};

/// Open and closed branches alike: paper can't be unfolded.
void collectRows(const QAbstractItemModel &model, const QModelIndex &parent, int level, QVector<QPair<QModelIndex, int>> *rows)
{
    for (int row = 0; row < model.rowCount(parent); ++row) {
        const QModelIndex index = model.index(row, 0, parent);
        rows->append({index, level});
        collectRows(model, index, level + 1, rows);
    }
}
}

TreePrintingDialog::TreePrintingDialog(ViewBase *view, const QList<const TreeViewBase *> &trees)
    : PrintingDialog(view)
{
    const QAbstractItemModel &model = *trees.first()->model();
    QVector<Column> columns;
    for (const TreeViewBase *tree : trees) {
        const auto shown = tree->shownColumns();
        for (int column : shown) {
            const int alignment = model.index(0, column).data(Qt::TextAlignmentRole).toInt();
            columns.append({column, bool(alignment & Qt::AlignRight), column == 0});
        }
    }
    QVector<QPair<QModelIndex, int>> rows;
    collectRows(model, QModelIndex(), 0, &rows);
    if (columns.isEmpty())
        return;

    QFont font = view->font();
    font.setPointSize(8);
    m_document.setDefaultFont(font);
    QTextOption option;
    option.setWrapMode(QTextOption::WordWrap);
    m_document.setDefaultTextOption(option);
    QTextTableFormat format;
    format.setHeaderRowCount(1);
    format.setBorderStyle(QTextFrameFormat::BorderStyle_Solid);
    format.setBorder(0.5);
    format.setBorderCollapse(true);
    format.setCellPadding(2);
    format.setWidth(QTextLength(QTextLength::PercentageLength, 100));
    QTextCursor cursor(&m_document);
    const QTextTable *table = cursor.insertTable(rows.count() + 1, columns.count(), format);
    QTextCharFormat bold;
    bold.setFontWeight(QFont::Bold);
    for (int column = 0; column < columns.count(); ++column)
        table->cellAt(0, column).firstCursorPosition().insertText(model.headerData(columns.at(column).number, Qt::Horizontal).toString(), bold);
    for (int row = 0; row < rows.count(); ++row) {
        for (int column = 0; column < columns.count(); ++column) {
            QTextCursor cell = table->cellAt(row + 1, column).firstCursorPosition();
            QTextBlockFormat block;
            block.setAlignment(columns.at(column).numeric ? Qt::AlignRight : Qt::AlignLeft);
            if (columns.at(column).isTree)
                block.setLeftMargin(10 * rows.at(row).second);
            cell.setBlockFormat(block);
            const QModelIndex &index = rows.at(row).first;
            cell.insertText(index.sibling(index.row(), columns.at(column).number).data().toString());
        }
    }
}

void TreePrintingDialog::layOut() const
{
    if (m_laidOutFor == paper().size())
        return;
    m_laidOutFor = paper().size();
    auto *self = const_cast<TreePrintingDialog *>(this);
    m_document.documentLayout()->setPaintDevice(&self->printer());
    m_document.setDocumentMargin(0);
    m_document.setPageSize(m_laidOutFor);
    Q_EMIT self->changed();
}

int TreePrintingDialog::lastPage() const
{
    layOut();
    return m_document.pageCount();
}

void TreePrintingDialog::printPage(int page, QPainter &painter)
{
    layOut();
    const QRectF part(0, (page - 1) * m_laidOutFor.height(), m_laidOutFor.width(), m_laidOutFor.height());
    painter.translate(0, -part.top());
    painter.setClipRect(part);
    QAbstractTextDocumentLayout::PaintContext context;
    context.clip = part;
    context.palette.setColor(QPalette::Text, Qt::black);
    m_document.documentLayout()->draw(&painter, context);
}
}
