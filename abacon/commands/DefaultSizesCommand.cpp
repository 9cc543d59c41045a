// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DefaultSizesCommand.h"

#include <Map.h>
#include <RowColumnFormat.h>
#include <Sheet.h>

#include <KLocalizedString>

#include <functional>

namespace Orvanta::Abacon
{
DefaultSizesCommand::DefaultSizesCommand(Map *map, const QSizeF &size)
    : VyUndoCommand(i18nc("(qtundo-format)", "Change Default Sizes"))
    , m_map(map)
    , m_old(map->defaultColumnFormat()->width(), map->defaultRowFormat()->height())
    , m_new(size)
{
}

void DefaultSizesCommand::apply(const QSizeF &size)
{
    std::function<void()> change = [&] {
        m_map->setDefaultColumnWidth(size.width());
        m_map->setDefaultRowHeight(size.height());
    };
    // Removed sheets may come back.
    const QList<Sheet *> sheets = m_map->findChildren<Sheet *>(QString(), Qt::FindDirectChildrenOnly);
    for (Sheet *sheet : sheets)
        change = [sheet, inner = change] { sheet->resizeLines(inner); };
    change();
}
}
