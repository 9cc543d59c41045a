// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BindingManager.h"

#include "Binding.h"
#include "BindingStorage.h"
#include "CellStorage.h"
#include "Global.h"
#include "Map.h"
#include "Region.h"
#include "Sheet.h"

using namespace Orvanta::Abacon;

BindingManager::BindingManager(const Map *map)
    : m_map(map)
{
}

static bool isBindable(const Region &region)
{
    return region.isValid() && region.isContiguous() && region.firstSheet();
}

const QAbstractItemModel *BindingManager::createModel(const QString &regionName)
{
    const Region region(regionName, m_map);
    if (!isBindable(region))
        return nullptr;
    const Binding binding(region);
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

bool BindingManager::removeModel(const QAbstractItemModel *model)
{
    for (Sheet *sheet : m_map->sheetList()) {
        for (const auto &pair : bindings(sheet, wholeSheet())) {
            const Binding binding = pair.second;
            if (binding.model() != model)
                continue;
            sheet->cellStorage()->removeBinding(Region(pair.first.toRect(), sheet), binding);
            return true;
        }
    }
    return false;
}

/// The storage moves a binding along with its cells; the model must read them at their new place.
static void update(Binding binding, const QRect &place, const Region &changed)
{
    if (binding.region().isContiguous() && binding.region().firstRange() != place)
        binding.setRegion(Region(place, binding.region().firstSheet()));
    binding.update(changed);
}

void BindingManager::regionChanged(const Region &region)
{
    for (const Region::Element *element : region) {
        const Region changed(element->rect(), element->sheet());
        for (const auto &pair : bindings(element->sheet(), element->rect()))
            update(pair.second, pair.first.toRect(), changed);
    }
}

void BindingManager::updateAllBindings()
{
    for (Sheet *sheet : m_map->sheetList()) {
        for (const auto &pair : bindings(sheet, wholeSheet()))
            update(pair.second, pair.first.toRect(), Region(pair.first.toRect(), sheet));
    }
}
