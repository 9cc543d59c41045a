// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Token.h"

#include <algorithm>

namespace Orvanta::Abacon
{
const Token Token::null;

Token::Token(Type type, const QString &text, int pos, const QString &source)
    : m_type(type)
    , m_pos(pos)
    , m_text(text)
    , m_source(source.isNull() ? text : source)
{
}

bool Token::asBoolean() const
{
    return isBoolean() && m_text.compare("true", Qt::CaseInsensitive) == 0;
}

qint64 Token::asInteger() const
{
    return isInteger() ? m_text.toLongLong() : 0;
}

double Token::asFloat() const
{
    if (!isFloat())
        return 0.0;
    // ",5" keeps the decimal symbol it begins with.
    return m_text.at(0).isDigit() ? m_text.toDouble() : QString('.' + m_text.midRef(1)).toDouble();
}

QString Token::asString() const
{
    return isString() ? m_text.mid(1, m_text.length() - 2) : QString();
}

QString Token::asError() const
{
    return isError() ? m_text : QString();
}

Token::Op Token::asOperator() const
{
    static const struct {
        QString text;
        Op op;
        // clang-format off
    } operators[] = {
        {"+", OpPlus},         {"-", OpMinus},      {QChar(0x2212), OpMinus},     {"*", OpTimes},          {QChar(0xD7), OpTimes},
        {"/", OpDivide},       {QChar(0xF7), OpDivide}, {QChar(0x2215), OpDivide}, {"^", OpPower},         {" ", OpSpace},
        {"(", OpOpenParen},    {")", OpCloseParen}, {",", OpComma},               {";", OpSemicolon},      {"&", OpAmpersand},
        {"=", OpEqual},        {"==", OpEqual},     {"<>", OpNotEqual},           {"!=", OpNotEqual},      {"<", OpLess},
        {">", OpGreater},      {"<=", OpLessEqual}, {">=", OpGreaterEqual},       {"%", OpPercent},        {"{", OpOpenBrace},
        {"}", OpCloseBrace},   {"|", OpPipe},       {"~", OpTilde},          {":", OpColon},
    };
    // clang-format on
    if (!isOperator())
        return OpNone;
    const auto found = std::find_if(std::begin(operators), std::end(operators), [&](const auto &entry) { return entry.text.at(0) == m_text.at(0) && entry.text == m_text; });
    return found == std::end(operators) ? OpNone : found->op;
}

QString Token::sheetName() const
{
    if (!isCell() && !isRange())
        return QString();
    if (!m_source.startsWith('\''))
        return m_text.left(std::max(m_text.indexOf('!'), 0));
    int end = m_source.indexOf('\'', 1);
    while (end >= 0 && end + 1 < m_source.length() && m_source.at(end + 1) == '\'')
        end = m_source.indexOf('\'', end + 2);
    return m_source.mid(1, end - 1).replace("''", "'");
}

QString Token::description() const
{
    static const char *const names[] = {"Unknown", "Boolean", "Integer", "Float", "String", "Operator", "Cell", "Range", "Identifier", "Error"};
    return QString("%1  %2 : %3").arg(QString::number(m_pos), QString(names[m_type]).rightJustified(10), m_text);
}
}
