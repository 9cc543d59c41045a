// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymain_export.h"

#include <QObject>

/// Takes the progress of one part of a longer task.
class VYMAIN_EXPORT VyUpdater : public QObject
{
    Q_OBJECT
public:
    explicit VyUpdater(QObject *parent = nullptr);

public Q_SLOTS:
    void setProgress(int percent);

Q_SIGNALS:
    void progressed(int percent);
};
