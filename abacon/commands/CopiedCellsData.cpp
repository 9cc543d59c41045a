// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CopiedCellsData.h"

#include "PlainText.h"
#include "Snippet.h"

#include <Map.h>

namespace Orvanta::Abacon
{
CopiedCellsData::CopiedCellsData(const Map *original, CopiedCells cells)
    : m_cells(std::make_shared<CopiedCells>(std::move(cells)))
{
    connect(original, &Map::aboutToClose, this, [this] { m_cells->dropOthers(); });
}

QStringList CopiedCellsData::formats() const
{
    return {snippetMimeType, "text/plain"};
}

QVariant CopiedCellsData::retrieveData(const QString &type, QVariant::Type preferred) const
{
    if (type == snippetMimeType) {
        if (m_snippet.isEmpty())
            m_snippet = writeSnippet(*m_cells);
        return m_snippet;
    }
    if (type == "text/plain")
        return saveRegionAsPlainText(m_cells->cells());
    return QMimeData::retrieveData(type, preferred);
}
}
