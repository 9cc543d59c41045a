// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tinctacms_export.h"

#include <QColor>
#include <QMetaType>

/// A colour as tools and palettes hand it round.
class TINCTACMS_EXPORT VyColor
{
public:
    VyColor();
    VyColor(const QColor &color);

    QColor toQColor() const;

private:
    QColor m_color;
};

Q_DECLARE_METATYPE(VyColor)
