// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QString>
#include <QVector>

/// How a text is divided into fields.
struct CsvRules {
    QString delimiter = QStringLiteral(","); ///< Without one, each line is a single field as it stands.
    QChar quote = '"'; ///< Null for none.
    bool ignoreRepeated = false;
};

/**
 * A text as a table.
 *
 * It only keeps where each line begins, and splits a line when a field of it is
 * asked for: texts of millions of fields take little more memory than themselves.
 */
class CsvText
{
public:
    CsvText() = default;
    /// The text is in UTF-8, half as large as a string for most languages.
    CsvText(const QByteArray &text, const CsvRules &rules);

    int lineCount() const { return m_lines.size(); }
    /// Fields of the longest line.
    int fieldCount() const { return m_fieldCount; }
    /// All of a line. Any thread may ask.
    QVector<QString> fields(int line) const;
    /// Empty outside the table and behind the end of a short line.
    QString field(int line, int place) const;

private:
    /// Returns where the next line begins. The fields are only written if wanted.
    int readLine(int position, int &fieldCount, QVector<QString> *fields) const;
    int closingQuote(int position) const;
    int readField(int position, QString *field) const;
    bool isDelimiter(int position) const;
    bool holds(const char *characters, int position) const;
    bool isLineEnd(int position) const;

    QByteArray m_text;
    QByteArray m_delimiter;
    QByteArray m_quote;
    bool m_ignoresRepeated = false;
    QVector<int> m_lines;
    int m_fieldCount = 0;

    mutable int m_splitLine = -1;
    mutable QVector<QString> m_splitFields;
};
