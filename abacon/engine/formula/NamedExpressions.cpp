// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NamedExpressions.h"

#include "CalculationSettings.h"
#include "Map.h"
#include "OdfFormula.h"
#include "Region.h"
#include "RelativeFormula.h"
#include "Sheet.h"

#include <VyXml.h>
#include <VyXmlElement.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

#include <QRegularExpression>
#include <QStringList>

using namespace Orvanta::Abacon;

QStringList NamedExpressions::names() const
{
    QStringList names;
    for (const Expression &expression : m_expressions)
        names.append(expression.name);
    return names;
}

QString NamedExpressions::formulaFor(const QString &name, const Cell &cell) const
{
    const auto expression = m_expressions.constFind(name.toLower());
    return expression == m_expressions.cend() ? QString() : RelativeFormula::formulaFor(cell, expression->formula, expression->baseCell);
}

QStringList NamedExpressions::edit(const std::function<void(QString *, QString *)> &edit)
{
    QStringList changed;
    for (Expression &expression : m_expressions) {
        const QString formula = expression.formula;
        const QString baseCell = expression.baseCell;
        edit(&expression.formula, &expression.baseCell);
        if (expression.formula == formula && expression.baseCell == baseCell)
            continue;
        changed.append(expression.name);
    }
    return changed;
}

NamedExpressions NamedExpressions::take(const QString &name)
{
    NamedExpressions taken;
    const auto expression = m_expressions.find(name.toLower());
    if (expression != m_expressions.end()) {
        taken.m_expressions.insert(expression.key(), *expression);
        m_expressions.erase(expression);
    }
    return taken;
}

NamedExpressions NamedExpressions::changedSince(const NamedExpressions &former) const
{
    NamedExpressions changed;
    for (auto expression = former.m_expressions.cbegin(); expression != former.m_expressions.cend(); ++expression) {
        const Expression now = m_expressions.value(expression.key());
        if (now.formula != expression->formula || now.baseCell != expression->baseCell)
            changed.m_expressions.insert(expression.key(), *expression);
    }
    return changed;
}

QStringList NamedExpressions::restore(const NamedExpressions &former)
{
    QStringList names;
    for (auto expression = former.m_expressions.cbegin(); expression != former.m_expressions.cend(); ++expression) {
        m_expressions.insert(expression.key(), *expression);
        names.append(expression->name);
    }
    return names;
}

void NamedExpressions::loadOdf(const VyXmlElement &element, const Localization *locale)
{
    const QString name = element.attributeNS(VyXmlNS::table, "name");
    if (name.isEmpty() || contains(name) || element.namespaceURI() != VyXmlNS::table)
        return;
    QString formula = element.attributeNS(VyXmlNS::table, "expression").trimmed();
    QString prefix = Odf::takePrefix(formula);
    if (element.is(VyXmlNS::table, "named-range")) {
        formula = '[' + element.attributeNS(VyXmlNS::table, "cell-range-address") + ']';
        prefix = "of:";
    }
    if (formula.startsWith('='))
        formula.remove(0, 1);
    formula = Odf::decodeFormula('=' + formula, locale, prefix).mid(1);
    const QString baseCell = element.attributeNS(VyXmlNS::table, "base-cell-address");
    const QString use = element.attributeNS(VyXmlNS::table, "range-usable-as");
    m_expressions.insert(name.toLower(), {name, formula, baseCell, {VyXml::toXml(element), formula, baseCell}, use});
}

/// Programs drop a name that was written for a cell of a missing sheet. Where the cell lies on any other doesn't matter.
static QString baseCellIn(const Map *map, const QString &baseCell)
{
    const QPoint cell = RelativeFormula::baseCell(baseCell);
    if (cell.isNull() || map->count() == 0 || Region(Region::loadOdf(baseCell), map).firstSheet())
        return baseCell;
    return Odf::convertRefToBase(Region::quotedSheetName(map->sheet(0)->sheetName()), QRect(cell, cell));
}

void NamedExpressions::saveOdf(VyXmlWriter &writer, const Map *map) const
{
    const Localization *const locale = map->calculationSettings()->locale();
    for (const Expression &expression : m_expressions) {
        const QString baseCell = baseCellIn(map, expression.baseCell);
        const Markup &markup = expression.markup;
        if (!markup.text.isEmpty() && expression.formula == markup.formula && baseCell == markup.baseCell) {
            writer.addCompleteElement(markup.text);
            continue;
        }
        const QString formula = Odf::encodeFormula('=' + expression.formula, locale);
        static const QRegularExpression cells("^=\\[([^\\[\\]#]+)\\]$");
        const QString range = expression.use.isEmpty() ? QString() : cells.match(formula).captured(1);
        writer.startElement(range.isEmpty() ? "table:named-expression" : "table:named-range");
        writer.addAttribute("table:name", expression.name);
        if (!baseCell.isEmpty())
            writer.addAttribute("table:base-cell-address", baseCell);
        if (range.isEmpty()) {
            writer.addAttribute("table:expression", formula);
        } else {
            writer.addAttribute("table:cell-range-address", range);
            writer.addAttribute("table:range-usable-as", expression.use);
        }
        writer.endElement();
    }
}
