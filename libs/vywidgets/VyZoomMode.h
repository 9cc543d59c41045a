// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

/// How the zoom follows the window. The modes can be combined into a choice for the user.
class VyZoomMode
{
public:
    enum Mode {
        Constant = 0,
        FitWidth = 1,
        FitPage = 2,
    };
};
