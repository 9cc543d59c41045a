// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QLabel>

namespace Orvanta::Abacon
{
class Canvas;

/// What the rule of a cell tells people about its input, beside the cell as long as that has the cursor.
class InputHelp : public QLabel
{
public:
    explicit InputHelp(Canvas *canvas);

    void follow(); ///< after the cursor or the cells have moved

private:
    Canvas *const m_canvas;
};
}
