// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

class QDomDocument;
class QDomElement;
class ReportPageOptions;

/// In points. PDF knows no larger paper either, and a designer that draws it takes all time and memory.
constexpr qreal largestPaper = 14400;

/// The paper of a report, as its definition has it. All lengths are points.
struct PageStyle {
    /// The name of a page format, "Custom" or "Labels".
    QString size;
    qreal customWidth = 0;
    qreal customHeight = 0;
    QString labelType;
    qreal marginLeft = 0;
    qreal marginRight = 0;
    qreal marginTop = 0;
    qreal marginBottom = 0;
    QString orientation;

    /// From `report:page-style`. An unknown kind of paper leaves the size empty.
    static PageStyle read(const QDomElement &element);
    QDomElement write(QDomDocument &document) const;

    /// For laying out, in pixels.
    void apply(ReportPageOptions &options) const;
};
