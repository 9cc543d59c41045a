// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>
#include <QTextFormat>

/// What a run repeats from elsewhere, by its element in OpenDocument: "sheet-name". Its text is what that was at last.
constexpr int textFieldProperty = QTextFormat::UserProperty + 0x301;

inline bool isTextField(const QString &element)
{
    return element == "sheet-name" || element == "title";
}
