// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BusPath.h"

#include "ScriptAdaptor.h"

#include <QDBusConnection>
#include <QObject>

namespace Orvanta::Abacon
{
constexpr char chosenName[] = "busName";

QString busName(const QObject *object)
{
    const QVariant chosen = object ? object->property(chosenName) : QVariant();
    if (chosen.isValid())
        return chosen.toString();
    QString name = object ? object->objectName() : QString();
    for (QChar &letter : name) {
        if (letter.unicode() > 127 || !letter.isLetterOrNumber())
            letter = '_';
    }
    return name;
}

void chooseBusName(QObject *object, const QStringList &taken)
{
    object->setProperty(chosenName, QVariant());
    const QString name = busName(object);
    QString free = name;
    for (int number = 2; taken.contains(free); ++number)
        free = name + '_' + QString::number(number);
    object->setProperty(chosenName, free);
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
