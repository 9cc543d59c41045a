// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartRanges.h"

#include <QRegularExpression>

namespace
{
// Rewrites cell references from a chart's file as ODF addresses. cellRangesIn first splits a
// bracketed list, and chartRangeToOdf calls itself for each part, which ends there because a part
// holds a single pair of brackets. One range loses its brackets and dollars, then a pattern picks
// out sheet, first and last cell.
QString withoutDollars(const QString &text)
{
    QString result;
    bool quoted = false;
    for (const QChar c : text) {
        // Each quote flips the state, so dollars in a quoted sheet name stay: 'A$B'!$C$1 becomes
        // 'A$B'!C1. A doubled quote flips it twice and changes nothing.
        quoted ^= c == '\'';
        if (quoted || c != '$')
            result += c;
    }
    return result;
}
}

QStringList cellRangesIn(const QString &formula)
{
    static const QRegularExpression list(QRegularExpression::anchoredPattern("\\(*\\[[^][]+\\]\\)*(~\\(*\\[[^][]+\\]\\)*)*"));
    static const QRegularExpression range("\\[[^][]+\\]");
    QStringList ranges;
    if (!list.match(formula).hasMatch())
        return ranges;
    for (auto found = range.globalMatch(formula); found.hasNext();)
        ranges << found.next().captured();
    return ranges;
}

QString chartRangeToOdf(const QString &range, const QString &table)
{
    if (QStringList ranges = cellRangesIn(range); ranges.size() > 1) {
        for (QString &one : ranges)
            one = chartRangeToOdf(one, table);
        return ranges.join(' ');
    }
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
