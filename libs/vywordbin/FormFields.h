// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Bytes.h"

namespace WordBin
{
/// What a check box or a drop-down list of a form shows, as text. Empty for other fields, which have a text of their own.
QString formFieldValue(const Bytes &field);
}
