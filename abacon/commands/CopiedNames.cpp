// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CopiedNames.h"

#include <CalculationSettings.h>
#include <Cell.h>
#include <CellStorage.h>
#include <ConditionText.h>
#include <Formula.h>
#include <Map.h>
#include <NamedAreaManager.h>
#include <NamedExpressions.h>
#include <OdfFormula.h>
#include <Sheet.h>
#include <Style.h>
#include <Value.h>

#include <algorithm>

namespace Orvanta::Abacon
{
static const Localization *localeOf(const Sheet *sheet)
{
    return sheet->map()->calculationSettings()->locale();
}

/// What the only one of these cells holds, if everybody may see it; else nothing.
static QString constantIn(const Region &cells)
{
    if (!cells.isValid() || !cells.isSingular())
        return QString();
    const Cell cell(cells.firstSheet(), cells.firstRange().topLeft());
    const bool isSecret = cell.sheet()->isProtected() && !cell.style().notProtected() && cell.style().hideAll();
    return isSecret ? QString() : ConditionText::constant(cell.value());
}

static bool hasReferences(const Formula &formula)
{
    bool hasAny = false;
    formula.withReferences([&](const Token &) {
        hasAny = true;
        return QString();
    });
    return hasAny;
}

CopiedNames::CopiedNames(const Region &copied)
{
    Sheet *const sheet = copied.firstSheet();
    const NamedAreaManager *const names = sheet->map()->namedAreaManager();
    QStringList known = names->areaNames() + names->expressions().names() + sheet->names().names();
    for (const Sheet *other : sheet->map()->sheetList())
        known += other->cellStorage()->databaseNames();
    const auto isCopied = [&](const Region &cells) {
        return cells.firstSheet() == sheet && std::any_of(copied.constBegin(), copied.constEnd(), [&](const Region::Element &part) { return part.contains(cells.firstRange()); });
    };
    for (const QString &name : qAsConst(known)) {
        const NamedAreaManager::Meaning meaning = names->meaning(name, Cell(sheet, 1, 1));
        const Region area = meaning.cells.isValid() ? meaning.cells : names->areaFor(name, sheet);
        Formula formula(sheet);
        formula.setExpression(meaning.formula);
        if (area.isValid())
            insert({name, constantIn(area), isCopied(area) ? area.firstRange() : QRect()});
        else
            insert({name, hasReferences(formula) ? QString() : Odf::encodeFormula(meaning.formula, localeOf(sheet)).mid(1), QRect()});
    }
}

auto CopiedNames::usedBy(const Formula &formula) const -> QMap<QString, Meaning>
{
    QMap<QString, Meaning> used;
    formula.withNames([&](const Token &token) {
        const auto meaning = m_meanings.constFind(token.text().toLower());
        if (meaning != m_meanings.cend())
            used.insert(meaning.key(), *meaning);
        return QString();
    });
    return used;
}

QString CopiedNames::expression(const Formula &formula, const Cell &place) const
{
    Sheet *const sheet = place.sheet();
    NamedAreaManager *const names = sheet->map()->namedAreaManager();
    const QMap<QString, Meaning> used = usedBy(formula);
    if (std::any_of(used.begin(), used.end(), [](const Meaning &meaning) { return meaning.formula.isEmpty() && meaning.cells.isNull(); }))
        return QString();
    return formula.withNames([&](const Token &token) {
        const auto known = used.constFind(token.text().toLower());
        if (known == used.cend())
            return QString(); // nor did it stand for anything there
        const NamedAreaManager::Meaning here = names->meaning(known->name, place);
        const bool isFree = here.formula.isNull() && !here.cells.isValid();
        if (!known->cells.isNull()) {
            const Region cells(known->cells.translated(place.cellPosition() - formula.cell().cellPosition()), sheet);
            if (isFree)
                names->insert(cells, known->name);
            return isFree || here.cells == cells ? QString() : Region::loadOdf(Odf::convertRefToRange(Region::quotedSheetName(sheet->sheetName()), cells.firstRange()));
        }
        const QString meaning = Odf::decodeFormula('=' + known->formula, localeOf(sheet), "of:").mid(1);
        if (isFree) {
            NamedExpressions brought;
            brought.insert(known->name, meaning);
            names->replaceExpression(known->name, brought, sheet);
        }
        const bool isSame = isFree || here.formula.mid(1) == meaning || constantIn(here.cells) == known->formula;
        return isSame ? QString() : '(' + meaning + ')';
    });
}
}
