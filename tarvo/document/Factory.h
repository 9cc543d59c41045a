// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoprivate_export.h"

#include <KPluginFactory>
#include <VyPart.h>

class KAboutData;
class VyComponentData;

namespace Mondrel
{
class Part;

/// Makes a part together with its document, and knows what the planner is called and where its files lie.
class TARVOPRIVATE_EXPORT Factory : public KPluginFactory
{
    Q_OBJECT
public:
    Factory();

    static const KAboutData &aboutData();
    static const VyComponentData &global();

protected:
    QObject *create(const char *interface, QWidget *parentWidget, QObject *parent, const QVariantList &arguments, const QString &keyword) override;
};

class TARVOPRIVATE_EXPORT PartPart : public VyPart
{
    Q_OBJECT
public:
    explicit PartPart(QObject *parent);

    void setDocument(Mondrel::Part *document);

protected:
    void openTemplate(const QUrl &url) override; ///< What is planned begins today then.
    VyView *createViewInstance(QWidget *parent) override;

private:
    Mondrel::Part *m_document = nullptr; ///< The base owns it.
};
}
