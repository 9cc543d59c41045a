// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SqlQuery.h"

#include <QRegularExpression>

using namespace Orvanta::Abacon;

namespace
{
/// Numbers stand as they are, but 007 is a text. Inner quotes are doubled only where the outer ones are ours.
QString literal(const QString &value)
{
    // So 12, -3.5 and 1e6 match, while 007, .5 and 1. do not and get quotes.
    static const QRegularExpression number("^[+-]?(0|[1-9]\\d*)(\\.\\d+)?([eE][+-]?\\d+)?$");
    const bool isQuoted = value.size() > 1 && value.startsWith('\'') && value.endsWith('\'');
    if (isQuoted) {
        const QString inner = value.mid(1, value.size() - 2);
        // With the doubled quotes taken out, a quote that is left would end the literal too early.
        // 'it''s' goes back as typed, but 'it's' falls through to the last line and becomes
        // '''it''s'''.
        if (!QString(inner).remove("''").contains('\''))
            return value;
    } else if (number.match(value).hasMatch()) {
        return value;
    }
    return '\'' + QString(value).replace('\'', "''") + '\'';
}

/// "Oslo, 'New York', 12" with or without parentheses: each entry becomes a literal.
QString literalList(QString value)
{
    value = value.trimmed();
    if (value.startsWith('('))
        value.remove(0, 1);
    if (value.endsWith(')'))
        value.chop(1);
    QStringList entries;
    // The quoted form is tried first, so a comma between quotes does not split: 'a, b', 12 gives
    // the two entries 'a, b' and 12. The second form also matches nothing at all, as between two
    // commas, which is why empty texts are skipped below.
    static const QRegularExpression entry("\\s*('(?:[^']|'')*'|[^,]*)\\s*(?:,|$)");
    for (auto match = entry.globalMatch(value); match.hasNext();) {
        const QString text = match.next().captured(1).trimmed();
        if (!text.isEmpty())
            entries.append(literal(text));
    }
    return '(' + entries.join(", ") + ')';
}

// NOT can stand in front without parentheses, because in SQL it binds more loosely than = and IN.
QString conditionText(const SqlQuery::Condition &condition)
{
    const QString &column = condition.column;
    switch (condition.comparison) {
    case SqlQuery::Equals: return column + " = " + literal(condition.value);
    case SqlQuery::NotEqual: return "NOT " + column + " = " + literal(condition.value);
    case SqlQuery::In: return column + " IN " + literalList(condition.value);
    case SqlQuery::NotIn: return "NOT " + column + " IN " + literalList(condition.value);
    case SqlQuery::Like: return column + " LIKE " + literal(condition.value);
    case SqlQuery::Greater: return column + " > " + literal(condition.value);
    case SqlQuery::Lesser: return column + " < " + literal(condition.value);
    case SqlQuery::GreaterOrEqual: return column + " >= " + literal(condition.value);
    case SqlQuery::LessOrEqual: return column + " <= " + literal(condition.value);
    }
    // Reached only by a value outside the enumeration, as each operator has its case above.
    return QString();
}
}

// Builds the clauses in the order SQL demands. Table t, columns a and b, the condition a Greater 5
// and a descending key b give SELECT a, b / FROM t / WHERE a > 5 / ORDER BY b DESC, on four lines.
// Conditions without a value are dropped before joining, so no stray AND or OR remains.
QString SqlQuery::statement() const
{
    QString sql = "SELECT ";
    if (isDistinct)
        sql += "DISTINCT ";
    sql += columns.join(", ") + "\nFROM " + tables.join(", ");

    QStringList texts;
    for (const Condition &condition : conditions) {
        if (!condition.value.isEmpty())
            texts.append(conditionText(condition));
    }
    if (!texts.isEmpty())
        sql += "\nWHERE " + texts.join(matchAll ? " AND " : " OR ");

    QStringList keys;
    for (const SortKey &key : sortKeys)
        keys.append(key.isDescending ? key.column + " DESC" : key.column);
    if (!keys.isEmpty())
        sql += "\nORDER BY " + keys.join(", ");
    return sql;
}

bool SqlQuery::onlyReads(const QString &statement)
{
    // One pattern holds all the forms, so whichever starts first wins: a -- within quotes opens no
    // comment, and an apostrophe within a comment opens no text. Each match becomes a space, not
    // nothing, or the words on both sides of a comment would grow together.
    static const QRegularExpression quotesAndComments("'(?:[^']|'')*'|\"(?:[^\"]|\"\")*\"|`[^`]*`|--[^\\n]*|/\\*.*?\\*/", QRegularExpression::DotMatchesEverythingOption);
    QString words = statement;
    words.replace(quotesAndComments, " ");
    words = words.trimmed();
    // One closing semicolon is allowed. Any other that is left means a second statement, so
    // "SELECT 1;" passes and "SELECT 1; SELECT 2" does not.
    if (words.endsWith(';'))
        words.chop(1);
    static const QRegularExpression reading("^\\W*(SELECT|WITH)\\b", QRegularExpression::CaseInsensitiveOption);
    // INTO also catches a SELECT that writes its result to a table. REPLACE counts unless a
    // parenthesis follows, because then it is the text function. The word boundaries let a column
    // such as update_time pass, but one named just update has to be quoted.
    static const QRegularExpression changing("\\b(UPDATE|DELETE|INSERT|CREATE|DROP|ALTER|TRUNCATE|MERGE|INTO|GRANT|REVOKE|ATTACH|PRAGMA|CALL|EXEC|EXECUTE)\\b|\\bREPLACE\\b(?!\\s*\\()",
                                             QRegularExpression::CaseInsensitiveOption);
    return !words.contains(';') && reading.match(words).hasMatch() && words.contains(QRegularExpression("\\bSELECT\\b", QRegularExpression::CaseInsensitiveOption))
        && !changing.match(words).hasMatch();
}
