// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <QObject>

/// What a tool has selected; "Cut" and "Copy" go by it.
class PELLETUI_EXPORT VyToolSelection : public QObject
{
    Q_OBJECT
public:
    explicit VyToolSelection(QObject *parent = nullptr);

    virtual bool hasSelection(); ///< True here.
};
