// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractDataManipulator.h"
#include "DateOrder.h"

#include <Cell.h>
#include <ShownCells.h>
#include <UserInputStorage.h>
#include <ValueStorage.h>
#include <VyCsvImportDialog.h>

#include <vector>

#include <QHash>
#include <QList>
#include <QPair>

namespace Orvanta::Abacon
{
struct CellContents;

/// Writes fields of a text, each column read in its own way and with the separators of the data. They go on behind records that a
/// filter hides, if the command has only the cells around these.
class ABACONCOMMON_EXPORT CSVDataCommand : public AbstractDataManipulator
{
public:
    /// It lets go of them once it has read them.
    void setFields(int rows, const VyCsvImportDialog::Fields &fields)
    {
        m_rows = rows;
        m_fields = fields;
    }
    /// Where the cell of the first field stays as it is.
    void setKeptLines(const std::vector<bool> &lines) { m_keptLines = lines; }
    void setColumnDataTypes(const QList<VyCsvImportDialog::DataType> &types) { m_types = types; }
    void setDecimalSymbol(const QString &symbol) { m_decimalSymbol = symbol; }
    void setThousandsSeparator(const QString &separator) { m_thousandsSeparator = separator; }

protected:
    bool mainProcessing() override;
    bool process(const Element &element) override;
    Value newValue(const Element &element, int column, int row, bool *parse, Format::Type *formatType) override;
    void enter(Cell &cell, const QString &text) override;
    bool wantChange(const Element &element, int column, int row) override;

private:
    /// What some rows hold.
    struct Part {
        ValueStorage values;
        UserInputStorage inputs;
        QVector<QPair<Cell, QString>> formulas;
    };
    bool readFields();
    void findDateOrders();
    class KnownTexts;
    class KnownTextLists;
    Part read(const Element &element, int firstRow, int lastRow, KnownTexts &known);
    Region cellsOfSeveralLines() const;
    bool writeAtOnce(const Element &element);
    Region columns(const QRect &cells, bool ofTexts) const;
    Value valueOf(const Value &field, int place, bool *parse) const;
    Value withSignInFront(const Value &field, bool isAmount) const;
    bool isRead(int column, int row) const;
    bool isKept(int column, int row) const;
    void addKept(const QRect &cells, CellContents &contents) const;
    QPoint fieldOf(int column, int row) const { return m_places.place(QPoint(column, row)) - QPoint(1, 1); }

    int m_rows = 0;
    VyCsvImportDialog::Fields m_fields;
    QPair<int, QVector<QString>> m_recentRow{-1, {}};
    std::vector<bool> m_keptLines;
    ShownCells m_places;
    std::shared_ptr<KnownTextLists> m_knownTexts;
    QList<VyCsvImportDialog::DataType> m_types;
    QString m_decimalSymbol;
    QString m_thousandsSeparator;
    QHash<int, DateOrder> m_dateOrders; ///< of columns with dates
    QVector<QPair<Cell, QString>> m_formulas; ///< They stay when the workbook has its own separators again.
};
}
