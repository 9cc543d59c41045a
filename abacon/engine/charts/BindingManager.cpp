// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BindingManager.h"

#include "BindingModel.h"
#include "BindingStorage.h"
#include "Cell.h"
#include "CellStorage.h"
#include "Global.h"
#include "Map.h"
#include "MovedCells.h"
#include "Region.h"
#include "Sheet.h"

using namespace Orvanta::Abacon;

// Creates bindings for charts, finds and removes them, and keeps them in step with the cells. The
// bindings live in the storages of the sheets, and this class holds nothing but the map, so each
// lookup asks those storages. createModel() registers a binding, regionChanged() passes changes on
// to the models, and removeModel() ends it. When cells move, regionMoved() shifts the entry in the
// storage, and the model takes over its new range at the next update().
BindingManager::BindingManager(const Map *map)
    : m_map(map)
{
}

static bool isBindable(const Region &region)
{
    // "A1;C1" fails for its gap, and "A1:B2" for want of a sheet, as names are read here without
    // one to fall back on.
    return region.isValid() && region.isContiguous() && region.firstSheet();
}

const QAbstractItemModel *BindingManager::createModel(const QString &regionName)
{
    const Region region(regionName, m_map);
    if (!isBindable(region))
        return nullptr;
    const Binding binding(region);
    // The copy in the storage keeps the model alive after the local binding is gone.
    region.firstSheet()->cellStorage()->setBinding(region, binding);
    return binding.model();
}

bool BindingManager::isCellRegionValid(const QString &regionName) const
{
    return isBindable(Region(regionName, m_map));
}

/// The bindings that meet the rectangle, with their own rectangles.
static auto bindings(const Sheet *sheet, const QRect &rect)
{
    return sheet->cellStorage()->bindingStorage()->intersectingPairs(Region(rect, const_cast<Sheet *>(sheet)));
}

Region BindingManager::region(const QAbstractItemModel *model) const
{
    const QList<Sheet *> sheets = m_map->sheetList();
    for (Sheet *sheet : sheets) {
        // The storage is asked and not the model, whose own region may lag behind until the next
        // update().
        for (const auto &pair : bindings(sheet, wholeSheet())) {
            if (pair.second.model() == model)
                return Region(pair.first.toRect(), sheet);
        }
    }
    return Region();
}

bool BindingManager::removeModel(const QAbstractItemModel *model)
{
    // Marked before the search, so that a model whose cells are gone is released as well. For null
    // or a model of another kind the cast gives null.
    if (const auto *bound = qobject_cast<const BindingModel *>(model))
        bound->binding().release();
    const Region place = region(model);
    if (place.isEmpty())
        return false;
    CellStorage *const storage = place.firstSheet()->cellStorage();
    for (const auto &pair : bindings(place.firstSheet(), place.firstRange())) {
        const Binding binding = pair.second;
        // The list also holds other charts' bindings that merely overlap this place, and those
        // must stay.
        if (binding.model() == model)
            storage->removeBinding(place, binding);
    }
    return true;
}

/// The storage moves a binding along with its cells; the model must read them at their new place.
static void update(Binding binding, const QRect &place, const Region &changed)
{
    const Region &region = binding.region();
    // Setting a region resets the model, so it is done only after a real move. A region of several
    // ranges is left alone, as `place` is a single rectangle.
    if (region.isContiguous() && (region.firstRange() != place || region.firstSheet() != changed.firstSheet()))
        binding.setRegion(Region(place, changed.firstSheet()));
    // Has to follow setRegion(), because the changes are clipped to the binding's region: against
    // the old one, cells at the new place would be dropped.
    binding.update(changed);
}

void BindingManager::regionChanged(const Region &region)
{
    for (const Region::Element &element : region) {
        for (const auto &pair : bindings(element.sheet(), element.rect()))
            update(pair.second, pair.first.toRect(), Region(element.rect(), element.sheet()));
    }
}

void BindingManager::regionMoved(const MovedCells &moved)
{
    for (const auto &pair : bindings(moved.from(), moved.bounds())) {
        const QRect range = pair.first.toRect();
        const std::optional<QPoint> distance = moved.distanceOf(range);
        // A binding to the whole sheet stays with its sheet, whatever moves within it.
        if (!distance || range == wholeSheet())
            continue;
        // The loop runs over a list of its own, so the storage may be changed meanwhile.
        moved.from()->cellStorage()->removeBinding(Region(range, moved.from()), pair.second);
        moved.to()->cellStorage()->setBinding(Region(range.translated(*distance), moved.to()), pair.second);
    }
}

void BindingManager::updateAllBindings()
{
    for (Sheet *sheet : m_map->sheetList()) {
        for (const auto &pair : bindings(sheet, wholeSheet()))
            update(pair.second, pair.first.toRect(), Region(pair.first.toRect(), sheet));
    }
}
