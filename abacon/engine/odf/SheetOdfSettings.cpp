// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Sheet.h"

#include "Limits.h"
#include "LoadingInfo.h"
#include "Map.h"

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
    // Other programs write few of these; what is missing stays as it is.
    for (const Setting &setting : settings) {
        const bool isOn = (this->*setting.isOn)() == setting.meaning;
        (this->*setting.setOn)(items.parseConfigItemBool(setting.name, isOn) == setting.meaning);
    }
    const int column = std::clamp<qint64>(qint64(items.parseConfigItemInt("CursorPositionX")) + 1, 1, lastColumn);
    const int row = std::clamp<qint64>(qint64(items.parseConfigItemInt("CursorPositionY")) + 1, 1, lastRow);
    map()->loadingInfo()->setCursorPosition(this, QPoint(column, row));
    map()->loadingInfo()->setScrollingOffset(this, QPointF(items.parseConfigItemDouble("xOffset"), items.parseConfigItemDouble("yOffset")));
}

void Sheet::saveOdfSettings(VyXmlWriter &settingsWriter) const
{
    for (const Setting &setting : settings)
        settingsWriter.addConfigItem(setting.name, (this->*setting.isOn)() == setting.meaning);
}
}
