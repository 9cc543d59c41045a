// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>
#include <QMap>
#include <QString>

class VyGenStyles;
struct DocxSection;

/// The pages of sections, with the headers and footers that hold until a later section replaces them.
class DocxMasterPages
{
public:
    using Texts = QMap<QString, QString>; ///< Markup by type: default, even, first.
    struct Background {
        QColor color;
        QString image;
    };

    /// Gives the name of the page that the section begins with.
    QString insert(const DocxSection &section, const Background &background, bool hasLeftPages, VyGenStyles &styles) const;

    Texts headers, footers;
};
