// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DocxXmlDocumentReader.h"

/// What one w:sectPr says.
struct DocxSection {
    DocxSection();
    VyGenStyle pageLayout{VyGenStyle::PageLayoutStyle};
    QString pageSize;
    QString columns;
    QString firstPageNumber; ///< Empty: it goes on counting.
    bool isContinuous = false, hasTitlePage = false, hasOwnTexts = false; ///< The last are headers and footers.
    qreal top = 72, bottom = 72, left = 72, right = 72, header = 36, footer = 36; ///< Points.
    qreal lineDistance = 0; ///< Of a grid for lines; 0: none.
    DocxXmlDocumentReader::Borders borders;
    DocxXmlDocumentReader::Paddings paddings;
    QString borderOffset;
};
