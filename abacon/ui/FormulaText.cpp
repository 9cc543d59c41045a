// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FormulaText.h"

#include <CalculationSettings.h>
#include <Formula.h>
#include <Map.h>
#include <Sheet.h>
#include <Token.h>

#include <QHash>
#include <QRegularExpression>

#include <algorithm>

using namespace Orvanta::Abacon;

FormulaText::FormulaText(const QString &text, Sheet *sheet)
    : m_text(text)
{
    if (!text.startsWith('=') || !sheet)
        return;
    constexpr int most = 500; // nobody follows more of them on the sheet, and they are read anew with each key
    QHash<QString, int> places;
    for (const Token &token : Formula(sheet).scan(text, sheet->map()->calculationSettings()->locale())) {
        const int start = token.pos() + 1; // behind the "="
        const int length = token.source().size();
        if (token.isOperator() && length > 0)
            m_operators.append({start, start + length, token.source().back()});
        if ((!token.isCell() && !token.isRange()) || m_references.size() == most)
            continue;
        const Region region(token.source(), sheet->map(), sheet);
        if (!region.isValid() || region.isEmpty())
            continue;
        const QString name = region.name();
        const int place = *places.insert(name, places.value(name, places.size()));
        m_references.append({start, length, region, place});
    }
    m_distinctCount = places.size();
}

/// Nothing but ";" lies between them.
bool FormulaText::isGroup(int first, int second) const
{
    const int from = m_references.at(first).end();
    return m_text.mid(from, m_references.at(second).start - from).trimmed() == ";";
}

QPair<int, int> FormulaText::groupAt(int cursor) const
{
    for (int i = 0; i < m_references.size(); ++i) {
        if (cursor < m_references.at(i).start || cursor > m_references.at(i).end())
            continue;
        int first = i;
        int last = i;
        while (first > 0 && isGroup(first - 1, first))
            --first;
        while (last + 1 < m_references.size() && isGroup(last, last + 1))
            ++last;
        return {first, last - first + 1};
    }
    return {int(std::count_if(m_references.begin(), m_references.end(), [=](const Reference &r) { return r.end() <= cursor; })), 0};
}

bool FormulaText::takesReference(int cursor) const
{
    if (!m_text.startsWith('=') || cursor < 1)
        return false;
    if (groupAt(cursor).second > 0)
        return true;
    const QString before = m_text.left(cursor).trimmed();
    if (before.size() == 1)
        return true;
    const auto isRightBefore = [&](const Operator &op) { return op.end == before.size(); };
    const auto found = std::find_if(m_operators.begin(), m_operators.end(), isRightBefore);
    return found != m_operators.end() && !QString(")}%").contains(found->sign);
}

QPair<int, int> FormulaText::bracketsAt(int cursor) const
{
    const auto isBracket = [](const Operator &op) { return op.sign == '(' || op.sign == ')'; };
    int found = -1;
    for (int i = 0; i < m_operators.size(); ++i) {
        // An opening one counts best with the cursor before it, a closing one with the cursor behind.
        const Operator &op = m_operators.at(i);
        if (isBracket(op) && (op.start == cursor || op.end == cursor) && (found < 0 || (op.sign == '(') == (op.start == cursor)))
            found = i;
    }
    if (found < 0)
        return {-1, -1};
    const int step = m_operators.at(found).sign == '(' ? 1 : -1;
    int depth = 0;
    for (int i = found; i >= 0 && i < m_operators.size(); i += step) {
        if (isBracket(m_operators.at(i)))
            depth += m_operators.at(i).sign == '(' ? 1 : -1;
        if (depth == 0)
            return {m_operators.at(found).start, m_operators.at(i).start};
    }
    return {m_operators.at(found).start, -1};
}

int FormulaText::openBrackets() const
{
    int open = 0;
    for (const Operator &op : m_operators)
        open += op.sign == '(' ? 1 : (op.sign == ')' ? -1 : 0);
    return std::max(open, 0);
}

bool FormulaText::isReference(const QString &text)
{
    const Tokens tokens = Formula().scan('=' + text);
    return tokens.valid() && !tokens.isEmpty() && std::all_of(tokens.begin(), tokens.end(), [](const Token &token) {
               return token.isCell() || token.isRange() || token.asOperator() == Token::OpSemicolon;
           });
}

bool FormulaText::isName(const QString &text)
{
    const Tokens tokens = Formula().scan('=' + text);
    return tokens.valid() && tokens.count() == 1 && tokens.first().type() == Token::Identifier;
}

QString FormulaText::nameAtEnd(const QString &formula)
{
    const Tokens tokens = Formula().scan(formula);
    const bool isName = tokens.valid() && !tokens.isEmpty() && tokens.last().type() == Token::Identifier;
    return isName && formula.endsWith(tokens.last().text()) ? tokens.last().text() : QString();
}

QString FormulaText::permuted(const QString &reference)
{
    // A sheet's name, then one or two corners of which a column or a row may be missing
    static const QRegularExpression parts("^(.*!)?(\\$?)([A-Za-z]*)(\\$?)([0-9]*)(?:(:)(\\$?)([A-Za-z]*)(\\$?)([0-9]*))?$");
    const QRegularExpressionMatch match = parts.match(reference);
    if (!match.hasMatch())
        return QString();
    const int lines[] = {3, 5, 8, 10}; // left, top, right, bottom
    QVector<int> present;
    int fixed = 0;
    for (int line : lines) {
        if (match.captured(line).isEmpty())
            continue;
        present.append(line);
        // A lone row has its dollar where a column would have it.
        const bool isFixed = !match.captured(line - 1).isEmpty() || (match.captured(line - 2).isEmpty() && (line == 5 || line == 10) && !match.captured(line - 3).isEmpty());
        fixed = 2 * fixed + (isFixed ? 1 : 0);
    }
    if (present.isEmpty())
        return QString();
    const int next = (fixed + 1) % (1 << present.size());
    QString text = match.captured(1);
    for (int i = 0; i < present.size(); ++i) {
        if (present.at(i) > 5 && (i == 0 || present.at(i - 1) <= 5))
            text += ':';
        if (next & (1 << (present.size() - 1 - i)))
            text += '$';
        text += match.captured(present.at(i));
    }
    return text;
}
