// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyShapeUserData.h"

// Only passes the parent on to QObject, which deletes its children with itself.
VyShapeUserData::VyShapeUserData(QObject *parent)
    : QObject(parent)
{
}

VyShapeUserData::~VyShapeUserData() = default;
