// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QString>
#include <QVector>

/// The parts of which a number-format code is made, before it is decided what kind of format it is.
struct NumberFormatToken {
    enum Type {
        Literal, ///< `text` as it stands
        TextContent, ///< the cell's own text
        Fill, ///< `text` is repeated until the cell is full
        Percent,
        Color, ///< `text` is its name
        Condition, ///< `text` says for which numbers the section is: ">=100"
        Currency, ///< `text` is the symbol, `languageId` may be 0
        Language, ///< `languageId` is that of months and days
        Digits, ///< `text` is a run of # 0 ? , . with exponent or fraction
        General,
        AmPm, ///< `count` letters of each half
        Year, ///< dates and times: `count` letters
        Month,
        Day,
        Hour,
        Minute,
        Second
    };
    Type type;
    QString text;
    int count = 1;
    quint32 languageId = 0;
    bool elapsed = false; ///< goes on counting past the end of the day, hour or minute
};

using NumberFormatSection = QVector<NumberFormatToken>;

/// What stands for days and years beside "d" and "y" in codes of some languages.
struct NumberFormatLetters {
    QChar day = 'd';
    QChar year = 'y';
};

/// The sections of a code, in its order.
VYODF_EXPORT QVector<NumberFormatSection> numberFormatSections(const QString &code, const NumberFormatLetters &letters = {});
