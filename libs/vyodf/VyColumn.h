// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyColumnStyle.h"

// Shares a style by pointer, so several columns can point to the same one; null until setStyle()
// is called.
class VYODF_EXPORT VyColumn
{
public:
    QSharedPointer<VyColumnStyle> style() const { return m_style; }
    void setStyle(const QSharedPointer<VyColumnStyle> &style) { m_style = style; }

private:
    QSharedPointer<VyColumnStyle> m_style;
};
