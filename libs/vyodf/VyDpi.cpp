// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyDpi.h"

#include <QGuiApplication>
#include <QScreen>

namespace
{
/// Without a screen, what documents mean by a pixel.
constexpr qreal usualDpi = 96;
}

VyDpi *VyDpi::self()
{
    static VyDpi dpi;
    return &dpi;
}

// The axes fall back separately: after setDpi(120, 0) this gives 120, while dpiY() still rounds
// what the screen says, or takes 96 without one. setDpi(0, 0) returns both to the screen.
int VyDpi::dpiX() const
{
    const QScreen *screen = QGuiApplication::primaryScreen();
    return m_x ? m_x : qRound(screen ? screen->logicalDotsPerInchX() : usualDpi);
}

int VyDpi::dpiY() const
{
    const QScreen *screen = QGuiApplication::primaryScreen();
    return m_y ? m_y : qRound(screen ? screen->logicalDotsPerInchY() : usualDpi);
}

void VyDpi::setDpi(int x, int y)
{
    m_x = x;
    m_y = y;
}
