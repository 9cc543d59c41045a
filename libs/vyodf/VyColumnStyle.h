// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyStyle.h"

#include <QSharedPointer>

// Keeps a column's width in points, with 0 for none set; the constructor is protected, so new ones
// come from create(), already shared.
class VYODF_EXPORT VyColumnStyle : public VyStyle
{
public:
    static QSharedPointer<VyColumnStyle> create();

    qreal width() const { return m_width; }
    void setWidth(qreal points) { m_width = points; }

protected:
    VyColumnStyle() = default;
    VyGenStyle toGenStyle() const override;
    QString baseName() const override;

private:
    qreal m_width = 0;
};
