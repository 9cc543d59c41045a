// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <Global.h>
#include <Value.h>
#include <ValueCalc.h>

#include <KLazyLocalizedString>

namespace Orvanta::Abacon
{
/// What the status bar can show of the selected cells.
struct StatusFunction {
    MethodOfCalc method;
    const char *action;
    KLazyLocalizedString text;
    KLazyLocalizedString toolTip;
    Value (*result)(ValueCalc *calc, const Value &cells); ///< null: nothing is shown
};

inline const StatusFunction statusFunctions[] = {
    {MethodOfCalc::Sum, "menu_sum", kli18n("Sum"), kli18n("Calculate using sum"), [](ValueCalc *calc, const Value &cells) { return calc->sum(cells, false); }},
    {MethodOfCalc::Min, "menu_min", kli18n("Min"), kli18n("Calculate using minimum"), [](ValueCalc *calc, const Value &cells) { return calc->min(cells, false); }},
    {MethodOfCalc::Max, "menu_max", kli18n("Max"), kli18n("Calculate using maximum"), [](ValueCalc *calc, const Value &cells) { return calc->max(cells, false); }},
    {MethodOfCalc::Average, "menu_average", kli18n("Average"), kli18n("Calculate using average"), [](ValueCalc *calc, const Value &cells) { return calc->avg(cells, false); }},
    {MethodOfCalc::Count, "menu_count", kli18n("Count"), kli18n("Calculate using the count"), [](ValueCalc *calc, const Value &cells) { return Value(calc->count(cells, false)); }},
    {MethodOfCalc::CountA, "menu_counta", kli18n("CountA"), kli18n("Calculate using the countA"), [](ValueCalc *calc, const Value &cells) { return Value(calc->count(cells, true)); }},
    {MethodOfCalc::None, "menu_none", kli18n("None"), kli18n("No calculation"), nullptr},
};
}
