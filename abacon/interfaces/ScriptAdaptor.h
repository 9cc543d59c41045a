// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QDBusAbstractAdaptor>
#include <QDBusContext>
#include <QPointer>

#include <functional>

namespace Orvanta::Abacon
{
class Map;

/// Stands for an object on the bus: its adaptors are what scripts reach, and it knows which call they are answering.
class ABACONCOMMON_EXPORT BusObject : public QObject, public QDBusContext
{
    Q_OBJECT
public:
    static BusObject *of(QObject *object);

private:
    using QObject::QObject;
};

/// A call that comes in the middle of long work is answered when that is done: until then the figures are half changed.
class ABACONCOMMON_EXPORT ScriptAdaptor : public QDBusAbstractAdaptor
{
public:
    int qt_metacall(QMetaObject::Call call, int id, void **arguments) override;

protected:
    ScriptAdaptor(QObject *object, const Map *map);

private:
    void answerLater(int method, void **arguments);
    void whenDone(const std::function<void()> &answer);

    const BusObject *const m_object;
    const QPointer<const Map> m_map;
};
}
