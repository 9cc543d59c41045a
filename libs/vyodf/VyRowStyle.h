// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyStyle.h"

#include <QSharedPointer>

class VYODF_EXPORT VyRowStyle : public VyStyle
{
public:
    enum HeightType {
        MinimumHeight = 0,
        ExactHeight = 1,
    };

    static QSharedPointer<VyRowStyle> create();

    void setHeight(qreal points) { m_height = points; }
    void setHeightType(HeightType type) { m_heightType = type; }
    void setBreaksAcrossPages(bool breaks) { m_breaksAcrossPages = breaks; }

protected:
    VyRowStyle() = default;
    VyGenStyle toGenStyle() const override;
    QString baseName() const override;

private:
    qreal m_height = 0;
    HeightType m_heightType = MinimumHeight;
    bool m_breaksAcrossPages = true;
};
