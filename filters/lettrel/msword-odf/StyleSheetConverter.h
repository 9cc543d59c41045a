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

/// Links look as their text says, not as readers of ODF would show them by themselves.
constexpr char linkStyle[] = "Unmarked_20_Link";
/// What frames with text descend from: others count as drawings, whose text knows no paragraph styles.
constexpr char frameStyle[] = "Frame";

/// 1 to 9 for headings and the styles made from them, 0 for all others.
int outlineLevel(const WordBin::StyleSheet &sheet, const WordBin::Word97::PAP &paragraph);

/// Makes the document's styles; texts refer to them by their escaped names.
ConvertedStyles convertStyleSheet(const WordBin::Parser &parser, VyGenStyles &styles);
