// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "General.h"

// clang-format off
#include "DeclareRecords.h"
#define VALUES(Type, name) QVector<Type> name;
#include "PropertySet.def"
#undef VALUES
#include "EndRecords.h"
// clang-format on

/// From the stream "SummaryInformation", as far as it can be read.
MSO::PropertySet readSummary(const QByteArray &stream);

/// As ODF writes a time that is counted in two halves; empty for one that was never set.
QString fileTimeText(quint32 low, quint32 high);

/// A text of a property set, as 2 for the title or 4 for the author; empty when it has none.
QString propertyText(const MSO::PropertySet &set, quint32 identifier);
