// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EquationText.h"

#include <QRegularExpression>
#include <QStringList>

namespace
{
// Functions can stand within functions, and each level takes two calls on the stack. Beyond this
// depth arguments are read as empty.
constexpr int deepest = 50;

/// One part of an equation after the other: plain text, or a function with its options and arguments.
class Reader
{
public:
    explicit Reader(const QString &text)
        : m_text(text)
    {
    }

    // At depth 0 the whole text is read, separators included. Deeper down it stops before the
    // comma, semicolon or parenthesis that ends the argument and leaves it to readFunction(). In
    // `\f((1,2),3)` the inner comma lies between parentheses of the text, so the arguments are
    // "(1,2)" and "3".
    QString readText(int depth = 0)
    {
        QString text;
        int parentheses = 0; // of the text itself: nothing between them ends an argument
        while (!atEnd() && (depth == 0 || parentheses > 0 || !isOneOf("),;"))) {
            parentheses += isOneOf("(") - isOneOf(")");
            const bool isFraction = m_text.midRef(m_at, 2).compare(QLatin1String("\\f"), Qt::CaseInsensitive) == 0;
            if (isFraction && !text.isEmpty() && text.back().isDigit())
                text += ' '; // else 2 1/4 is read as 21/4
            text += m_text[m_at] == '\\' ? readFunction(depth) : QString(m_text[m_at++]);
        }
        return text;
    }

private:
    // Not just equal: in an equation that breaks off, readFunction() steps over a closing
    // parenthesis that isn't there and ends up one behind the end.
    bool atEnd() const { return m_at >= m_text.size(); }
    bool isOneOf(const char *characters) const { return QLatin1String(characters).contains(m_text[m_at]); }

    // Begins on the backslash and ends behind the closing parenthesis.
    QString readFunction(int depth)
    {
        ++m_at;
        if (!atEnd() && !m_text[m_at].isLetter()) // a sign that would mean something else
            return QString(m_text[m_at++]);
        const QChar kind = atEnd() ? QChar() : m_text[m_at].toLower();
        while (!atEnd() && !isOneOf("()"))
            ++m_at; // its options
        // Without an opening parenthesis there are no arguments. A closing one is not consumed,
        // since it belongs to the function around this one.
        if (atEnd() || isOneOf(")"))
            return QString();
        QStringList arguments;
        do {
            // Steps over the opening parenthesis in the first round and over a separator in later
            // ones. This also keeps the loop moving when the depth limit prevents reading.
            ++m_at;
            arguments << (depth < deepest ? readText(depth + 1) : QString());
        } while (!atEnd() && !isOneOf(")"));
        ++m_at;
        return shown(kind, arguments);
    }

    // `\r(x)` has one argument and gives "√x", `\r(3,8)` gives "3√8". Kinds without a case of
    // their own, `\o` and `\s` among them, just join their arguments. Missing arguments count as
    // empty.
    static QString shown(QChar kind, const QStringList &arguments)
    {
        const QString first = arguments.value(0), second = arguments.value(1);
        switch (kind.toLatin1()) {
        case 'f': return first + '/' + second;
        case 'r': return second.isEmpty() ? QChar(0x221A) + first : first + QChar(0x221A) + second;
        case 'b': return '(' + first + ')';
        case 'i': return QChar(0x222B) + arguments.join(' ');
        case 'l': return arguments.join(',');
        case 'a': return arguments.join(' ');
        }
        return arguments.join(QString());
    }

    QString m_text;
    int m_at = 0;
};
}

// `text` is filled for all equations, as a fallback in one line. The patterns then look for the
// two layouts that have better markup, and at most one of them sets its members.
EquationText::EquationText(const QString &instruction)
{
    constexpr auto anyCase = QRegularExpression::CaseInsensitiveOption;
    static const QRegularExpression keyword("^\\s*eq\\b", anyCase);
    // The reading stands first and is raised, the base follows as plain text. The base may hold no
    // backslash, so two shifted parts don't match here but in the pattern below.
    static const QRegularExpression above("\\\\o(?:\\\\a[a-z])?\\(\\\\s\\\\up ?\\d+\\(([^)]*)\\)[,;]([^\\\\)]*)\\)", anyCase);
    static const QRegularExpression stacked("\\\\o\\(\\\\s\\\\up ?\\d+\\(([^)]*)\\)[,;]\\\\s\\\\do ?\\d+\\(([^)]*)\\)\\)", anyCase);
    text = Reader(QString(instruction).remove(keyword)).readText().trimmed();
    if (const QRegularExpressionMatch match = stacked.match(instruction); match.hasMatch()) {
        combined = match.captured(1) + match.captured(2);
    } else if (const QRegularExpressionMatch match = above.match(instruction); match.hasMatch()) {
        reading = match.captured(1);
        base = match.captured(2);
    }
}
