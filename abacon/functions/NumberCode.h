// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Value.h"

#include <NumberFormatTokens.h>

#include <QVector>

namespace Orvanta::Abacon
{
class CalculationSettings;
class ValueConverter;
}

namespace Orvanta::Abacon::Functions
{
/**
 * A number format as people write it for TEXT: "#,##0.00 €;[Red]-0", "dd/mm/yyyy", "[h]:mm".
 */
class NumberCode
{
public:
    /// The code in pieces, each with its letters; a literal has what it shows. Minutes have a capital M.
    struct Token {
        enum Kind {
            Literal,
            Digit,
            Point,
            Separator,
            Exponent,
            Fraction,
            Percent,
            Text,
            General,
            DatePart,
            Elapsed,
            HalfDay,
        };
        Kind kind;
        QString text;
    };

    NumberCode(const QString &code, const CalculationSettings *settings);

    /// "#VALUE!" for days behind the last year.
    Value text(const Value &value, const ValueConverter &converter) const;

private:
    /// One of the parts between semicolons.
    struct Section {
        QVector<Token> tokens;
        QString condition; ///< ">=100"
        quint32 language = 0; ///< of months and days; 0: the user's
        bool has(Token::Kind kind) const;
    };

    static Section sectionOf(const NumberFormatSection &parts, QChar point);
    int numberSections() const;
    const Section &sectionFor(Number &number) const;
    QString numberText(Number number, const Section &section, const ValueConverter &converter) const;
    QString dateText(Number number, const Section &section) const;

    const CalculationSettings *m_settings;
    QVector<Section> m_sections;
};
}
