// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QMap>
#include <QVariant>
#include <QVector>

class VyXmlDocument;
class VyXmlElement;

/// The table that a chart document brings along: its own data, or a copy of what it last saw of a workbook.
class LocalTable
{
public:
    explicit LocalTable(const VyXmlDocument &content);

    /// The cells of an ODF address, as values or as texts. Empty if the table does not have them.
    QVector<QVariant> cells(const QString &address, Qt::ItemDataRole role) const;

private:
    struct Cell {
        QVariant value;
        QString text;
    };
    void readRows(const VyXmlElement &parent, int &row);
    void readRow(const VyXmlElement &element, int row);

    QString m_name;
    QMap<int, QMap<int, Cell>> m_columns; // by column and row, counted from 1
    int m_lastRow = 0;
    QHash<QString, QPoint> m_copies; // where the copy of a range of the workbook begins
};
