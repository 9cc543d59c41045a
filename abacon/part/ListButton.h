// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QToolButton>

namespace Orvanta::Abacon
{
class Canvas;

/// Offers what the rule of a cell allows, if that is a list, beside the cell as long as that has the cursor.
class ListButton : public QToolButton
{
public:
    explicit ListButton(Canvas *canvas);

    void follow(); ///< after the cursor or the cells have moved

private:
    Canvas *const m_canvas;
};
}
