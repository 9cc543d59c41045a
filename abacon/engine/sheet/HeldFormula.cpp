// SPDX-License-Identifier: LGPL-2.0-or-later
#include "HeldFormula.h"

#include "CalculationSettings.h"
#include "DependencyManager.h"
#include "Formula.h"
#include "Map.h"
#include "MovedCells.h"
#include "OdfFormula.h"

#include <algorithm>

using namespace Orvanta::Abacon;

HeldFormula::HeldFormula(const QString &text, Sheet *sheet)
    : m_text(text)
    , m_sheet(sheet)
{
    if (!sheet)
        return;
    m_followed = sheet->map()->referenceEdits();
    m_locale = *sheet->map()->calculationSettings()->locale();
}

QString HeldFormula::text(Sheet *reader) const
{
    if (!m_sheet)
        return m_text;
    return m_text.startsWith('=') ? present(m_text, reader) : present('=' + m_text, reader).mid(1);
}

/// What nobody can read, such as a text whose quotes aren't closed yet, stays between the parts that follow.
QString HeldFormula::present(const QString &formula, Sheet *reader) const
{
    Formula result(m_sheet, Cell(m_sheet, 1, 1));
    const Tokens tokens = result.scan(formula, &m_locale);
    const auto unknown = std::find_if(tokens.begin(), tokens.end(), [](const Token &token) { return token.type() == Token::Unknown; });
    if (unknown != tokens.end()) {
        const int start = unknown->pos() + 1, end = start + unknown->source().size();
        return present(formula.left(start), reader) + formula.mid(start, end - start) + present('=' + formula.mid(end), reader).mid(1);
    }
    const Map *const map = m_sheet->map();
    result.setExpression(Odf::translatedFormula(formula, m_locale, *map->calculationSettings()->locale()));
    const QString now = map->referenceEdits().since(m_followed).sameCells(result, m_sheet);
    if (!reader || reader == m_sheet)
        return now;
    Formula there(reader);
    there.setExpression(now);
    return DependencyManager::movedExpression(there, MovedCells(), m_sheet);
}
