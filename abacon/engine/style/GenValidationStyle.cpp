// SPDX-License-Identifier: LGPL-2.0-or-later
#include "GenValidationStyle.h"

#include "CalculationSettings.h"
#include "ConditionText.h"
#include "OdfFormula.h"
#include "Region.h"
#include "Sheet.h"
#include "Validity.h"
#include "ValueConverter.h"

#include <VyXmlWriter.h>

#include <tuple>

namespace Orvanta::Abacon
{
namespace
{
const char *contentKind(Validity::Restriction restriction)
{
    switch (restriction) {
    case Validity::Number: return "cell-content-is-decimal-number()";
    case Validity::Integer: return "cell-content-is-whole-number()";
    case Validity::Date: return "cell-content-is-date()";
    case Validity::Time: return "cell-content-is-time()";
    case Validity::Text: return "cell-content-is-text()";
    default: return "";
    }
}

/// The bounds or entries, as constants or as what the rule refers to.
QStringList operands(const Validity &validity, const KLocale *locale)
{
    QStringList result;
    if (!validity.formula().isEmpty()) {
        const QStringList formulas = ConditionText::arguments(validity.formula(), ';');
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

QString comparisonText(const Validity &validity, const QStringList &operands)
{
    const QString content = validity.restriction() == Validity::TextLength ? "cell-content-text-length" : "cell-content";
    const Conditional::Type condition = validity.condition();
    const QString sign = ConditionText::sign(condition);
    if (!sign.isEmpty())
        return content + "()" + sign + operands.value(0);
    if (condition == Conditional::Between || condition == Conditional::NotBetween)
        return content + (condition == Conditional::Between ? "-is-between(" : "-is-not-between(") + operands.value(0) + ',' + operands.value(1) + ')';
    return QString();
}

QString conditionText(const Validity &validity, const KLocale *locale)
{
    const QStringList values = operands(validity, locale);
    if (validity.restriction() == Validity::List)
        return "of:cell-content-is-in-list(" + values.join(';') + ')';
    if (validity.condition() == Conditional::IsTrueFormula)
        return "of:is-true-formula(" + values.join(';') + ')';

    QStringList parts{contentKind(validity.restriction()), validity.restriction() == Validity::Text ? QString() : comparisonText(validity, values)};
    parts.removeAll(QString());
    return parts.isEmpty() ? QString() : "of:" + parts.join(" and ");
}

QString boolText(bool value)
{
    return value ? "true" : "false";
}

void writeMessage(VyXmlWriter &writer, const QString &message)
{
    if (message.isEmpty())
        return;
    const QStringList lines = message.split('\n');
    for (const QString &line : lines) {
        writer.startElement("text:p", false);
        writer.addTextNode(line);
        writer.endElement();
    }
}
}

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
{
    switch (validity->action()) {
    case Validity::Stop: messageType = "stop"; break;
    case Validity::Warning: messageType = "warning"; break;
    case Validity::Information: messageType = "information"; break;
    }
    if (!validity->baseCellAddress().isEmpty())
        baseCellAddress = Region::quotedSheetName(sheet->sheetName()) + '.' + validity->baseCellAddress();
}

bool GenValidationStyle::operator<(const GenValidationStyle &other) const
{
    const auto texts = [](const GenValidationStyle &style) {
        return std::tie(style.allowEmptyCell, style.condition, style.displayList, style.baseCellAddress, style.titleInfo, style.displayValidationInformation, style.messageInfo,
                        style.messageType, style.displayMessage, style.message, style.title);
    };
    return texts(*this) < texts(other);
}

QString GenValidationStyles::insert(const GenValidationStyle &style)
{
    auto known = m_styles.constFind(style);
    if (known == m_styles.constEnd())
        known = m_styles.insert(style, "val" + QString::number(m_styles.size() + 1));
    return *known;
}

void GenValidationStyles::writeStyle(VyXmlWriter &writer) const
{
    if (m_styles.isEmpty())
        return;

    writer.startElement("table:content-validations");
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

        writer.startElement("table:error-message");
        writer.addAttribute("table:message-type", style.messageType);
        writer.addAttribute("table:title", style.title);
        writer.addAttribute("table:display", style.displayMessage);
        writeMessage(writer, style.message);
        writer.endElement();

        writer.endElement();
    }
    writer.endElement();
}
}
