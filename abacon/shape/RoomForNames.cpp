// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RoomForNames.h"

#include <Map.h>
#include <Sheet.h>

#include <algorithm>

using namespace Orvanta::Abacon;

// Moves sheets out of the way while the object lives, and settles the names at its end. With a
// sheet Sum present and another coming, the present one becomes ~Sum_1; at the end the newcomer
// becomes Sum_1 and the older one Sum again. Sheets that were deleted or renamed meanwhile are
// left out.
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
    const auto isOver = [](const Absent &absent) { return !absent.sheet || absent.sheet->sheetName() != absent.meanwhile; }; // it was the newcomer's own
    if (m_map)
        m_absent.erase(std::remove_if(m_absent.begin(), m_absent.end(), isOver), m_absent.end());
    if (!m_map || m_absent.isEmpty())
        return;
    m_map->flushDamages(); // the newcomers' charts look for their cells by the names that these have now
    for (const Absent &absent : qAsConst(m_absent)) {
        // The newcomer has to give up the name first.
        if (Sheet *const newcomer = m_map->findSheet(absent.name))
            newcomer->setSheetName(freeName(m_map, absent.name));
        absent.sheet->setSheetName(absent.name);
    }
}

QString RoomForNames::freeName(const Map *map, const QString &name)
{
    // A number is added even if the plain name is free.
    int number = 1;
    while (map->findSheet(QString("%1_%2").arg(name).arg(number)))
        ++number;
    return QString("%1_%2").arg(name).arg(number);
}
