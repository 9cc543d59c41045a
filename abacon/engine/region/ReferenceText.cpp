// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReferenceText.h"

#include "Cell.h"
#include "Limits.h"

#include <algorithm>
#include <climits>

namespace Orvanta::Abacon
{
namespace
{
/// What is too large for a number stays at its end.
int withDigit(int number, int base, int digit)
{
    return int(std::min<qint64>(qint64(number) * base + digit, INT_MAX));
}
}

std::optional<CellLabel> CellLabel::parse(QStringView text)
{
    int i = 0;
    const auto takeDollar = [&] {
        const bool isDollar = i < text.size() && text.at(i) == '$';
        i += isDollar;
        return isDollar;
    };

    CellLabel label;
    label.columnFixed = takeDollar();
    for (; i < text.size(); ++i) {
        const ushort letter = text.at(i).unicode() & ~0x20; // a capital
        if (letter < 'A' || letter > 'Z')
            break;
        label.column = withDigit(label.column, 26, letter - 'A' + 1);
    }
    if (label.column == 0)
        std::swap(label.columnFixed, label.rowFixed); // the dollar of "$5" is the row's
    else
        label.rowFixed = takeDollar();

    const int digits = i;
    for (; i < text.size() && text.at(i) >= '0' && text.at(i) <= '9'; ++i)
        label.row = withDigit(label.row, 10, text.at(i).unicode() - '0');
    const bool hasRow = label.row > 0;
    if (i < text.size() || (i > digits) != hasRow || (!hasRow && (label.rowFixed || label.column == 0)))
        return std::nullopt;
    return label;
}

bool CellLabel::isOnSheet() const
{
    return column <= lastColumn && row <= lastRow;
}

QString CellLabel::text() const
{
    QString text;
    if (column)
        text += (columnFixed ? "$" : "") + Cell::columnName(column);
    if (row)
        text += (rowFixed ? "$" : "") + QString::number(row);
    return text;
}

int ReferenceText::closingQuote(const QString &text, int start)
{
    const QChar quote = text.at(start);
    int end = text.indexOf(quote, start + 1);
    while (end >= 0 && end + 1 < text.length() && text.at(end + 1) == quote)
        end = text.indexOf(quote, end + 2);
    return end < 0 ? text.length() : end;
}

int ReferenceText::indexOf(const QString &text, QChar sign, int from)
{
    for (int i = from; i < text.length(); ++i) {
        if (text.at(i) == sign)
            return i;
        if (text.at(i) == '\'' && (i == 0 || !text.at(i - 1).isLetterOrNumber()))
            i = closingQuote(text, i);
    }
    return -1;
}

QStringList ReferenceText::split(const QString &text, QChar separator)
{
    QStringList parts;
    int start = 0;
    for (int end = indexOf(text, separator); end >= 0; end = indexOf(text, separator, start)) {
        parts.append(text.mid(start, end - start));
        start = end + 1;
    }
    parts.append(text.mid(start));
    return parts;
}

QString ReferenceText::withoutQuotes(const QString &name)
{
    const bool quoted = name.length() > 2 && name.startsWith('\'') && closingQuote(name, 0) == name.length() - 1;
    return quoted ? name.mid(1, name.length() - 2).replace("''", "'") : name;
}
}
