// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PrintingDialog.h"

#include <QFont>
#include <QPersistentModelIndex>
#include <QVector>

namespace Mondrel
{
class TreeViewBase;

/**
 * Prints the rows of a tree's open branches, not only those on screen, as a table of its shown columns.
 *
 * A table that is too wide for the paper is printed somewhat smaller, and if
 * that isn't enough, on sheets side by side, each with the first column.
 */
class MONDRELUI_EXPORT TreePrintingDialog : public PrintingDialog
{
    Q_OBJECT
public:
    TreePrintingDialog(ViewBase *view, const QList<const TreeViewBase *> &trees); ///< Their columns stand side by side.

    int lastPage() const override;

protected:
    void printPage(int page, QPainter &painter) override;

private:
    struct Column {
        int number; ///< In the model.
        bool isNumeric;
        double width = 0;
    };
    struct Row {
        QPersistentModelIndex index; ///< A calculation may end while the dialog is open.
        int level;
        double height = 0;
    };
    struct Sheets {
        double scale;
        QVector<int> firstColumns, firstRows; ///< Of each sheet, and the number of all.
        int across() const { return firstColumns.count() - 1; }
        int down() const { return firstRows.count() - 1; }
    };
    void collectRows(const TreeViewBase &tree, const QModelIndex &parent, int level);
    void measure();
    Sheets sheets() const; ///< For the paper that is chosen now.
    QString text(const Row &row, const Column &column) const;
    QFont font(const Row &row, const Column &column) const; ///< As on screen, some cells are bold.
    QRectF textRect(const Row &row, const Column &column) const; ///< In its cell.
    void printCell(QPainter &painter, const QRectF &cell, const Row &row, const Column &column) const;

    const QAbstractItemModel &m_model;
    QFont m_font;
    QVector<Column> m_columns;
    QVector<Row> m_rows;
};
}
