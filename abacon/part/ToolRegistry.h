// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QObject>

namespace Orvanta::Abacon
{
/// Brings the cell tool, and the tools of plug-ins, to the canvases of the suite.
class ABACONCOMMON_EXPORT ToolRegistry : public QObject
{
public:
    static ToolRegistry *instance();

    /// Adds the tools of plug-ins that are switched on by now and takes away those that no longer are.
    void loadTools();

private:
    ToolRegistry();
};
}
