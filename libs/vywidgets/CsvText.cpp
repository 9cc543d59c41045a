// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CsvText.h"

CsvText::CsvText(const QString &text, const CsvRules &rules)
    : m_text(text)
    , m_rules(rules)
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
            position += m_rules.delimiter.size();
        } while (m_rules.ignoreRepeated && isDelimiter(position));
    }
    const bool isTwoCharacters = QStringView(m_text).mid(position, 2) == QLatin1String("\r\n");
    return position + (isTwoCharacters ? 2 : 1);
}

/// Where the quote ends that opens here; −1 for other characters, and for a quote that would take the whole rest of the text with it.
int CsvText::closingQuote(int position) const
{
    if (m_rules.quote.isNull() || m_rules.delimiter.isEmpty() || position >= m_text.size() || m_text.at(position) != m_rules.quote)
        return -1;
    int end = m_text.indexOf(m_rules.quote, position + 1);
    while (end >= 0 && end + 1 < m_text.size() && m_text.at(end + 1) == m_rules.quote) // a doubled one stands for itself
        end = m_text.indexOf(m_rules.quote, end + 2);
    return end;
}

/// Returns where it ends: at a delimiter, a line's end or the text's.
int CsvText::readField(int position, QString *field) const
{
    const int size = m_text.size();
    const int quoteEnd = closingQuote(position);
    if (quoteEnd > 0) {
        if (field)
            *field = m_text.mid(position + 1, quoteEnd - position - 1).replace(QString(2, m_rules.quote), m_rules.quote);
        position = quoteEnd + 1;
    }
    const int begin = position;
    while (position < size && !isDelimiter(position) && !isLineEnd(position))
        ++position;
    if (field && field->isEmpty())
        *field = m_text.mid(begin, position - begin); // takes no more memory than it needs
    else if (field)
        field->append(QStringView(m_text).mid(begin, position - begin));
    return position;
}

bool CsvText::isDelimiter(int position) const
{
    const QString &delimiter = m_rules.delimiter;
    return !delimiter.isEmpty() && position < m_text.size() && m_text.at(position) == delimiter.at(0)
        && (delimiter.size() == 1 || QStringView(m_text).mid(position, delimiter.size()) == delimiter);
}

bool CsvText::isLineEnd(int position) const
{
    return m_text.at(position) == '\n' || m_text.at(position) == '\r';
}
