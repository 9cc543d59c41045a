// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CsvText.h"

#include <cstring>

CsvText::CsvText(const QByteArray &text, const CsvRules &rules)
    : m_text(text)
    , m_delimiter(rules.delimiter.toUtf8())
    , m_quote(rules.quote.isNull() ? QByteArray() : QString(rules.quote).toUtf8())
    , m_ignoresRepeated(rules.ignoreRepeated)
{
    for (int position = 0; position < m_text.size();) {
        m_lines.append(position);
        int fieldCount = 0;
        position = readLine(position, fieldCount, nullptr);
        m_fieldCount = qMax(m_fieldCount, fieldCount);
    }
}

QVector<QString> CsvText::fields(int line) const
{
    QVector<QString> fields;
    if (line < 0 || line >= m_lines.size())
        return fields;
    int fieldCount = 0;
    readLine(m_lines.at(line), fieldCount, &fields);
    return fields;
}

QString CsvText::field(int line, int place) const
{
    if (line != m_splitLine) {
        m_splitFields = fields(line);
        m_splitLine = line;
    }
    return m_splitFields.value(place);
}

int CsvText::readLine(int position, int &fieldCount, QVector<QString> *fields) const
{
    while (true) {
        QString field;
        position = readField(position, fields ? &field : nullptr);
        ++fieldCount;
        if (fields)
            fields->append(std::move(field));
        if (!isDelimiter(position))
            break;
        do {
            position += m_delimiter.size();
        } while (m_ignoresRepeated && isDelimiter(position));
    }
    return position + (holds("\r\n", position) ? 2 : 1);
}

/// Where the quote ends that opens here; −1 for other characters, and for a quote that would take the whole rest of the text with it.
int CsvText::closingQuote(int position) const
{
    if (m_quote.isEmpty() || m_delimiter.isEmpty() || !holds(m_quote, position))
        return -1;
    const int size = m_quote.size();
    int end = m_text.indexOf(m_quote, position + size);
    while (end >= 0 && holds(m_quote, end + size)) // a doubled one stands for itself
        end = m_text.indexOf(m_quote, end + 2 * size);
    return end;
}

/// Returns where it ends: at a delimiter, a line's end or the text's.
int CsvText::readField(int position, QString *field) const
{
    const int size = m_text.size();
    const int quoteEnd = closingQuote(position);
    QByteArray content;
    if (quoteEnd > 0) {
        if (field)
            content = m_text.mid(position + m_quote.size(), quoteEnd - position - m_quote.size()).replace(m_quote + m_quote, m_quote);
        position = quoteEnd + m_quote.size();
    }
    const int begin = position;
    while (position < size && !isDelimiter(position) && !isLineEnd(position))
        ++position;
    if (field) {
        content.append(m_text.constData() + begin, position - begin);
        *field = QString::fromUtf8(content.constData(), content.size()); // also what follows a null character
        field->squeeze(); // cells keep it
    }
    return position;
}

bool CsvText::isDelimiter(int position) const
{
    return !m_delimiter.isEmpty() && holds(m_delimiter, position);
}

bool CsvText::holds(const char *characters, int position) const
{
    const char *const text = m_text.constData() + position; // a null character ends it
    return *text == *characters && std::strncmp(text, characters, std::strlen(characters)) == 0;
}

bool CsvText::isLineEnd(int position) const
{
    return m_text.at(position) == '\n' || m_text.at(position) == '\r';
}
