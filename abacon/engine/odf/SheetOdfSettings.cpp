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
// Reads and writes the view settings of a sheet in an ODF document. A table pairs each item's name
// with a getter and a setter of the sheet, so loading and saving walk the same list and stay in
// step. Loading also takes the cursor and the scrolling offset and hands them to the map's loading
// info. Where an offset is missing, it is worked out from the split, scroll and cursor items that
// other programs write.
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

/// What other programs say of the lines in a window
struct SeenLines {
    const char *splitMode, *splitPosition, *first, *firstBehindSplit, *cursor;
    int last;
};
constexpr SeenLines columnsSeen = {"HorizontalSplitMode", "HorizontalSplitPosition", "PositionLeft", "PositionRight", "CursorPositionX", lastColumn};
constexpr SeenLines rowsSeen = {"VerticalSplitMode", "VerticalSplitPosition", "PositionBottom", "PositionBottom", "CursorPositionY", lastRow};

/// Counted from 0. Frozen lines can only be seen at the start, but the cursor has to be, wherever that is.
int firstSeen(const VyOasisSettings::Items &items, const SeenLines &lines)
{
    // A mode other than these two counts as a split that isn't frozen, and its position is then
    // not compared with line numbers.
    enum SplitMode {
        Whole = 0,
        Frozen = 2,
    };
    const auto number = [&](const char *name) { return int(std::clamp<qint64>(items.parseConfigItemInt(name), 0, lines.last - 1)); };
    const int mode = number(lines.splitMode);
    if (mode == Whole)
        return number(lines.first);
    const int first = number(lines.firstBehindSplit);
    // With 2 frozen columns, a first column of 10 behind the split and the cursor at 12, the
    // result is 10. With the cursor at 1 it is 0, so that the cursor stays in view.
    const bool isScrolled = first > (mode == Frozen ? number(lines.splitPosition) : 0);
    return isScrolled && number(lines.cursor) >= first ? first : 0;
}
}

void Sheet::loadOdfSettings(const VyOasisSettings::NamedMap &tables)
{
    const VyOasisSettings::Items items = tables.entry(sheetName());
    if (items.isNull())
        return;
    odfExtras().loadedName = sheetName();
    // Other programs write few of these; what is missing stays as it is.
    for (const Setting &setting : settings) {
        // Both comparisons with meaning cancel out for a missing item: with zeros hidden, isOn is
        // false, and false == false hides them again.
        const bool isOn = (this->*setting.isOn)() == setting.meaning;
        (this->*setting.setOn)(items.parseConfigItemBool(setting.name, isOn) == setting.meaning);
    }
    // The file counts from 0, the sheet from 1. Widening before the addition keeps the largest int
    // from overflowing.
    const int column = std::clamp<qint64>(qint64(items.parseConfigItemInt("CursorPositionX")) + 1, 1, lastColumn);
    const int row = std::clamp<qint64>(qint64(items.parseConfigItemInt("CursorPositionY")) + 1, 1, lastRow);
    map()->loadingInfo()->setCursorPosition(this, QPoint(column, row));
    map()->loadingInfo()->setScrollingOffset(this, QPointF(items.parseConfigItemDouble("xOffset", columnPosition(1 + firstSeen(items, columnsSeen))),
                                                           items.parseConfigItemDouble("yOffset", rowPosition(1 + firstSeen(items, rowsSeen)))));
}

void Sheet::saveOdfSettings(VyXmlWriter &settingsWriter) const
{
    for (const Setting &setting : settings)
        settingsWriter.addConfigItem(setting.name, (this->*setting.isOn)() == setting.meaning);
}
}
