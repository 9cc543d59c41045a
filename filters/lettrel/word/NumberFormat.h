// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

/// How ODF writes a way to count that Word calls "lowerRoman", or 2 in binary files. Those that it doesn't know become figures.
QString odfNumberFormat(const QString &word);
QString odfNumberFormat(int number);
