// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyRowStyle.h"

class VYODF_EXPORT VyRow
{
public:
    QSharedPointer<VyRowStyle> style() const { return m_style; }
    void setStyle(const QSharedPointer<VyRowStyle> &style) { m_style = style; }

private:
    QSharedPointer<VyRowStyle> m_style;
};
