// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

class QTextCodec;

/// The codec for a code page, which older files name by its number. Never null: unknown ones count as Western.
QTextCodec *codecForCodePage(int codePage);

/// The codec for the text of a font, which names its characters by the number of a set. Never null.
QTextCodec *codecForCharset(int charset);
