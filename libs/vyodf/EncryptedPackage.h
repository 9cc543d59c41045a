// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

class VyStore;

/// Whether a document package says that its parts can be read only with a password.
VYODF_EXPORT bool isEncryptedPackage(VyStore &store);
