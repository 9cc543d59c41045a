// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ScriptAdaptor.h"

#include <Map.h>

#include <QDBusConnection>
#include <QDBusMessage>
#include <QMetaMethod>
#include <QTimer>
#include <QVariant>

namespace Orvanta::Abacon
{
BusObject *BusObject::of(QObject *object)
{
    auto *const present = object->findChild<BusObject *>(QString(), Qt::FindDirectChildrenOnly);
    return present ? present : new BusObject(object);
}

ScriptAdaptor::ScriptAdaptor(QObject *object, const Map *map)
    : QDBusAbstractAdaptor(BusObject::of(object))
    , m_object(static_cast<const BusObject *>(parent()))
    , m_map(map)
{
}

int ScriptAdaptor::qt_metacall(QMetaObject::Call call, int id, void **arguments)
{
    if (call != QMetaObject::InvokeMetaMethod || !m_map || !m_map->isAsking() || !m_object->calledFromDBus())
        return QDBusAbstractAdaptor::qt_metacall(call, id, arguments);
    answerLater(id, arguments);
    return -1; // is dealt with
}

void ScriptAdaptor::answerLater(int id, void **arguments)
{
    const QMetaMethod method = metaObject()->method(id);
    const bool hasResult = method.returnType() != QMetaType::Void;
    QVariantList values{hasResult ? QVariant(method.returnType(), nullptr) : QVariant()};
    for (int i = 0; i < method.parameterCount(); ++i)
        values.append(QVariant(method.parameterType(i), arguments[i + 1]));

    const QDBusMessage message = m_object->message();
    message.setDelayedReply(true);
    whenDone([this, id, hasResult, values, message, bus = m_object->connection()]() mutable {
        QVector<void *> given;
        for (QVariant &value : values)
            given.append(value.isValid() ? value.data() : nullptr);
        qt_metacall(QMetaObject::InvokeMetaMethod, id, given.data());
        if (message.isReplyRequired())
            bus.send(hasResult ? message.createReply(values.constFirst()) : message.createReply());
    });
}

/// Timers mostly wait for the end of the work by themselves; not so while it asks for a file's password.
void ScriptAdaptor::whenDone(const std::function<void()> &answer)
{
    constexpr int interval = 20; // ms
    QTimer::singleShot(interval, this, [=] { m_map && m_map->isAsking() ? whenDone(answer) : answer(); });
}
}
