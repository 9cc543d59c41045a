// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartRanges.h"

#include <QRegularExpression>

namespace
{
QString withoutDollars(const QString &text)
{
    QString result;
    bool quoted = false;
    for (const QChar c : text) {
        quoted ^= c == '\'';
        if (quoted || c != '$')
            result += c;
    }
    return result;
}
}

QString chartRangeToOdf(const QString &range, const QString &table)
{
    const bool bracketed = range.startsWith('[') && range.endsWith(']');
    const QString text = withoutDollars(bracketed ? range.mid(1, range.size() - 2) : range);
    // Both cells may name the sheet, and the sheet's own name may look like a cell.
    static const QRegularExpression cells(QRegularExpression::anchoredPattern(
        QStringLiteral("(?:(.*?)[.!])?([A-Z]+[0-9]+)(?::(?:.*[.!])?([A-Z]+[0-9]+))?")));
    const QRegularExpressionMatch match = cells.match(text);
    if (!match.hasMatch())
        return text;
    const QString sheet = table.isEmpty() ? match.captured(1) : table;
    const QString last = match.captured(3);
    return sheet + '.' + match.captured(2) + (last.isEmpty() ? QString() : ":." + last);
}
