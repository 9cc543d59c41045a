// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QMap>
#include <QObject>

class QAction;
class VyReportPluginInterface;

/// All kinds of report items but the line: those of the library and those of "VyReport/ItemPlugin" plug-ins.
class VYREPORT_EXPORT VyReportPluginManager : public QObject
{
    Q_OBJECT
public:
    static VyReportPluginManager *instance();
    static VyReportPluginManager *self() { return instance(); }

    /// By the element of its items; null for an unknown one.
    VyReportPluginInterface *plugin(const QString &className) const;
    /// New ones at each call, for inserting an item of each kind: object name and data are the plug-in's class name and priority.
    QList<QAction *> actions();

private:
    VyReportPluginManager();
    void add(VyReportPluginInterface *plugin);

    QMap<QString, VyReportPluginInterface *> m_plugins;
};
