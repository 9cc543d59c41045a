// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyGenStyle.h>

class QXmlStreamReader;
class VyGenStyles;

namespace REVAZIV
{
/// What a broken line is made of. Lengths count in widths of the line.
struct LineDash {
    int count1 = 0; ///< 0: the line is solid.
    double length1 = 0;
    int count2 = 0;
    double length2 = 0, distance = 0;

    /// As DrawingML names them: "dash", "sysDot". Those that nobody knows are solid.
    static LineDash named(const QString &kind);
    /// Reads an a:custDash to its end.
    static LineDash readCustom(QXmlStreamReader &reader);

    bool isSolid() const { return count1 == 0; }
    /// Gives the target a line of such dashes, or a solid one.
    void write(VyGenStyle &target, VyGenStyles &styles, double lineWidth, VyGenStyle::PropertyType type = VyGenStyle::DefaultType) const;
};
}
