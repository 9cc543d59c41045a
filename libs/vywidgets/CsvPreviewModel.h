// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CsvText.h"
#include "VyCsvImportDialog.h"

#include <QAbstractTableModel>

/// The wanted lines of a text; the headers say what its columns hold.
class CsvPreviewModel : public QAbstractTableModel
{
    Q_OBJECT
public:
    using DataType = VyCsvImportDialog::DataType;
    static QString nameOf(DataType type);

    void setText(const CsvText &text);
    /// Counted from 0, the last one included.
    void setLines(int first, int last);
    int lineCount() const { return m_text.lineCount(); }

    DataType dataType(int column) const { return m_types.value(column, VyCsvImportDialog::Generic); }
    void setDataType(int column, DataType type);

    int rowCount(const QModelIndex &parent = {}) const override;
    int columnCount(const QModelIndex &parent = {}) const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    QString text(int row, int column) const;
    VyCsvImportDialog::Fields fields() const
    {
        return [text = m_text, first = m_firstLine](int row) { return text.fields(first + row); };
    }

private:
    CsvText m_text;
    int m_firstLine = 0;
    int m_lastLine = 0;
    QHash<int, DataType> m_types;
};
