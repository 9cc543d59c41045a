// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StructureCommand.h"

#include <CellStorage.h>
#include <Sheet.h>

#include <VyAsk.h>

#include <KLocalizedString>

#include <algorithm>

using namespace Orvanta::Abacon;

bool StructureCommand::isApproved() const
{
    if (sheet() && sheet()->isProtected()) {
        VyAsk::ask({VyAsk::Notice, i18n("Processing is not possible, because some cells are protected.")});
        return false;
    }
    if (!AbstractRegionCommand::isApproved())
        return false;
    const QVector<QRect> all = blocks();
    return std::all_of(all.begin(), all.end(), [this](const QRect &cells) { return keepsWhole(sheet(), cells, direction(), isReverse()); });
}

bool StructureCommand::keepsWhole(const Sheet *sheet, const QRect &cells, Qt::Orientation direction, bool isRemoval)
{
    const bool tearsMerged = sheet->cellStorage()->tearsMerged(cells, direction);
    if (!tearsMerged && !sheet->cellStorage()->tearsResults(cells, direction, isRemoval))
        return true;
    const QString text = tearsMerged ? i18n("Processing is not possible, because some cells are merged with others that stay where they are.")
                                     : i18n("Processing is not possible, because some cells are locked as elements of a matrix.");
    VyAsk::ask({VyAsk::Notice, text});
    return false;
}
