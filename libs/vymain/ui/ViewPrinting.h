// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

class VyView;

/// Asks how to print what the view shows, and prints it.
void printView(VyView *view);
/// Shows the pages as they will be printed.
void previewView(VyView *view);
