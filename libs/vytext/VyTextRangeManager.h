// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vytext_export.h"

#include <QObject>

/// Keeps what marks a range of a text, as bookmarks do.
class VYTEXT_EXPORT VyTextRangeManager : public QObject
{
    Q_OBJECT
public:
    explicit VyTextRangeManager(QObject *parent = nullptr);
    ~VyTextRangeManager() override;
};
