// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

namespace Orvanta::Abacon
{
class Value;

/**
 * Numbers and texts as formulas write them, one behind the other: 2.50;"a;b";
 *
 * Formulas that differ in nothing else share a program, and each cell keeps its own ones here.
 */
class Literals
{
public:
    /// How long the literal is that begins there; 0 for anything else, and for numbers that are written in an unusual way: 1E3, .5, 007.
    static int length(const QChar *text, const QChar *end, QChar decimalSign);

    bool isEmpty() const { return m_text.isEmpty(); }
    void clear() { m_text.clear(); }
    void reserve(int length) { m_text.reserve(length); }
    void append(QStringView literal, QChar decimalSign);
    Value value(int index) const;

    /// Goes through them from the first to the last.
    class Reader
    {
    public:
        explicit Reader(const Literals &literals)
            : m_next(literals.m_text.constData()), m_end(m_next + literals.m_text.length()) { }
        QStringView next();

    private:
        const QChar *m_next;
        const QChar *const m_end;
    };

    bool operator==(const Literals &other) const { return m_text == other.m_text; }
    bool operator!=(const Literals &other) const { return m_text != other.m_text; }

private:
    QString m_text;
};
}

Q_DECLARE_TYPEINFO(Orvanta::Abacon::Literals, Q_MOVABLE_TYPE);
