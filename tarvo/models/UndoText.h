// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelmodels_export.h"

#include <QString>

namespace Mondrel
{
/// Names of steps that views, dialogs and documents share.
class MONDRELMODELS_EXPORT UndoText
{
public:
    static QString addDocument();
    static QString removeDocument();
};
}
