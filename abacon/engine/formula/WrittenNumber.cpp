// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WrittenNumber.h"

#include "Value.h"

#include <algorithm>

namespace Orvanta::Abacon
{
int WrittenNumber::read(const QChar *text, const QChar *end, QChar decimalSign)
{
    end = text + std::min<std::ptrdiff_t>(end - text, longest + 1);
    const auto isDigitAt = [end](const QChar *sign) { return sign < end && *sign >= '0' && *sign <= '9'; };
    const QChar *next = text;
    digits = 0;
    const auto readDigits = [&] {
        for (; isDigitAt(next); ++next)
            digits = 10 * digits + (next->unicode() - '0');
    };
    if (!isDigitAt(text) || (*text == '0' && isDigitAt(text + 1)))
        return 0;
    readDigits();
    const QChar *const point = next;
    if (next < end && *next == decimalSign && isDigitAt(next + 1)) {
        ++next;
        readDigits();
    }
    decimals = std::max(int(next - point) - 1, 0);
    return next - text > longest ? 0 : int(next - text);
}

int WrittenNumber::write(QChar *out, QChar decimalSign) const
{
    QChar backwards[longest];
    int length = 0;
    for (qint64 rest = digits; rest > 0 || length <= decimals + (decimals > 0); rest /= 10) {
        if (decimals > 0 && length == decimals)
            backwards[length++] = decimalSign;
        backwards[length++] = QChar(ushort('0' + rest % 10));
    }
    std::reverse_copy(backwards, backwards + length, out);
    return length;
}

Value WrittenNumber::value() const
{
    if (decimals == 0)
        return Value(qint64(digits));
    double scale = 10;
    for (int i = 1; i < decimals; ++i)
        scale *= 10;
    return Value(double(digits) / scale);
}
}
