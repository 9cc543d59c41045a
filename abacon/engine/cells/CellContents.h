// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FormulaStorage.h"
#include "RichTextStorage.h"
#include "UserInputStorage.h"
#include "ValueStorage.h"

namespace Orvanta::Abacon
{
/**
 * The list of all that belongs to single cells, with something for each: its data, or what changes have replaced.
 *
 * Whoever has to do with all of it goes through this list: what is entered here is sorted, pasted, moved, deleted and
 * taken back like the rest.
 */
template<template<typename Storage> class Thing>
struct OfEachCellDatum {
    Thing<ValueStorage> values;
    Thing<FormulaStorage> formulas;
    Thing<UserInputStorage> inputs;
    // What few cells have besides
    Thing<PointStorage<QString>> links;
    Thing<RichTextStorage> richTexts;

    /// Calls `visit` for each, with what all these lists have for it.
    template<typename Visit, typename... Lists> static void forEach(const Visit &visit, Lists &...lists)
    {
        visit(lists.values...);
        visit(lists.formulas...);
        visit(lists.inputs...);
        forEachExtra(visit, lists...);
    }
    template<typename Visit, typename... Lists> static void forEachExtra(const Visit &visit, Lists &...lists)
    {
        visit(lists.links...);
        visit(lists.richTexts...);
    }
};

template<typename Storage> using Itself = Storage;

/// What single cells hold, each datum at its own place.
struct ABACONODF_EXPORT CellContents : OfEachCellDatum<Itself> {
    bool isEmpty(const QRect &cells) const;
    bool hasExtras(const QRect &cells) const; ///< more than values, formulas and what was typed
    CellContents part(const QVector<QRect> &cells) const;
};
}
