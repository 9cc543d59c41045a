// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOdfDocument.h"

// Anchors the interface's virtual destructor, so documents can be deleted through a base pointer.
VyOdfDocument::~VyOdfDocument() = default;
