// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QPointer>
#include <QStringList>
#include <QVector>

namespace Orvanta::Abacon
{
class Map;
class Sheet;

/**
 * While tables come into a drawing, sheets there that are called alike have other names.
 *
 * So what comes together goes on to read each other. Afterwards the newcomers get names that are free, in all that reads them, and
 * the others have their own again.
 */
class RoomForNames
{
public:
    RoomForNames(Map *map, const QStringList &coming);
    ~RoomForNames();
    RoomForNames(const RoomForNames &) = delete;
    RoomForNames &operator=(const RoomForNames &) = delete;

    /// One like `name` that no sheet has.
    static QString freeName(const Map *map, const QString &name);

private:
    struct Absent {
        QPointer<Sheet> sheet;
        QString name, meanwhile;
    };

    const QPointer<Map> m_map;
    QVector<Absent> m_absent;
};
}
