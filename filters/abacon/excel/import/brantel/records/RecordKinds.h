// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "../Record.h"

namespace Brantel
{
/// What can be done with a record of which only the type is known.
struct RecordKind {
    quint16 type;
    const char *name;
    QString (*listed)(const Record &); ///< Its name, then a line for each field.
    bool (*isRewritten)(const Record &); ///< Whether it is written again as it was read, but for bits that mean nothing.
};

const RecordKind *recordKind(quint16 type); ///< Null for those that nobody knows.
}
