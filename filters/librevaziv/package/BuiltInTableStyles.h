// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

namespace REVAZIV
{
/// A list of table styles with the one of this id, as presentations would define it. Most that name one of those that every
/// program knows leave out what it looks like. Empty for others.
QString builtInTableStyle(const QString &id);
}
