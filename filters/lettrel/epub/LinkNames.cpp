// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LinkNames.h"

#include <QRegularExpression>
#include <QUrl>

namespace
{
const QLatin1String headingMark("|outline");
constexpr int mostLevels = 10; // that documents know
}

QStringList HeadingNames::next(int outlineLevel, const QString &title)
{
    const int level = qBound(1, outlineLevel, mostLevels);
    const bool isFirstOfLevel = m_numbers.size() < level;
    while (m_numbers.size() < level)
        m_numbers.append(1); // those that were skipped count as well
    m_numbers.resize(level);
    if (!isFirstOfLevel)
        ++m_numbers.last();
    QString number;
    for (const int part : qAsConst(m_numbers))
        number += QString::number(part) + '.';
    return {number + title + headingMark, title + headingMark};
}

QStringList linkedNames(const QString &href)
{
    QStringList names;
    for (QString name : {href.mid(1), QUrl::fromPercentEncoding(href.mid(1).toUtf8())}) {
        if (!name.endsWith(headingMark)) {
            names.append(name);
            continue;
        }
        // Any of the numbers may belong to the heading's own text.
        static const QRegularExpression number("^\\d+\\.");
        names.append(name.simplified());
        for (int i = 0; i <= mostLevels && number.match(name).hasMatch(); ++i) {
            name.remove(number);
            names.append(name.simplified());
        }
    }
    names.removeDuplicates();
    return names;
}
