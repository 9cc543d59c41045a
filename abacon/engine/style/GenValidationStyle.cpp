// SPDX-License-Identifier: LGPL-2.0-or-later
#include "GenValidationStyle.h"

#include "CalculationSettings.h"
#include "ConditionText.h"
#include "OdfConditionReader.h"
#include "OdfFormula.h"
#include "Region.h"
#include "Sheet.h"
#include "ValueConverter.h"

#include <VyXmlWriter.h>

#include <tuple>

namespace Orvanta::Abacon
{
namespace
{
// Turns validity rules into the texts of ODF content validations and writes each distinct rule
// once, under a name. A rule is rendered to strings when its GenValidationStyle is made, so
// comparing two of them compares what would stand in the document. GenValidationStyles keeps them
// as the keys of a map, where equal rules share one name. Rules have to be inserted before
// writeStyle() runs, since that writes just what the map holds by then.
const QString baseOfTexts = QStringLiteral("A1");

/// The bounds or entries, as constants or as what the rule refers to.
QStringList operands(const Validity &validity, const Localization *locale)
{
    QStringList result;
    if (!validity.formula().isEmpty()) {
        const QStringList formulas = ConditionText::arguments(validity.formula(), ';');
        // encodeFormula() gets each formula with an equals sign in front; mid(1) takes the first
        // character off again, because an operand stands inside a longer condition.
        for (const QString &formula : formulas)
            result.append(Odf::encodeFormula('=' + formula, locale).mid(1));
    } else if (validity.restriction() == Validity::List) {
        for (const QString &entry : validity.validityList())
            result.append(ConditionText::quoted(entry));
    } else {
        result = QStringList{ConditionText::constant(validity.minimumValue()), ConditionText::constant(validity.maximumValue())};
    }
    return result;
}

QString conditionText(const Validity &validity, const Localization *locale)
{
    // Bounds and formulas play no part here. The reference to A1 is relative, so the constructor
    // has to name A1 as the base cell too, or the test would look at another cell.
    if (validity.restriction() == Validity::Text) // no other program knows cell-content-is-text()
        return "of:is-true-formula(ISTEXT([." + baseOfTexts + "]))";
    OdfCondition condition;
    condition.restriction = validity.restriction();
    condition.comparison = validity.condition();
    condition.operands = operands(validity, locale);
    const QString text = condition.text();
    // An empty text gets no prefix, so that writeStyle() can tell that there is no condition and
    // leave the attribute out.
    return text.isEmpty() ? QString() : "of:" + text;
}

QString boolText(bool value)
{
    return value ? "true" : "false";
}

void writeMessage(VyXmlWriter &writer, const QString &message)
{
    if (message.isEmpty())
        return;
    // Each line becomes a paragraph, empty ones too: two lines with a blank one between them give
    // three.
    const QStringList lines = message.split('\n');
    for (const QString &line : lines) {
        writer.startElement("text:p");
        writer.addTextSpan(line);
        writer.endElement();
    }
}
}

// Neither validity nor converter may be null; sheet is read only if there is a base cell. The
// macro is taken only from a rule that displays no message, which lets writeError() choose by the
// macro alone.
GenValidationStyle::GenValidationStyle(const Validity *validity, const ValueConverter *converter, const Sheet *sheet)
    : allowEmptyCell(boolText(validity->allowEmptyCell()))
    , condition(conditionText(*validity, converter->settings()->locale()))
    , displayList(validity->displayList())
    , titleInfo(validity->titleInfo())
    , displayValidationInformation(boolText(validity->displayValidationInformation()))
    , messageInfo(validity->messageInfo())
    , displayMessage(boolText(validity->displayMessage()))
    , message(validity->message())
    , title(validity->title())
    , errorMacro(validity->displayMessage() ? QString() : validity->errorMacro())
{
    switch (validity->action()) {
    case Validity::Stop: messageType = "stop"; break;
    case Validity::Warning: messageType = "warning"; break;
    case Validity::Information: messageType = "information"; break;
    }
    const QString base = validity->restriction() == Validity::Text ? baseOfTexts : validity->baseCellAddress();
    if (!base.isEmpty())
        baseCellAddress = Region::quotedSheetName(sheet->sheetName()) + '.' + base;
}

bool GenValidationStyle::operator<(const GenValidationStyle &other) const
{
    // Every member takes part, compared in this order. If a new one were left out here, rules that
    // differ only in it would count as equal, and insert() would give the second the name of the
    // first.
    const auto texts = [](const GenValidationStyle &style) {
        return std::tie(style.allowEmptyCell, style.condition, style.displayList, style.baseCellAddress, style.titleInfo, style.displayValidationInformation, style.messageInfo,
                        style.messageType, style.displayMessage, style.message, style.title, style.errorMacro);
    };
    return texts(*this) < texts(other);
}

/// The standard allows a message or a macro.
void GenValidationStyle::writeError(VyXmlWriter &writer) const
{
    if (!errorMacro.isEmpty())
        return writer.addCompleteElement(errorMacro);
    writer.startElement("table:error-message");
    writer.addAttribute("table:message-type", messageType);
    writer.addAttribute("table:title", title);
    writer.addAttribute("table:display", displayMessage);
    writeMessage(writer, message);
    writer.endElement();
}

QString GenValidationStyles::insert(const GenValidationStyle &style)
{
    auto known = m_styles.constFind(style);
    // The number is the size before the insertion plus one: the first rule is val1, the second
    // distinct one val2. It stays unique because entries are never removed.
    if (known == m_styles.constEnd())
        known = m_styles.insert(style, "val" + QString::number(m_styles.size() + 1));
    return *known;
}

void GenValidationStyles::writeStyle(VyXmlWriter &writer) const
{
    if (m_styles.isEmpty())
        return;

    writer.startElement("table:content-validations");
    // The map goes by operator< and not by name, so val2 may be written before val1.
    for (auto entry = m_styles.cbegin(); entry != m_styles.cend(); ++entry) {
        const GenValidationStyle &style = entry.key();
        writer.startElement("table:content-validation");
        writer.addAttribute("table:name", entry.value());
        writer.addAttribute("table:allow-empty-cell", style.allowEmptyCell);
        if (!style.condition.isEmpty())
            writer.addAttribute("table:condition", style.condition);
        if (!style.displayList.isEmpty())
            writer.addAttribute("table:display-list", style.displayList);
        if (!style.baseCellAddress.isEmpty())
            writer.addAttribute("table:base-cell-address", style.baseCellAddress);

        writer.startElement("table:help-message");
        writer.addAttribute("table:title", style.titleInfo);
        writer.addAttribute("table:display", style.displayValidationInformation);
        writeMessage(writer, style.messageInfo);
        writer.endElement();

        style.writeError(writer);
        writer.endElement();
    }
    writer.endElement();
}
}
