// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Sheet.h"

#include "Limits.h"
#include "LoadingInfo.h"
#include "Map.h"
#include "SheetOdfExtras.h"

#include <VyXmlWriter.h>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
struct Setting {
    const char *name;
    bool (Sheet::*isOn)() const;
    void (Sheet::*setOn)(bool);
    bool meaning = true; ///< of the sheet's own flag
};
constexpr Setting settings[] = {
    {"ShowZeroValues", &Sheet::getHideZero, &Sheet::setHideZero, false},
    {"ShowGrid", &Sheet::getShowGrid, &Sheet::setShowGrid},
    {"FirstLetterUpper", &Sheet::getFirstLetterUpper, &Sheet::setFirstLetterUpper},
    {"ShowFormulaIndicator", &Sheet::getShowFormulaIndicator, &Sheet::setShowFormulaIndicator},
    {"ShowCommentIndicator", &Sheet::getShowCommentIndicator, &Sheet::setShowCommentIndicator},
    {"ShowPageBorders", &Sheet::isShowPageBorders, &Sheet::setShowPageBorders},
    {"lcmode", &Sheet::getLcMode, &Sheet::setLcMode},
    {"autoCalc", &Sheet::isAutoCalculationEnabled, &Sheet::setAutoCalculationEnabled},
    {"ShowColumnNumber", &Sheet::getShowColumnNumber, &Sheet::setShowColumnNumber},
};
}

void Sheet::loadOdfSettings(const VyOasisSettings::NamedMap &tables)
{
    const VyOasisSettings::Items items = tables.entry(sheetName());
    if (items.isNull())
        return;
    odfExtras().loadedName = sheetName();
    // Other programs write few of these; what is missing stays as it is.
    for (const Setting &setting : settings) {
        const bool isOn = (this->*setting.isOn)() == setting.meaning;
        (this->*setting.setOn)(items.parseConfigItemBool(setting.name, isOn) == setting.meaning);
    }
    const int column = std::clamp<qint64>(qint64(items.parseConfigItemInt("CursorPositionX")) + 1, 1, lastColumn);
    const int row = std::clamp<qint64>(qint64(items.parseConfigItemInt("CursorPositionY")) + 1, 1, lastRow);
    map()->loadingInfo()->setCursorPosition(this, QPoint(column, row));
    // Others tell the first line that is seen. Where the first ones are frozen it is that below them.
    const auto offset = [&](const char *own, const char *firstLine, const char *split, double (Sheet::*positionOf)(int) const) {
        const int line = items.parseConfigItemInt(split) == 0 ? std::min(items.parseConfigItemInt(firstLine), lastRow) : 0;
        return items.parseConfigItemDouble(own, line > 0 ? (this->*positionOf)(line + 1) : 0);
    };
    // clang-format off
    map()->loadingInfo()->setScrollingOffset(this, QPointF(offset("xOffset", "PositionLeft", "HorizontalSplitMode", &Sheet::columnPosition),
                                                           offset("yOffset", "PositionBottom", "VerticalSplitMode", &Sheet::rowPosition)));
    // clang-format on
}

void Sheet::saveOdfSettings(VyXmlWriter &settingsWriter) const
{
    for (const Setting &setting : settings)
        settingsWriter.addConfigItem(setting.name, (this->*setting.isOn)() == setting.meaning);
}
}
