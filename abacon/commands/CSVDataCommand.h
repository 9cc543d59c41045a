// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractDataManipulator.h"
#include "DateOrder.h"

#include <Value.h>
#include <VyCsvImportDialog.h>

#include <vector>

#include <QHash>
#include <QList>

namespace Orvanta::Abacon
{
/// Writes fields of a text, each column read in its own way and with the separators of the data.
class ABACONCOMMON_EXPORT CSVDataCommand : public AbstractDataManipulator
{
public:
    /// An array of texts.
    void setValue(const Value &fields) { m_fields = fields; }
    void setColumnDataTypes(const QList<VyCsvImportDialog::DataType> &types) { m_types = types; }
    void setDecimalSymbol(const QString &symbol) { m_decimalSymbol = symbol; }
    void setThousandsSeparator(const QString &separator) { m_thousandsSeparator = separator; }

protected:
    bool mainProcessing() override;
    Value newValue(Element *element, int column, int row, bool *parse, Format::Type *formatType) override;
    bool wantChange(Element *element, int column, int row) override;
    bool isKnown(const Cell &cell, const QString &text, Value *value) const override;
    bool isIndependent() const override { return true; }

private:
    void findDateOrders();
    void readFields();
    Region cellsOfSeveralLines() const;

    Value m_fields;
    QList<VyCsvImportDialog::DataType> m_types;
    QString m_decimalSymbol;
    QString m_thousandsSeparator;
    QHash<int, DateOrder> m_dateOrders; ///< of columns with dates
    std::vector<std::vector<Value>> m_read; ///< by row, what the fields of general columns are worth; the last ones may be missing
};
}
