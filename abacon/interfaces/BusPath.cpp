// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BusPath.h"

#include "ScriptAdaptor.h"

#include <QDBusConnection>
#include <QObject>

namespace Orvanta::Abacon
{
QString busName(const QObject *object)
{
    QString name = object ? object->objectName() : QString();
    for (QChar &letter : name) {
        if (letter.unicode() > 127 || !letter.isLetterOrNumber())
            letter = '_';
    }
    return name;
}

void publishOnBus(const QString &path, QObject *object)
{
    QDBusConnection bus = QDBusConnection::sessionBus();
    const QObject *present = bus.objectRegisteredAt(path);
    if (present && present->parent()->parent() == object->parent())
        bus.unregisterObject(path);
    bus.registerObject(path, BusObject::of(object), QDBusConnection::ExportAdaptors);
}

QString freeBusPath(const QString &path)
{
    int number = 1;
    while (QDBusConnection::sessionBus().objectRegisteredAt(path + QString::number(number)))
        ++number;
    return path + QString::number(number);
}
}
