// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyDeferredShapeFactoryBase.h"

// Hands the parent on to QObject, which deletes the factory along with it.
VyDeferredShapeFactoryBase::VyDeferredShapeFactoryBase(QObject *parent)
    : QObject(parent)
{
}

VyDeferredShapeFactoryBase::~VyDeferredShapeFactoryBase() = default;
