// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Factory.h"

#include "CellEditorDocker.h"
#include "Doc.h"
#include "Part.h"

#include <KLocalizedString>
#include <VyDockRegistry.h>

namespace Orvanta::Abacon
{
Factory::Factory()
{
    global();
}

Factory::~Factory() = default;

const KAboutData &Factory::aboutData()
{
    static const KAboutData about = [] {
        KAboutData data("abacon", i18nc("application name", "Orvanta Abacon"), "2.6.2", i18n("Orvanta Spreadsheet Application"),
                        KAboutLicense::LGPL_V2);
        data.setProductName("orvantaabacon");
        data.setDesktopFileName("org.orvanta.abacon");
        return data;
    }();
    return about;
}

const VyComponentData &Factory::global()
{
    static const VyComponentData component = [] {
        VyComponentData::addResourceType("abacon_template", "abacon/templates/");
        VyComponentData::addResourceType("toolbar", "orvanta/toolbar/");
        VyComponentData::addResourceType("functions", "abacon/functions/");
        VyComponentData::addResourceType("sheet-styles", "abacon/sheetstyles/");
        VyDockRegistry::instance()->add(new CellEditorDockerFactory);
        return VyComponentData(aboutData());
    }();
    return component;
}

QObject *Factory::create(const char *, QWidget *, QObject *parent, const QVariantList &, const QString &)
{
    auto *part = new Part(parent);
    part->setDocument(new Doc(part));
    return part;
}
}
