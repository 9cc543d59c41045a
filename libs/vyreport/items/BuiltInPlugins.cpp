// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BuiltInPlugins.h"

QList<VyReportPluginInterface *> createBuiltInPlugins(QObject *)
{
    return {};
}
