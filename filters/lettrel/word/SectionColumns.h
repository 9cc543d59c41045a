// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

#include <vector>

/// The columns in which a section's text stands. Lengths count in twips.
struct SectionColumns {
    struct Column {
        int width = 0, spaceBehind = 0;
    };

    int count = 1;
    int space = 720; ///< Between columns that are all alike.
    bool hasLines = false; ///< Between the columns.
    std::vector<Column> unlike; ///< With fewer than `count` of them all are alike.

    /// As `style:columns`.
    QString markup() const;
};
