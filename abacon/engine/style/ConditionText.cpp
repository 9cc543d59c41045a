// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ConditionText.h"

#include <QLocale>

namespace Orvanta::Abacon::ConditionText
{
namespace
{
/// Longer signs first; of two for the same comparison the first is written.
// clang-format off
constexpr struct { const char *text; Conditional::Type comparison; } signs[] = {
    {"<=", Conditional::LessOrEqual}, {">=", Conditional::GreaterOrEqual}, {"!=", Conditional::NotEqual}, {"<>", Conditional::NotEqual},
    {"<", Conditional::Less},         {">", Conditional::Greater},         {"=", Conditional::Equal},
};
// clang-format on
}

QString constant(const Value &value)
{
    switch (value.type()) {
    case Value::Boolean: return value.asBoolean() ? "TRUE()" : "FALSE()";
    case Value::Integer: return QString::number(value.asInteger());
    case Value::Float: return QString::number(value.asFloat(), 'g', QLocale::FloatingPointShortest);
    case Value::String: return quoted(value.asString());
    default: return QString();
    }
}

std::optional<Value> readConstant(const QString &text)
{
    const QString trimmed = text.trimmed();
    if (trimmed.isEmpty())
        return Value::empty();
    if (trimmed.compare("TRUE()", Qt::CaseInsensitive) == 0 || trimmed.compare("TRUE", Qt::CaseInsensitive) == 0)
        return Value(true);
    if (trimmed.compare("FALSE()", Qt::CaseInsensitive) == 0 || trimmed.compare("FALSE", Qt::CaseInsensitive) == 0)
        return Value(false);

    if (trimmed.size() > 1 && trimmed.startsWith('"') && trimmed.endsWith('"')) {
        QString content = trimmed.mid(1, trimmed.size() - 2);
        if (QString(content).remove("\"\"").contains('"'))
            return std::nullopt; // several texts
        return Value(content.replace("\"\"", "\""));
    }

    bool isNumber = false;
    const qint64 integer = trimmed.toLongLong(&isNumber);
    if (isNumber)
        return Value(integer);
    const double number = trimmed.toDouble(&isNumber);
    if (isNumber && qIsFinite(number))
        return Value(number);
    return std::nullopt;
}

QString quoted(const QString &text)
{
    return '"' + QString(text).replace('"', "\"\"") + '"';
}

QString sign(Conditional::Type comparison)
{
    for (const auto &sign : signs) {
        if (sign.comparison == comparison)
            return QString::fromLatin1(sign.text);
    }
    return QString();
}

Conditional::Type takeSign(QString &text)
{
    for (const auto &sign : signs) {
        if (text.startsWith(QLatin1String(sign.text))) {
            text = text.mid(int(qstrlen(sign.text))).trimmed();
            return sign.comparison;
        }
    }
    return Conditional::None;
}

QStringList arguments(const QString &text, QChar separator)
{
    QStringList result;
    QChar quote;
    int depth = 0;
    int start = 0;
    for (int i = 0; i < text.size(); ++i) {
        const QChar c = text.at(i);
        if (!quote.isNull()) {
            if (c == quote)
                quote = QChar();
        } else if (c == '"' || c == '\'') {
            quote = c;
        } else if (c == '(' || c == '[' || c == '{') {
            ++depth;
        } else if (c == ')' || c == ']' || c == '}') {
            --depth;
        } else if (c == separator && depth == 0) {
            result.append(text.mid(start, i - start).trimmed());
            start = i + 1;
        }
    }
    result.append(text.mid(start).trimmed());
    return result;
}
}
