// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

class VyStore;

/// Whether a document package says that its parts can be read only with a password.
bool isEncryptedPackage(VyStore &store);
