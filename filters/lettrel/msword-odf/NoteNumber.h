// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

/// How a footnote or endnote is cited in one of Word's number formats.
QString noteNumber(int number, int format);
