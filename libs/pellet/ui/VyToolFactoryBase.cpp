// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyToolFactoryBase.h"

struct VyToolFactoryBase::Private {
    QString id;
    QString toolTip;
    QString iconName;
    QString toolType;
    int priority = 100;
    QString activationShapeId;
};

VyToolFactoryBase::VyToolFactoryBase(const QString &id)
    : d(new Private)
{
    d->id = id;
}

VyToolFactoryBase::~VyToolFactoryBase() = default;

QString VyToolFactoryBase::dynamicToolType()
{
    return QStringLiteral("dynamic");
}

QString VyToolFactoryBase::id() const
{
    return d->id;
}

QString VyToolFactoryBase::toolTip() const
{
    return d->toolTip;
}

void VyToolFactoryBase::setToolTip(const QString &toolTip)
{
    d->toolTip = toolTip;
}

QString VyToolFactoryBase::iconName() const
{
    return d->iconName;
}

void VyToolFactoryBase::setIconName(const QString &name)
{
    d->iconName = name;
}

QString VyToolFactoryBase::toolType() const
{
    return d->toolType;
}

void VyToolFactoryBase::setToolType(const QString &type)
{
    d->toolType = type;
}

int VyToolFactoryBase::priority() const
{
    return d->priority;
}

void VyToolFactoryBase::setPriority(int priority)
{
    d->priority = priority;
}

QString VyToolFactoryBase::activationShapeId() const
{
    return d->activationShapeId;
}

void VyToolFactoryBase::setActivationShapeId(const QString &id)
{
    d->activationShapeId = id;
}
