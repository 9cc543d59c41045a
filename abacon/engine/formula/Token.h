// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QString>
#include <QVector>

namespace Orvanta::Abacon
{
/**
 * One word of a formula.
 *
 * text() is what the word means to the engine: numbers have "." as decimal point, sheet names and strings have lost
 * their inner quotes. source() is what was written; whoever puts a formula together again copies that.
 */
class ABACONODF_EXPORT Token
{
public:
    enum Type {
        Unknown,
        Boolean,
        Integer,
        Float,
        String,
        Operator,
        Cell,
        Range,
        Identifier,
        Error,
    };
    enum Op {
        // clang-format off
        OpNone, OpPlus, OpMinus, OpTimes, OpDivide, OpPower, OpSpace, OpOpenParen, OpCloseParen, OpComma, OpSemicolon, OpAmpersand,
        OpEqual, OpNotEqual, OpLess, OpGreater, OpLessEqual, OpGreaterEqual, OpPercent, OpOpenBrace, OpCloseBrace, OpPipe, OpTilde, OpColon
    };
    // clang-format on

    explicit Token(Type type = Unknown, const QString &text = QString(), int pos = -1, const QString &source = QString());
    static const Token null;

    Type type() const { return m_type; }
    const QString &text() const { return m_text; }
    const QString &source() const { return m_source; }
    /// Where the source begins, counted from the character after the leading "=".
    int pos() const { return m_pos; }

    bool isBoolean() const { return m_type == Boolean; }
    bool isInteger() const { return m_type == Integer; }
    bool isFloat() const { return m_type == Float; }
    bool isNumber() const { return m_type == Integer || m_type == Float; }
    bool isString() const { return m_type == String; }
    bool isOperator() const { return m_type == Operator; }
    bool isCell() const { return m_type == Cell; }
    bool isRange() const { return m_type == Range; }
    bool isIdentifier() const { return m_type == Identifier; }
    bool isError() const { return m_type == Error; }

    bool asBoolean() const;
    qint64 asInteger() const;
    double asFloat() const;
    QString asString() const;
    QString asError() const;
    Op asOperator() const;
    QString sheetName() const;

    QString description() const;

private:
    Type m_type;
    int m_pos;
    QString m_text;
    QString m_source;
};
}

Q_DECLARE_TYPEINFO(Orvanta::Abacon::Token, Q_MOVABLE_TYPE);

namespace Orvanta::Abacon
{
/// The words of a formula. Not valid: some of them could not be read.
class ABACONODF_EXPORT Tokens : public QVector<Token>
{
public:
    bool valid() const { return m_valid; }
    void setValid(bool valid) { m_valid = valid; }

private:
    bool m_valid = true;
};
}
