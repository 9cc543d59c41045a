// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VessaFactory.h"

#include "VessaDocument.h"
#include "VessaPart.h"

#include <KAboutData>
#include <KIconLoader>
#include <KLocalizedString>
#include <VyComponentData.h>
#include <VyPluginLoader.h>

// Keeps the application's description and its component data in two statics, which are made on
// first use and shared by whoever asks, with or without a factory object. componentData() is built
// on aboutData(), so asking for it makes both. create() returns a part that already has its
// document.
KAboutData *VessaFactory::s_aboutData = nullptr;
VyComponentData *VessaFactory::s_instance = nullptr;

VessaFactory::VessaFactory()
{
    componentData();
}

VessaFactory::~VessaFactory()
{
    // The component data was made from the description, so it goes first. With both pointers null
    // again, a later call makes new ones.
    delete s_instance;
    s_instance = nullptr;
    delete s_aboutData;
    s_aboutData = nullptr;
}

const KAboutData &VessaFactory::aboutData()
{
    if (!s_aboutData) {
        s_aboutData = new KAboutData("vessa", i18nc("application name", "Vessa"), "2.6.2",
                                     i18n("Orvanta Flowchart And Diagram Tool"), KAboutLicense::LGPL_V2,
                                     i18n("(c) The Orvanta developers"));
        s_aboutData->setProductName("orvantavessa");
        for (const QString &task : {i18n("Maintainer"), i18n("Former Maintainer")})
            s_aboutData->addAuthor(i18n("The Orvanta developers"), task);
    }
    return *s_aboutData;
}

const VyComponentData &VessaFactory::componentData()
{
    if (!s_instance) {
        s_instance = new VyComponentData(aboutData());
        VyPluginLoader::instance()->load("Vessa/Dock");
        VyComponentData::addResourceType("vessa_template", "vessa/templates/");
        VyComponentData::addResourceType("styles", "vessa/styles/");
        KIconLoader::global()->addAppDir("orvanta");
    }
    return *s_instance;
}

QObject *VessaFactory::create(const char *, QWidget *, QObject *parent, const QVariantList &, const QString &)
{
    // The part comes first because the document's constructor takes it.
    auto *part = new VessaPart(parent);
    part->setDocument(new VessaDocument(part));
    return part;
}
