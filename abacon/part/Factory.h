// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <KAboutData>
#include <KPluginFactory>
#include <VyComponentData.h>

namespace Orvanta::Abacon
{
/// Makes spreadsheets for windows, and knows what their application is called and set to.
class ABACONCOMMON_EXPORT Factory : public KPluginFactory
{
    Q_OBJECT
public:
    Factory();
    ~Factory() override;

    static const KAboutData &aboutData();
    /// The first call makes the application's data files known.
    static const VyComponentData &global();

protected:
    QObject *create(const char *interface, QWidget *parentWidget, QObject *parent, const QVariantList &arguments, const QString &keyword) override;
};
}
