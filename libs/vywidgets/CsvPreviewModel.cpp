// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CsvPreviewModel.h"

#include <KLocalizedString>

#include <QApplication>
#include <QPalette>

QString CsvPreviewModel::nameOf(DataType type)
{
    switch (type) {
    case VyCsvImportDialog::Text:
        return i18nc("@item type of a column", "Text");
    case VyCsvImportDialog::Date:
        return i18nc("@item type of a column", "Date");
    case VyCsvImportDialog::Currency:
        return i18nc("@item type of a column", "Currency");
    case VyCsvImportDialog::None:
        return i18nc("@item type of a column", "Left Out");
    case VyCsvImportDialog::Generic:
        break;
    }
    return i18nc("@item type of a column", "General");
}

void CsvPreviewModel::setText(const CsvText &text)
{
    beginResetModel();
    m_text = text;
    endResetModel();
}

void CsvPreviewModel::setLines(int first, int last)
{
    beginResetModel();
    m_firstLine = first;
    m_lastLine = last;
    endResetModel();
}

void CsvPreviewModel::setDataType(int column, DataType type)
{
    m_types.insert(column, type);
    emit headerDataChanged(Qt::Horizontal, column, column);
    emit dataChanged(index(0, column), index(rowCount() - 1, column));
}

int CsvPreviewModel::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : qMax(0, qMin(m_lastLine + 1, m_text.lineCount()) - m_firstLine);
}

int CsvPreviewModel::columnCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : m_text.fieldCount();
}

QString CsvPreviewModel::text(int row, int column) const
{
    return row >= 0 && row < rowCount() ? m_text.field(m_firstLine + row, column) : QString();
}

QVariant CsvPreviewModel::data(const QModelIndex &index, int role) const
{
    if (role == Qt::DisplayRole)
        return text(index.row(), index.column());
    if (role == Qt::ForegroundRole && dataType(index.column()) == VyCsvImportDialog::None)
        return QApplication::palette().color(QPalette::Disabled, QPalette::Text);
    return {};
}

QVariant CsvPreviewModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (role != Qt::DisplayRole)
        return {};
    return orientation == Qt::Horizontal ? QVariant(nameOf(dataType(section))) : QVariant(m_firstLine + section + 1);
}
