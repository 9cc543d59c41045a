// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DocxBorders.h"

#include <VyGenStyle.h>

/// What has to be known of a section before its text, though the document says it behind that.
struct DocxSectionAhead {
    QByteArray pageSize; ///< Empty: there is no such section.
    bool isContinuous = false, hasLineNumbers = false;
};

/// What one w:sectPr says.
struct DocxSection {
    DocxSection();

    VyGenStyle pageLayout{VyGenStyle::PageLayoutStyle};
    QString pageSize;
    QString columns;
    QString firstPageNumber; ///< Empty: it goes on counting.
    bool isContinuous = false, hasTitlePage = false;
    const char *firstSide = nullptr; ///< The side that it has to begin on, "left" or "right"; null: any.
    qreal top = 72, bottom = 72, left = 72, right = 72, header = 36, footer = 36; ///< Points.
    qreal lineDistance = 0; ///< Of a grid for lines; 0: none.
    DocxBorders borders;
    bool areBordersFromPage = false; ///< Their distance counts from the edge of the page, not from the text.

    using Texts = QMap<QString, QString>; ///< Markup by type: default, even, first.
    Texts headers, footers; ///< They hold until a later section replaces them.
};
