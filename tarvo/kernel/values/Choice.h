// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <KLocalizedString>
#include <QStringList>

namespace Mondrel
{
/// One of a fixed list: its name in files and scripts, and what people read.
struct Choice {
    const char *name;
    KLocalizedString text;

    QString toString(bool translated) const { return translated ? text.toString() : QString::fromLatin1(name); }
};

template<int size>
QStringList choiceList(const Choice (&choices)[size], bool translated)
{
    QStringList names;
    for (const Choice &choice : choices)
        names << choice.toString(translated);
    return names;
}

/// Empty for a number that isn't in the list.
template<int size>
QString choiceToString(const Choice (&choices)[size], int number, bool translated)
{
    return number >= 0 && number < size ? choices[number].toString(translated) : QString();
}
}
