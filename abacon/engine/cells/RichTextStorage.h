// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PointStorage.h"

#include <QSharedPointer>
#include <QTextDocument>

namespace Orvanta::Abacon
{
/// The formatted texts of a sheet's cells.
using RichTextStorage = PointStorage<QSharedPointer<QTextDocument>>;
}
