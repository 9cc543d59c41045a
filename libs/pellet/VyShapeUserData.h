// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

#include <QObject>

/// What the content of a shape keeps with it; the shape does not own it.
class PELLET_EXPORT VyShapeUserData : public QObject
{
    Q_OBJECT
public:
    explicit VyShapeUserData(QObject *parent = nullptr);
    ~VyShapeUserData() override;
};
