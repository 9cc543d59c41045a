// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TextOrder.h"

#include <QCollator>

namespace Orvanta::Abacon
{
// Orders texts by the rules of the system's locale. The two collators, one for each case
// sensitivity, are built at the first comparison and kept, so a locale set later has no effect.
static QCollator dictionary(Qt::CaseSensitivity sensitivity)
{
    QCollator collator(QLocale::system());
    collator.setCaseSensitivity(sensitivity);
    return collator;
}

int compareTexts(const QString &a, const QString &b, Qt::CaseSensitivity sensitivity)
{
    static const QCollator withCase = dictionary(Qt::CaseSensitive);
    static const QCollator withoutCase = dictionary(Qt::CaseInsensitive);
    return (sensitivity == Qt::CaseSensitive ? withCase : withoutCase).compare(a, b);
}
}
