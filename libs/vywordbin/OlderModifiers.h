// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <functional>
#include "Bytes.h"

namespace WordBin
{
/**
 * A property list of Word 6 or Word 95 in the form of Word 97, without what has no counterpart.
 *
 * `newPlace` tells where a picture stands that the list knows by its old place.
 */
QByteArray newerModifiers(const Bytes &list, const std::function<quint32(quint32)> &newPlace);

/// The operand of the last modifier with this code, which is one of the old ones.
Bytes findOlderModifier(const Bytes &list, quint8 code);

/// Border lines, which take two bytes each in the old form.
QByteArray newerBorders(const Bytes &borders);

/// `size` bytes of a number, the lowest first.
QByteArray storedNumber(quint32 value, int size);
/// Text of 16-bit characters with its length in front.
QByteArray storedText(const QString &text);
}
