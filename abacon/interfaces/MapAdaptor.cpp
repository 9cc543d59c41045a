// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MapAdaptor.h"

#include "AddSheetCommand.h"
#include "BusPath.h"
#include "CarryOut.h"
#include "RenameSheetCommand.h"

#include <Map.h>
#include <Sheet.h>

namespace Orvanta::Abacon
{
MapAdaptor::MapAdaptor(Map *map)
    : ScriptAdaptor(map, map)
    , m_map(map)
{
    setAutoRelaySignals(true);
}

QString MapAdaptor::sheet(const QString &name)
{
    return busName(m_map->findSheet(name));
}

QString MapAdaptor::sheetByIndex(int index)
{
    return index >= 0 && index < m_map->count() ? busName(m_map->sheet(index)) : QString();
}

int MapAdaptor::sheetCount()
{
    return m_map->count();
}

QStringList MapAdaptor::sheetNames()
{
    QStringList names;
    for (const Sheet *sheet : m_map->sheetList())
        names.append(busName(sheet));
    return names;
}

QStringList MapAdaptor::sheets()
{
    return sheetNames();
}

QString MapAdaptor::insertSheet(const QString &name)
{
    const bool isGood = !name.trimmed().isEmpty() && !RenameSheetCommand::isLostElsewhere(name) && !m_map->findSheet(name);
    if (isGood && m_map->isReadWrite() && !m_map->isProtected())
        carryOut(std::make_unique<AddSheetCommand>(m_map->createSheet(name)), m_map);
    return sheet(name);
}
}
