// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>
#include <QFont>

/// How a text looks.
struct ZpTextStyleData {
    QFont font;
    QColor backgroundColor;
    QColor foregroundColor;
    int backgroundOpacity = 100; ///< Percent.
};
