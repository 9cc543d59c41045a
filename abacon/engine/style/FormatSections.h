// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QColor>
#include <QString>
#include <QVector>

#include <VyXmlElement.h>

class VyGenStyles;
class VyOdfStylesReader;

namespace Orvanta::Abacon
{
class Value;
class ValueFormatter;

/**
 * A number format that says more than the attributes of a style can hold.
 *
 * It may have sections for negative numbers, zero and texts, words close to the
 * number, or signs between its digits. The style keeps it as the markup of its
 * data styles, which is shown from here and written back as it came.
 */
class ABACONODF_EXPORT FormatSections
{
public:
    FormatSections() = default;
    explicit FormatSections(const QString &markup);

    /// The markup to keep for a data style; empty when the attributes of a style say all of it.
    static QString markupOf(const VyOdfStylesReader &reader, const QString &dataStyle);
    // The markup after a change of the numbers in it; empty if there are none. Words that were there give way to new ones.
    static QString withDecimals(const QString &markup, int decimals);
    static QString withGrouping(const QString &markup, bool isGrouped);
    static QString withPrefix(const QString &markup, const QString &former, const QString &prefix);
    static QString withPostfix(const QString &markup, const QString &former, const QString &postfix);
    /// Whether it shows numbers in thousands or millions.
    static bool isScaled(const QString &markup) { return markup.contains("display-factor"); }

    /// Whether a format differs from `positive`, the one for all other numbers, in nothing but a minus sign or none.
    static bool isNegativeOf(const VyXmlElement &positive, const VyXmlElement &negative, bool *hasMinus);

    /// With so many signs where the format fills its cell up, as it does between "$" and the amount.
    QString text(const Value &value, const ValueFormatter &formatter, int fillings = 0) const;
    QColor color(const Value &value) const; ///< invalid when the format leaves it to the cell
    /// The name of the data style that shows positive numbers and leads to all others.
    QString saveOdf(VyGenStyles &styles) const;

private:
    struct Section {
        QString condition;
        VyXmlElement style;
    };
    int sectionFor(double number) const;
    bool isFor(const Value &value) const;
    const VyXmlElement &styleFor(const Value &value) const;

    QVector<Section> m_sections; // in the order in which they are tried; the last takes what is left
};
}
