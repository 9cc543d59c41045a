// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EnhancedFormula.h"

#include "Dom.h"

#include <QRegularExpression>
#include <QScopedValueRollback>
#include <QtMath>

namespace
{
/// No shape nests its formulas this deep, but a file might.
constexpr int maximumDepth = 200;
constexpr qreal hundredthsOfMillimetresPerPoint = 2540.0 / 72;

QStringList tokens(const QString &formula)
{
    static const QRegularExpression token("[?$]?[A-Za-z_]\\w*|\\$\\d+|(\\d+\\.?\\d*|\\.\\d+)([eE][-+]?\\d+)?|[-+*/(),]");
    QStringList found;
    auto matches = token.globalMatch(formula);
    while (matches.hasNext())
        found.append(matches.next().captured());
    return found;
}
}

EnhancedFormula::EnhancedFormula(const QDomElement &geometry, const QSizeF &size, const QSizeF &growth)
{
    const QSizeF logicalSize = size * hundredthsOfMillimetresPerPoint;
    const QStringList box = Dom::attribute(geometry, "svg:viewBox").split(QRegularExpression("[\\s,]+"), Qt::SkipEmptyParts);
    if (box.size() == 4)
        m_viewBox = QRectF(box[0].toDouble(), box[1].toDouble(), box[2].toDouble(), box[3].toDouble());
    if (m_viewBox.width() <= 0 || m_viewBox.height() <= 0)
        m_viewBox = QRectF(QPointF(), logicalSize);

    m_constants = {
        {"pi", M_PI},
        {"left", m_viewBox.left()},
        {"top", m_viewBox.top()},
        {"right", m_viewBox.right() + growth.width()},
        {"bottom", m_viewBox.bottom() + growth.height()},
        {"width", m_viewBox.width() + growth.width()},
        {"height", m_viewBox.height() + growth.height()},
        {"logwidth", logicalSize.width()},
        {"logheight", logicalSize.height()},
        {"xstretch", Dom::attribute(geometry, "draw:path-stretchpoint-x").toDouble()},
        {"ystretch", Dom::attribute(geometry, "draw:path-stretchpoint-y").toDouble()},
        {"hasstroke", 1},
        {"hasfill", 1},
    };
    const QStringList modifiers = Dom::attribute(geometry, "draw:modifiers").split(QRegularExpression("[\\s,]+"), Qt::SkipEmptyParts);
    for (const QString &modifier : modifiers)
        m_modifiers.append(modifier.toDouble());
    for (QDomElement child = geometry.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (Dom::name(child) == "draw:equation")
            m_equations.insert(Dom::attribute(child, "draw:name"), Dom::attribute(child, "draw:formula"));
    }
}

qreal EnhancedFormula::value(const QString &formula)
{
    if (m_depth >= maximumDepth)
        return 0;
    const QScopedValueRollback<int> depth(m_depth, m_depth + 1);
    const QScopedValueRollback<QStringList> outerTokens(m_tokens, tokens(formula));
    const QScopedValueRollback<int> outerNext(m_next, 0);
    const qreal result = sum();
    return qIsFinite(result) ? result : 0;
}

bool EnhancedFormula::take(const char *token)
{
    if (m_tokens.value(m_next) != token)
        return false;
    ++m_next;
    return true;
}

qreal EnhancedFormula::sum()
{
    if (m_depth >= maximumDepth)
        return 0;
    const QScopedValueRollback<int> depth(m_depth, m_depth + 1);
    qreal result = product();
    for (;;) {
        if (take("+"))
            result += product();
        else if (take("-"))
            result -= product();
        else
            return result;
    }
}

qreal EnhancedFormula::product()
{
    qreal result = factor();
    for (;;) {
        if (take("*"))
            result *= factor();
        else if (take("/"))
            result /= factor();
        else
            return result;
    }
}

qreal EnhancedFormula::factor()
{
    qreal sign = 1;
    while (take("-"))
        sign = -sign;
    take("+");
    if (take("(")) {
        const qreal result = sum();
        take(")");
        return sign * result;
    }
    const QString token = m_tokens.value(m_next++);
    return sign * (take("(") ? call(token) : named(token));
}

qreal EnhancedFormula::call(const QString &function)
{
    QVector<qreal> arguments;
    do {
        arguments.append(sum());
    } while (take(","));
    take(")");

    const qreal x = arguments.value(0);
    const qreal y = arguments.value(1);
    if (function == "abs")
        return qAbs(x);
    if (function == "sqrt")
        return std::sqrt(x);
    if (function == "sin")
        return std::sin(x);
    if (function == "cos")
        return std::cos(x);
    if (function == "tan")
        return std::tan(x);
    if (function == "atan")
        return std::atan(x);
    if (function == "atan2")
        return std::atan2(x, y);
    if (function == "min")
        return qMin(x, y);
    if (function == "max")
        return qMax(x, y);
    if (function == "if")
        return x > 0 ? y : arguments.value(2);
    return 0;
}

qreal EnhancedFormula::named(const QString &name)
{
    if (name.startsWith('$'))
        return m_modifiers.value(name.mid(1).toInt());
    if (name.startsWith('?'))
        return equation(name.mid(1));
    const auto constant = m_constants.constFind(name);
    return constant == m_constants.cend() ? name.toDouble() : *constant;
}

qreal EnhancedFormula::equation(const QString &name)
{
    if (!m_results.contains(name)) {
        m_results.insert(name, 0); // what an equation gets that asks for itself
        m_results.insert(name, value(m_equations.value(name)));
    }
    return m_results.value(name);
}
