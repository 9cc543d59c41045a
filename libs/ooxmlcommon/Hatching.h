// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>
#include <VyGenStyle.h>

class VyGenStyles;

namespace REVAZIV
{
/// A filling with one of Office's patterns. ODF has those that are made of lines; of the others the mixed colour is left.
class Hatching
{
public:
    Hatching() = default;
    /// `pattern` as DrawingML names it: "dkUpDiag", "pct25".
    Hatching(const QString &pattern, const QColor &foreground, const QColor &background);

    bool isNull() const { return m_pattern.isEmpty(); }
    QColor mixedColor() const;
    void fill(VyGenStyle &target, VyGenStyles &styles, VyGenStyle::PropertyType type = VyGenStyle::DefaultType) const;

private:
    QString m_pattern;
    QColor m_foreground, m_background;
};
}
