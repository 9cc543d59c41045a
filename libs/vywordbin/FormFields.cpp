// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FormFields.h"

#include "StringTables.h"

namespace WordBin
{
// Walks a form field's record from its flags past the name to the default value, and gives a
// ticked or empty box or the chosen entry of the list.
QString formFieldValue(const Bytes &field)
{
    constexpr quint32 version = 0xFFFFFFFF;
    constexpr int checkBox = 1, dropDown = 2, untouched = 25;
    const int flags = field.u16(4), type = flags & 3, chosen = flags >> 2 & 0x1F;
    if (field.u32(0) != version || (type != checkBox && type != dropDown))
        return {};

    int at = 10;
    // Count, characters and one unit behind them: a text of 2 characters takes 2 * (1 + 2 + 1) = 8
    // bytes.
    const auto skipText = [&] { at += 2 * (1 + field.u16(at) + 1); };
    skipText(); // the field's name
    const int value = chosen == untouched ? field.u16(at) : chosen;
    if (type == checkBox)
        return value ? QStringLiteral("☒") : QStringLiteral("☐");
    at += 2;
    for (int text = 0; text < 5; ++text)
        skipText(); // format, help and macros
    return readStrings(field.mid(at)).value(value);
}
}
