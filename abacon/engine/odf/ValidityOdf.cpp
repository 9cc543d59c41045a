// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Validity.h"

#include "CalculationSettings.h"
#include "Cell.h"
#include "ConditionText.h"
#include "Map.h"
#include "OdfConditionReader.h"
#include "OdfLoadingContext.h"
#include "RelativeFormula.h"
#include "Sheet.h"
#include "SheetPageStyle.h"
#include "ValueParser.h"

#include <VyXml.h>
#include <VyXmlNS.h>

namespace Orvanta::Abacon
{
namespace
{
// Reads one operand as a fixed value. No result means it is not a constant, which leads
// readCondition to keep the condition as a formula. For restrictions other than time and date,
// only the constant syntax counts.
std::optional<Value> readBound(const QString &text, Validity::Restriction restriction, const ValueParser &parser)
{
    if (const std::optional<Value> constant = ConditionText::readConstant(text))
        return constant;
    bool isRead = false; // as older files have them
    const Value value = restriction == Validity::Time ? parser.tryParseTime(text, &isRead)
        : restriction == Validity::Date               ? parser.tryParseDate(text, &isRead)
                                                      : Value();
    return isRead ? std::optional<Value>(value) : std::nullopt;
}

/// False if something else than constants stands there.
bool readBounds(Validity &validity, const OdfCondition &condition, const ValueParser &parser)
{
    std::optional<Value> bounds[2];
    for (int i = 0; i < condition.operands.count() && i < 2; ++i) {
        bounds[i] = readBound(condition.operands[i], condition.restriction, parser);
        // Leaves before any limit is set, so the validity holds no half-read bounds when the
        // caller turns to a formula.
        if (!bounds[i])
            return false;
    }
    if (condition.isRange() && !bounds[1]) {
        validity.setCondition(Conditional::None); // half a range limits nothing
        return true;
    }
    // A comparison with one operand uses only the minimum; a range from 1 to 10 puts 1 here and 10
    // into the maximum. With no operand at all the minimum is an empty value.
    validity.setMinimumValue(bounds[0].value_or(Value()));
    if (condition.isRange())
        validity.setMaximumValue(*bounds[1]);
    return true;
}

/// False if the entries stand in cells: a single word without quotes is the name of a range.
bool readEntries(Validity &validity, const QStringList &texts)
{
    QStringList entries;
    for (const QString &text : texts) {
        const std::optional<Value> constant = ConditionText::readConstant(text);
        if (!constant && texts.count() == 1)
            return false;
        // Quoted text loses its quotes, while numbers and unquoted words keep their spelling. The
        // operands "a", "b" and 5 give the entries a, b and 5. Empty entries are dropped.
        const QString entry = constant && constant->isString() ? constant->asString() : text;
        if (!entry.isEmpty())
            entries.append(entry);
    }
    validity.setValidityList(entries);
    return true;
}

// Tries to store the condition as constants or list entries; if that fails, or if it is a
// true/false formula to begin with, the operands are joined with semicolons and kept as a formula
// relative to the base cell.
void readCondition(Validity &validity, const OdfCondition &condition, const QString &baseCell, const ValueParser &parser)
{
    // A text-only restriction is written as a formula testing the base cell itself: for B2 that is
    // ISTEXT([.B2]). Only this exact spelling matches; any other goes on as an ordinary formula.
    if (condition.comparison == Conditional::IsTrueFormula && condition.operands == QStringList("ISTEXT([." + baseCell + "])"))
        return validity.setRestriction(Validity::Text);
    // Both are set before the bounds are read, because readBounds may replace the condition with
    // None.
    validity.setRestriction(condition.restriction);
    validity.setCondition(condition.comparison);
    // clang-format off
    const bool isConstant = condition.restriction == Validity::List ? readEntries(validity, condition.operands)
        : condition.comparison != Conditional::IsTrueFormula && readBounds(validity, condition, parser);
    // clang-format on
    if (!isConstant)
        validity.setFormula(condition.formula(condition.operands.join(';'), parser.settings()->locale()), baseCell);
}
}

// Indexes the validations by name, so that cells can find theirs without searching the document
// again. If a name occurs twice, the later element wins.
QHash<QString, VyXmlElement> Validity::preloadValidities(const VyXmlElement &body)
{
    QHash<QString, VyXmlElement> result;
    const VyXmlElement validations = VyXml::namedItemNS(body, VyXmlNS::table, "content-validations");
    for (VyXmlElement child = validations.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.is(VyXmlNS::table, "content-validation"))
            result[child.attributeNS(VyXmlNS::table, "name", "")] = child;
    }
    return result;
}

void Validity::loadOdfValidation(const Cell *cell, const QString &validationName, const OdfLoadingContext &tableContext)
{
    // An unknown name gives a default-constructed element, not an error.
    const VyXmlElement element = tableContext.validationElements.value(validationName);
    const QString &table = VyXmlNS::table;

    if (element.hasAttributeNS(table, "condition")) {
        const QPoint base = RelativeFormula::baseCell(element.attributeNS(table, "base-cell-address"));
        // Relative references in the condition count from the base cell. Without a usable address,
        // the cell being loaded takes its place.
        const QString baseName = base.isNull() ? cell->name() : Cell::name(base.x(), base.y());
        readCondition(*this, OdfCondition::read(element.attributeNS(table, "condition")), baseName, *cell->sheet()->map()->parser());
    }
    // A missing attribute counts as true, so blanks are refused only if the file says so.
    setAllowEmptyCell(element.attributeNS(table, "allow-empty-cell", "true") == "true");
    setDisplayList(element.attributeNS(table, "display-list"));

    const VyXmlElement help = VyXml::namedItemNS(element, table, "help-message");
    if (!help.isNull()) {
        setTitleInfo(help.attributeNS(table, "title", titleInfo()));
        setDisplayValidationInformation(help.attributeNS(table, "display") == "true");
        setMessageInfo(SheetPageStyle::getPart(help));
    }

    const VyXmlElement error = VyXml::namedItemNS(element, table, "error-message");
    // Stands outside the null check so that a validation without an error message has its display
    // switched off.
    setDisplayMessage(error.attributeNS(table, "display") == "true");
    if (!error.isNull()) {
        const QString type = error.attributeNS(table, "message-type");
        setTitle(error.attributeNS(table, "title", title()));
        // A missing or unknown type falls back to Stop, the strictest action.
        setAction(type == "warning" ? Warning : (type == "information" ? Information : Stop));
        setMessage(SheetPageStyle::getPart(error));
    }

    // Macros and event listeners are not interpreted here; their XML is appended as text, the
    // macro first, to whatever the validity already holds.
    for (const VyXmlElement &part : {VyXml::namedItemNS(element, table, "error-macro"), VyXml::namedItemNS(element, VyXmlNS::office, "event-listeners")}) {
        if (!part.isNull())
            setErrorMacro(errorMacro() + QString::fromUtf8(VyXml::toXml(part)));
    }
}
}
