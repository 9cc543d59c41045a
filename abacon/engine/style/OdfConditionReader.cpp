// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OdfConditionReader.h"

#include "ConditionText.h"
#include "OdfFormula.h"

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
// Takes the condition texts of ODF apart into restriction, comparison and operands, and puts them
// together again. Reading eats the text from the left: the formula prefix, then a kind of content,
// then either a subject with its sign or one of the functions. Writing searches the same tables by
// restriction and comparison. The formula prefix is kept apart and is not written back with the
// text.
struct ContentKind {
    const char *odf;
    Validity::Restriction restriction;
};
constexpr ContentKind contentKinds[] = {
    {"cell-content-is-whole-number()", Validity::Integer},
    {"cell-content-is-decimal-number()", Validity::Number},
    {"cell-content-is-date()", Validity::Date},
    {"cell-content-is-time()", Validity::Time},
    {"cell-content-is-text()", Validity::Text},
};

/// What stands before a sign of comparison
constexpr ContentKind subjects[] = {
    {"cell-content()", Validity::None},
    {"cell-content-text-length()", Validity::TextLength},
    {"value()", Validity::None},
};

// A separator of 0 makes all that stands between the brackets one operand, commas and semicolons
// included.
struct Function {
    const char *odf;
    Validity::Restriction restriction;
    Conditional::Type comparison;
    char separator;
};
constexpr Function functions[] = {
    {"cell-content-is-between(", Validity::None, Conditional::Between, ','},
    {"cell-content-is-not-between(", Validity::None, Conditional::NotBetween, ','},
    {"cell-content-text-length-is-between(", Validity::TextLength, Conditional::Between, ','},
    {"cell-content-text-length-is-not-between(", Validity::TextLength, Conditional::NotBetween, ','},
    {"cell-content-is-in-list(", Validity::List, Conditional::None, ';'},
    {"is-true-formula(", Validity::None, Conditional::IsTrueFormula, 0},
};

// Shortens the text only where it matches, so that callers can try row after row on the same text.
bool takeStart(QString &text, const char *start)
{
    if (!text.startsWith(QLatin1String(start)))
        return false;
    text = text.mid(int(qstrlen(start))).trimmed();
    return true;
}

void readFunction(QString text, OdfCondition *condition)
{
    // The search itself takes the name off: once a row matches, only its arguments and the closing
    // bracket are left.
    const auto function = std::find_if(std::begin(functions), std::end(functions), [&](const Function &function) { return takeStart(text, function.odf); });
    if (function == std::end(functions))
        return;
    // Only the last bracket belongs to the function: "is-true-formula(SUM(A1))" leaves "SUM(A1)".
    if (text.endsWith(')'))
        text.chop(1);
    if (function->restriction != Validity::None)
        condition->restriction = function->restriction;
    condition->comparison = function->comparison;
    condition->operands = function->separator ? ConditionText::arguments(text, function->separator) : QStringList(text);
}
}

OdfCondition OdfCondition::read(const QString &text)
{
    OdfCondition condition;
    QString rest = text.trimmed();
    condition.formulaPrefix = Odf::takePrefix(rest);
    rest = rest.trimmed();

    for (const ContentKind &kind : contentKinds) {
        if (takeStart(rest, kind.odf)) {
            condition.restriction = kind.restriction;
            // "cell-content-is-whole-number() and cell-content()>=5" is down to
            // "cell-content()>=5" here. A kind that stands alone leaves nothing, and the condition
            // ends without a comparison.
            takeStart(rest, "and ");
            break;
        }
    }
    for (const ContentKind &subject : subjects) {
        if (!takeStart(rest, subject.odf))
            continue;
        // A text length takes the place of a kind found before; the other subjects leave that kind
        // as it is.
        if (subject.restriction != Validity::None)
            condition.restriction = subject.restriction;
        condition.comparison = ConditionText::takeSign(rest);
        if (condition.comparison != Conditional::None)
            condition.operands = QStringList(rest);
        return condition;
    }
    readFunction(rest, &condition);
    return condition;
}

QString OdfCondition::text() const
{
    const bool isWhole = restriction == Validity::List || comparison == Conditional::IsTrueFormula; // says nothing of a kind
    // Also the index into the subjects below: the first two rows must stay the plain content and
    // the text length, in this order.
    const bool isLength = restriction == Validity::TextLength;
    const auto function = std::find_if(std::begin(functions), std::end(functions), [&](const Function &function) {
        // The row for lists has no comparison. Without this test, it would match every condition
        // that has only a kind.
        if (restriction == Validity::List || function.restriction == Validity::List)
            return function.restriction == restriction;
        return function.comparison == comparison && (isWhole || isLength == (function.restriction == Validity::TextLength));
    });
    QString compared;
    if (function != std::end(functions))
        compared = function->odf + operands.join(function->separator == ',' ? ',' : ';') + ')';
    else if (comparison != Conditional::None)
        compared = subjects[isLength].odf + ConditionText::sign(comparison) + operands.value(0);

    const auto kind = std::find_if(std::begin(contentKinds), std::end(contentKinds), [&](const ContentKind &kind) { return kind.restriction == restriction; });
    // A text length has no kind in the table either; its subject or function already tells it.
    if (isWhole || kind == std::end(contentKinds))
        return compared;
    return compared.isEmpty() ? QString(kind->odf) : kind->odf + (" and " + compared);
}

QString OdfCondition::formula(const QString &expression, const Localization *locale) const
{
    // An operand comes without "=", so one is put before it for decoding and taken off the result.
    return Odf::decodeFormula('=' + expression, locale, formulaPrefix).mid(1);
}
}
