// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <VyColor.h>
#include <VyDocumentResourceManager.h>

/// What the tools of one canvas share, by number.
class PELLETUI_EXPORT VyCanvasResourceManager : public VyDocumentResourceManager
{
    Q_OBJECT
public:
    enum Key {
        CurrentPage = 5,
        ForegroundColor = 6,
        CellSelection = 7000,
    };

    explicit VyCanvasResourceManager(QObject *parent = nullptr);

    VyColor foregroundColor() const; ///< Black unless somebody chose one.
};
