// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoworkfactory_export.h"

#include <KPluginFactory>

class KAboutData;
class VyComponentData;

namespace MondrelWork
{
/// Makes the document, and knows what the application is called and where the user's packages lie.
class TARVOWORKFACTORY_EXPORT Factory : public KPluginFactory
{
    Q_OBJECT
public:
    Factory();

    static const KAboutData &aboutData();
    static const VyComponentData &global();

protected:
    QObject *create(const char *interface, QWidget *parentWidget, QObject *parent, const QVariantList &arguments, const QString &keyword) override;
};
}
