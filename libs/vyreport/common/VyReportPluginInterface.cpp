// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportPluginInterface.h"

// Base of the item plug-ins: passes the parent to QObject and ignores the arguments.
VyReportPluginInterface::VyReportPluginInterface(QObject *parent, const QVariantList &)
    : QObject(parent)
{
}

VyReportPluginInterface::~VyReportPluginInterface() = default;
