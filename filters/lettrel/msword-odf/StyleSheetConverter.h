// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <Parser.h>
#include <QStringList>

class VyGenStyles;

/// What other parts of the import need to know of the styles.
struct ConvertedStyles {
    QStringList contents; ///< Those of a table of contents, in the order of the file.
    QString lineNumbers;
};

/// Makes the document's styles; texts refer to them by their escaped names.
ConvertedStyles convertStyleSheet(const WordBin::Parser &parser, VyGenStyles &styles);
