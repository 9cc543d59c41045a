// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QRegularExpression>

/**
 * The whole label of a list level as `loext:num-list-format`, such as "%1%-%2%", from Word's "%1-%2".
 *
 * Empty where the number of levels that it shows says the same: readers put dots between them.
 */
inline QString listFormat(const QString &label, int level)
{
    static const QRegularExpression number("(%[1-9])");
    QString usual, numbers;
    int count = 0, end = 0;
    for (auto match = number.globalMatch(label); match.hasNext(); ++count) {
        const QRegularExpressionMatch next = match.next();
        numbers += count == 0 ? next.captured() : label.mid(end, next.capturedEnd() - end);
        end = next.capturedEnd();
    }
    for (int shown = level - count + 1; shown <= level; ++shown)
        usual += (usual.isEmpty() ? "%" : ".%") + QString::number(shown);
    return numbers == usual ? QString() : QString(label).replace(number, "\\1%");
}
