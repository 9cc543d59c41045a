// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

/// Registers what makes texts and pictures, once. Read from files they are kept as markup like all drawings.
void addPageShapeFactories();
