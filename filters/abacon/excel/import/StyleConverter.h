// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QHash>
#include <QVector>
#include <Style.h>
#include <Value.h>
#include <Workbook.h>

namespace Orvanta::Abacon
{
class Map;
}
class QTextCharFormat;

/// Turns the formats of a workbook into the engine's styles, each once.
class StyleConverter
{
public:
    static constexpr int defaultFormat = 15; ///< of cells that nobody has formatted

    StyleConverter(const Brantel::Workbook &workbook, Orvanta::Abacon::Map &map);

    const Orvanta::Abacon::Style &style(int xf) const { return m_styles[indexOf(xf)]; }
    /// What numbers in this format are: dates, times, percentages or money.
    Orvanta::Abacon::Value::Format valueFormat(int xf) const { return m_valueFormats[indexOf(xf)]; }

    /// The look that a rule gives to cells; the style's name.
    QString addConditionStyle(const Brantel::Condition &condition);

private:
    struct NumberFormat {
        Orvanta::Abacon::Style style;
        Orvanta::Abacon::Value::Format valueFormat = Orvanta::Abacon::Value::Format::None;
    };

    int indexOf(int xf) const { return xf >= 0 && xf < m_styles.size() - 1 ? xf : m_styles.size() - 1; }
    QHash<QString, NumberFormat> convertNumberFormats(const QVector<Brantel::Format> &formats) const;

    Orvanta::Abacon::Map &m_map;
    // By the number of the format; the last one is for numbers that the workbook doesn't have.
    QVector<Orvanta::Abacon::Style> m_styles;
    QVector<Orvanta::Abacon::Value::Format> m_valueFormats;
    int m_conditionStyles = 0;
};

QTextCharFormat charFormat(const Brantel::FontFormat &font);
