// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyAsk.h>

/// Asks with the dialogs of the desktop. No other file opens a message box, or asks for a word or a file.
VyAsk::Answer askWithDialog(const VyAsk::Question &question);
