// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QVector>
#include <Workbook.h>

/// The three parts of a header or footer, with the fonts that the codes in its text ask for.
struct HeadingText {
    struct Run {
        QString text; ///< With "<page>" and the like for fields.
        Brantel::FontFormat font;
    };
    struct Part {
        QVector<Run> runs;

        QString text() const; ///< As the engine has it.
        double height() const; ///< Of all its lines.
    };

    HeadingText(const QString &stored, const Brantel::FontFormat &usualFont);

    bool isEmpty() const;
    double height() const;

    Part left, center, right;
};
