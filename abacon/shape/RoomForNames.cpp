// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RoomForNames.h"

#include <Map.h>
#include <Sheet.h>

using namespace Orvanta::Abacon;

RoomForNames::RoomForNames(Map *map, const QStringList &coming)
    : m_map(map)
{
    for (const QString &name : coming) {
        Sheet *const sheet = map->findSheet(name);
        const QString meanwhile = freeName(map, '~' + name);
        if (sheet && sheet->setSheetName(meanwhile))
            m_absent.append({sheet, name, meanwhile});
    }
}

RoomForNames::~RoomForNames()
{
    for (const Absent &absent : qAsConst(m_absent)) {
        if (!m_map || !absent.sheet || absent.sheet->sheetName() != absent.meanwhile)
            continue; // it was the newcomer's own
        if (Sheet *const newcomer = m_map->findSheet(absent.name))
            newcomer->setSheetName(freeName(m_map, absent.name));
        absent.sheet->setSheetName(absent.name);
    }
}

QString RoomForNames::freeName(const Map *map, const QString &name)
{
    int number = 1;
    while (map->findSheet(QString("%1_%2").arg(name).arg(number)))
        ++number;
    return QString("%1_%2").arg(name).arg(number);
}
