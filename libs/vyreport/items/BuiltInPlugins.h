// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QList>

class QObject;
class VyReportPluginInterface;

/// The kinds of items that the library brings itself.
QList<VyReportPluginInterface *> createBuiltInPlugins(QObject *parent);
