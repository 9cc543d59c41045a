// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vessaprivate_export.h"

#include <KPluginFactory>

class KAboutData;
class VyComponentData;

/// Makes the part of the flowchart application, and knows what the application is called.
class VESSAPRIVATE_EXPORT VessaFactory : public KPluginFactory
{
    Q_OBJECT
public:
    VessaFactory();
    ~VessaFactory() override;

    static const KAboutData &aboutData();
    /// The first call brings dock widgets and resource types along.
    static const VyComponentData &componentData();

protected:
    QObject *create(const char *interface, QWidget *parentWidget, QObject *parent, const QVariantList &arguments,
                    const QString &keyword) override;

private:
    static KAboutData *s_aboutData;
    static VyComponentData *s_instance;
};
