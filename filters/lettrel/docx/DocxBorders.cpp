// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxBorders.h"

#include <VyGenStyle.h>

namespace
{
/// One value when all sides have the same.
template<class Value, class Add>
void addSides(const QMap<DocxBorders::Side, Value> &values, const char *whole, const char *DocxBorders::SideNames::*name, Add add)
{
    constexpr int sideCount = std::size(DocxBorders::sides);
    // A side without a value counts as a difference: three equal lines are written side by side
    // under their own names, since the short property would draw the fourth as well. The size is
    // compared first, so first() isn't called on an empty map, for which nothing is written.
    if (values.size() == sideCount && values.values().count(values.first()) == sideCount)
        return add(whole, values.first());
    for (const DocxBorders::SideNames &names : DocxBorders::sides) {
        if (values.contains(names.side))
            add(names.*name, values.value(names.side));
    }
}
}

void DocxBorders::applyTo(VyGenStyle &style) const
{
    addSides(lines, "fo:border", &SideNames::border, [&](const char *name, const QString &line) { style.addProperty(name, line); });
    addSides(paddings, "fo:padding", &SideNames::padding, [&](const char *name, qreal points) { style.addPropertyPt(name, points); });
}
