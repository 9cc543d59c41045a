// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorkFactory.h"

#include "part.h"

#include <KAboutData>
#include <KIconLoader>
#include <KLocalizedString>
#include <VyComponentData.h>

namespace MondrelWork
{
// Registers the resource folders and icon directory of the component and makes a Part on request.
// The constructor calls global() so that this is done before create() can run. The about data and
// the component are local statics, built on first use and shared by later callers.
Factory::Factory()
{
    global();
}

const KAboutData &Factory::aboutData()
{
    static const KAboutData about(QStringLiteral("tarvowork"), i18nc("application name", "Tarvo Work"), QStringLiteral("2.6.2"),
                                  i18n("Orvanta Work Package Application"), KAboutLicense::LGPL_V2);
    return about;
}

const VyComponentData &Factory::global()
{
    static const VyComponentData component = [] {
        VyComponentData::addResourceType("tarvowork_template", QStringLiteral("tarvowork/templates/"));
        VyComponentData::addResourceType("projects", QStringLiteral("tarvowork/projects/"));
        VyComponentData::addResourceType("mondrelprojects", QStringLiteral("mondrelwork/projects/"));
        KIconLoader::global()->addAppDir(QStringLiteral("orvanta"));
        // Runs after the registrations, and only once, as the lambda initialises a static.
        return VyComponentData(aboutData());
    }();
    return component;
}

QObject *Factory::create(const char *, QWidget *parentWidget, QObject *parent, const QVariantList &, const QString &)
{
    // The requested interface, arguments and keyword have no influence: the result is a Part.
    return new Part(parentWidget, parent);
}
}
