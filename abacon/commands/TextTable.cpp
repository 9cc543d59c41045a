// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TextTable.h"

using namespace Orvanta::Abacon;

/// Reads a field in double quotes that begins at `place`; false, and nothing read, if it doesn't end properly.
static bool readQuoted(const QString &text, int *place, QString *field)
{
    QString content;
    for (int i = *place + 1; i < text.size(); ++i) {
        if (text.at(i) != '"') {
            content += text.at(i);
            continue;
        }
        if (i + 1 < text.size() && text.at(i + 1) == '"') {
            content += '"';
            ++i;
            continue;
        }
        if (i + 1 < text.size() && text.at(i + 1) != '\t' && text.at(i + 1) != '\n')
            return false;
        // Quotes that nothing needs are part of the text.
        if (!content.contains('\t') && !content.contains('\n'))
            return false;
        *field = content;
        *place = i + 1;
        return true;
    }
    return false;
}

QVector<QStringList> Orvanta::Abacon::readTextTable(const QString &given)
{
    QString text = given;
    text.remove('\r');
    QVector<QStringList> table;
    QStringList line;
    int place = 0;
    while (place <= text.size()) {
        QString field;
        const bool isQuoted = place < text.size() && text.at(place) == '"' && readQuoted(text, &place, &field);
        if (!isQuoted) {
            const int start = place;
            while (place < text.size() && text.at(place) != '\t' && text.at(place) != '\n')
                ++place;
            field = text.mid(start, place - start);
        }
        line.append(field);
        if (place >= text.size() || text.at(place) == '\n')
            table.append(std::exchange(line, {}));
        ++place;
    }
    if (table.size() > 1 && table.constLast() == QStringList(QString()))
        table.removeLast();
    return table;
}
