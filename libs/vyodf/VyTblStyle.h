// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyStyle.h"

#include <QSharedPointer>

/// How a whole table stands on its page.
class VYODF_EXPORT VyTblStyle : public VyStyle
{
public:
    enum HorizontalAlign {
        AlignCenter = 0,
        AlignLeft = 1,
        AlignMargins = 2,
        AlignRight = 3,
    };

    static QSharedPointer<VyTblStyle> create();

    HorizontalAlign horizontalAlign() const { return m_align; }
    void setHorizontalAlign(HorizontalAlign align) { m_align = align; }
    void setMasterPageName(const QString &name) { m_masterPage = name; }
    void setBreakBefore(const QString &word) { m_breakBefore = word; } ///< page or column
    void setLeftMargin(qreal points) { m_leftMargin = points; } ///< Counts for tables on the left.
    void setRelativeWidth(qreal percent) { m_relativeWidth = percent; } ///< Of the text around the table; goes before its width.
    void setRightToLeft(bool isRightToLeft) { m_isRightToLeft = isRightToLeft; } ///< The first column is on the right.
    void setWidth(qreal points) { m_width = points; } ///< The table sets it when it is saved.

protected:
    VyTblStyle() = default;
    VyGenStyle toGenStyle() const override;
    QString baseName() const override;

private:
    HorizontalAlign m_align = AlignLeft;
    qreal m_width = 0;
    qreal m_relativeWidth = 0;
    qreal m_leftMargin = 0;
    bool m_isRightToLeft = false;
    QString m_masterPage;
    QString m_breakBefore;
};
