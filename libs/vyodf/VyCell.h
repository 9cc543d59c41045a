// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <memory>
#include <QSharedPointer>
#include <vector>

class VyCellChild;
class VyCellStyle;
class VyGenStyles;
class VyXmlWriter;

class VYODF_EXPORT VyCell
{
public:
    VyCell();
    ~VyCell();
    VyCell(VyCell &&other) noexcept;
    VyCell &operator=(VyCell &&other) noexcept;

    void appendChild(VyCellChild *child); ///< Owned from now on.

    int columnSpan() const { return m_columnSpan; }
    void setColumnSpan(int n);
    int rowSpan() const { return m_rowSpan; }
    void setRowSpan(int n);
    /// Whether another cell spreads over this one.
    bool isCovered() const { return m_covered; }
    void setCovered(bool on) { m_covered = on; }

    void setStyle(const QSharedPointer<VyCellStyle> &style);

private:
    friend class VyTable;
    /// The table knows over how much of it the cell really spreads.
    void saveOdf(VyXmlWriter &writer, VyGenStyles &styles, bool isCovered, int columns, int rows) const;

    std::vector<std::unique_ptr<VyCellChild>> m_children;
    QSharedPointer<VyCellStyle> m_style;
    int m_columnSpan = 1;
    int m_rowSpan = 1;
    bool m_covered = false;
};
