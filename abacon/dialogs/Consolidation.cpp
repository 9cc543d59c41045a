// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Consolidation.h"

#include <Map.h>
#include <Sheet.h>
#include <ValueConverter.h>

#include <QMap>

using namespace Orvanta::Abacon;

namespace
{
/// The rows, or the columns, of the result in their order: by label, else by place.
class Lines
{
public:
    explicit Lines(bool hasLabels)
        : m_hasLabels(hasLabels) { }

    QString keyOf(const Cell &label, int place) const
    {
        return m_hasLabels ? label.sheet()->map()->converter()->asString(label.value()).asString() : QString("%1").arg(place, 8, 10, QChar('0'));
    }
    void add(const QString &key, const Cell &label)
    {
        if (!m_labels.contains(key))
            m_labels[key] = label.value();
    }
    const QMap<QString, Value> &labels() const { return m_labels; }

private:
    const bool m_hasLabels;
    QMap<QString, Value> m_labels;
};
}

Consolidation::Consolidation(const QVector<Source> &sources, bool hasRowLabels, bool hasColumnLabels)
{
    Lines rows(hasRowLabels), columns(hasColumnLabels);
    QHash<QPair<QString, QString>, QVector<Cell>> cells; // by row and column
    for (const Source &source : sources) {
        const QRect &range = source.range;
        const QRect data = range.adjusted(hasRowLabels, hasColumnLabels, 0, 0);
        QStringList rowKeys;
        for (int row = data.top(); row <= data.bottom(); ++row) {
            const Cell label(source.sheet, range.left(), row);
            rowKeys.append(rows.keyOf(label, row - data.top()));
            rows.add(rowKeys.last(), label);
        }
        for (int column = data.left(); column <= data.right(); ++column) {
            const Cell label(source.sheet, column, range.top());
            const QString columnKey = columns.keyOf(label, column - data.left());
            columns.add(columnKey, label);
            for (int row = data.top(); row <= data.bottom(); ++row)
                cells[{rowKeys[row - data.top()], columnKey}].append(Cell(source.sheet, column, row));
        }
    }

    size = QSize(columns.labels().size() + hasRowLabels, rows.labels().size() + hasColumnLabels);
    int x = hasRowLabels;
    for (auto column = columns.labels().cbegin(); column != columns.labels().cend(); ++column, ++x) {
        if (hasColumnLabels)
            items.append({QPoint(x, 0), column.value(), {}});
        int y = hasColumnLabels;
        for (auto row = rows.labels().cbegin(); row != rows.labels().cend(); ++row, ++y) {
            const QVector<Cell> found = cells.value({row.key(), column.key()});
            const bool isBlank = std::all_of(found.begin(), found.end(), [](const Cell &cell) { return cell.value().isEmpty(); });
            if (!found.isEmpty() && (hasRowLabels || hasColumnLabels || !isBlank))
                items.append({QPoint(x, y), Value(), found});
        }
    }
    int y = hasColumnLabels;
    for (auto row = rows.labels().cbegin(); hasRowLabels && row != rows.labels().cend(); ++row, ++y)
        items.append({QPoint(0, y), row.value(), {}});
}
