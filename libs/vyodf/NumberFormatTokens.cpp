// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NumberFormatTokens.h"

#include <QRegularExpression>

#include <algorithm>

namespace
{
using Token = NumberFormatToken;

/// Reads the code from left to right.
class Scanner
{
public:
    Scanner(const QString &code, const NumberFormatLetters &letters)
        : m_code(code), m_letters(letters)
    {
    }

    QVector<NumberFormatSection> sections();

private:
    void readToken();
    void readBracket();
    void readDigits();
    void readLetters(Token::Type type, int longest);
    void add(Token::Type type) { m_section.append(Token{type, QString()}); }
    void addLiteral(const QString &text);
    bool take(const char *word);
    QChar englishLetter() const;
    int repeated() const;
    QChar at(int offset) const { return m_at + offset < m_code.size() ? m_code[m_at + offset] : QChar(); }

    const QString &m_code;
    const NumberFormatLetters &m_letters;
    int m_at = 0;
    NumberFormatSection m_section;
};

bool isDigitMark(QChar c)
{
    return c == '#' || c == '0' || c == '?' || c == ',' || c == '.';
}

QVector<NumberFormatSection> Scanner::sections()
{
    QVector<NumberFormatSection> all;
    while (m_at < m_code.size()) {
        if (m_code[m_at] != ';') {
            readToken();
            continue;
        }
        ++m_at;
        all.append(m_section);
        m_section.clear();
    }
    all.append(m_section);
    return all;
}

void Scanner::readToken()
{
    if (take("am/pm")) {
        m_section.append(Token{Token::AmPm, {}, 2});
        return;
    }
    if (take("a/p")) {
        add(Token::AmPm);
        return;
    }
    for (const char *general : {"general", "standard", "standaard", "est\xe1ndar", "geral"}) { // people write it in their language
        if (take(general)) {
            add(Token::General);
            return;
        }
    }
    const QChar c = m_code[m_at];
    switch (englishLetter().unicode()) {
    case '"': {
        const int end = m_code.indexOf('"', m_at + 1);
        if (end >= 0)
            addLiteral(m_code.mid(m_at + 1, end - m_at - 1));
        else
            addLiteral(m_code.mid(m_at + 1));
        m_at = end < 0 ? m_code.size() : end + 1;
        return;
    }
    case '\\':
        addLiteral(m_code.mid(m_at + 1, 1));
        m_at += 2;
        return;
    case '_': // a blank as wide as the next character
        addLiteral(QStringLiteral(" "));
        m_at += 2;
        return;
    case '*':
        if (m_at + 1 < m_code.size())
            m_section.append(Token{Token::Fill, at(1)});
        m_at += 2;
        return;
    case '@':
        add(Token::TextContent);
        break;
    case '%':
        add(Token::Percent);
        break;
    case '[':
        readBracket();
        return;
    case 'y':
        readLetters(Token::Year, 4);
        return;
    case 'm':
        readLetters(Token::Month, 5);
        return;
    case 'd':
        readLetters(Token::Day, 4);
        return;
    case 'a': // the day of the week, as Japanese has it
        if (repeated() > 2)
            return readLetters(Token::Day, 4);
        addLiteral(c);
        break;
    case 'h':
        readLetters(Token::Hour, 2);
        return;
    case 's':
        readLetters(Token::Second, 2);
        return;
    default:
        if (isDigitMark(c)) {
            readDigits();
            return;
        }
        addLiteral(c);
    }
    ++m_at;
}

/// A colour, a currency, a condition, a language, a time that counts on.
void Scanner::readBracket()
{
    int end = m_code.indexOf(']', m_at);
    if (end < 0)
        end = m_code.size();
    const QString inside = m_code.mid(m_at + 1, end - m_at - 1);
    m_at = end + 1;
    if (inside.startsWith('$')) {
        const int dash = inside.indexOf('-', 1);
        const QString symbol = inside.mid(1, dash < 0 ? -1 : dash - 1);
        const quint32 language = dash < 0 ? 0 : inside.mid(dash + 1).toUInt(nullptr, 16);
        m_section.append(Token{symbol.isEmpty() ? Token::Language : Token::Currency, symbol, 1, language});
        return;
    }
    static const QRegularExpression condition(QStringLiteral("^(<>|[<>]=?|=)-?[0-9.]+$"));
    if (const QString compact = QString(inside).remove(' '); condition.match(compact).hasMatch()) {
        m_section.append(Token{Token::Condition, compact});
        return;
    }
    const QString letters = inside.toLower();
    const auto isRunOf = [&](char letter) { return !letters.isEmpty() && letters.count(QChar(letter)) == letters.size(); };
    const int count = letters.size();
    if (isRunOf('h'))
        m_section.append(Token{Token::Hour, {}, count, 0, true});
    else if (isRunOf('m'))
        m_section.append(Token{Token::Minute, {}, count, 0, true});
    else if (isRunOf('s'))
        m_section.append(Token{Token::Second, {}, count, 0, true});
    else if (!inside.isEmpty() && inside[0].isLetter())
        m_section.append(Token{Token::Color, inside});
}

void Scanner::readDigits()
{
    const int start = m_at;
    bool point = false;
    while (m_at < m_code.size()) {
        const QChar c = m_code[m_at];
        const bool sign = at(1) == '+' || at(1) == '-';
        if (isDigitMark(c) || (c == '/' && (at(1) == '?' || at(1) == '#' || at(1).isDigit()))) {
            point = point || c == '.';
            ++m_at;
        } else if ((c == 'E' || c == 'e') && sign) {
            m_at += 2;
        } else if (c == ' ' && !point && (at(1) == '?' || at(1) == '/')) {
            ++m_at; // between the whole number and its fraction
        } else if (c.isDigit() && m_at > start && (m_code[m_at - 1] == '/' || m_code[m_at - 1].isDigit())) {
            ++m_at; // a fixed denominator
        } else {
            break;
        }
    }
    m_section.append(Token{Token::Digits, m_code.mid(start, m_at - start)});
}

void Scanner::readLetters(Token::Type type, int longest)
{
    const int count = qMin(repeated(), longest);
    m_section.append(Token{type, {}, count});
    m_at += count;
}

void Scanner::addLiteral(const QString &text)
{
    if (text.isEmpty())
        return;
    if (!m_section.isEmpty() && m_section.last().type == Token::Literal)
        m_section.last().text += text;
    else
        m_section.append(Token{Token::Literal, text});
}

bool Scanner::take(const char *word)
{
    const QLatin1String wanted(word);
    if (m_code.midRef(m_at, wanted.size()).compare(wanted, Qt::CaseInsensitive) != 0)
        return false;
    m_at += wanted.size();
    return true;
}

QChar Scanner::englishLetter() const
{
    const QChar letter = m_code[m_at].toLower();
    return letter == m_letters.day ? 'd' : (letter == m_letters.year ? 'y' : letter);
}

int Scanner::repeated() const
{
    int end = m_at;
    while (end < m_code.size() && m_code[end].toLower() == m_code[m_at].toLower())
        ++end;
    return end - m_at;
}

bool isDateOrTime(const Token &token)
{
    return token.type >= Token::AmPm;
}

/// M stands for months and for minutes: minutes follow hours or come before seconds, or behind them if they haven't come yet.
void resolveMinutes(NumberFormatSection &section)
{
    for (int i = 0; i < section.size(); ++i) {
        if (section[i].type != Token::Month || section[i].count > 2)
            continue;
        int before = i - 1, after = i + 1;
        while (before >= 0 && !isDateOrTime(section[before]))
            --before;
        while (after < section.size() && !isDateOrTime(section[after]))
            ++after;
        const bool afterHours = before >= 0 && section[before].type == Token::Hour;
        const bool beforeSeconds = after < section.size() && section[after].type == Token::Second;
        const bool afterSeconds = before >= 0 && section[before].type == Token::Second
            && std::none_of(section.begin(), section.begin() + i, [](const Token &token) { return token.type == Token::Minute; });
        if (afterHours || beforeSeconds || afterSeconds)
            section[i].type = Token::Minute;
    }
}
}

QVector<NumberFormatSection> numberFormatSections(const QString &code, const NumberFormatLetters &letters)
{
    QVector<NumberFormatSection> sections = Scanner(code, letters).sections();
    for (NumberFormatSection &section : sections)
        resolveMinutes(section);
    return sections;
}
