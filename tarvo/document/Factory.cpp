// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Factory.h"

#include "mndpart.h"
#include "mndview.h"

#include <KAboutData>
#include <KIconLoader>
#include <KLocalizedString>
#include <VyComponentData.h>

namespace Mondrel
{
Factory::Factory()
{
    global();
}

const KAboutData &Factory::aboutData()
{
    static const KAboutData about(QStringLiteral("tarvo"), i18nc("application name", "Tarvo"), QStringLiteral("2.6.2"),
                                  i18n("Orvanta Tarvo - KDE Project Planning and Management Tool"), KAboutLicense::LGPL_V2);
    return about;
}

const VyComponentData &Factory::global()
{
    static const VyComponentData component = [] {
        VyComponentData::addResourceType("tarvo_template", QStringLiteral("tarvo/templates/"));
        VyComponentData::addResourceType("tarvo_taskmodules", QStringLiteral("tarvo/taskmodules/"));
        VyComponentData::addResourceType("toolbar", QStringLiteral("orvanta/toolbar/"));
        KIconLoader::global()->addAppDir(QStringLiteral("orvanta"));
        return VyComponentData(aboutData());
    }();
    return component;
}

QObject *Factory::create(const char *, QWidget *, QObject *parent, const QVariantList &, const QString &)
{
    auto *part = new PartPart(parent);
    part->setDocument(new Part(part));
    return part;
}

PartPart::PartPart(QObject *parent)
    : VyPart(parent)
{
    setComponent(Factory::global());
    setTemplateType(QStringLiteral("tarvo_template"));
}

void PartPart::setDocument(Mondrel::Part *document)
{
    m_document = document;
    VyPart::setDocument(document);
}

void PartPart::openTemplate(const QUrl &url)
{
    m_document->setLoadingTemplate(true);
    VyPart::openTemplate(url);
    m_document->setLoadingTemplate(false);
}

VyView *PartPart::createViewInstance(QWidget *parent)
{
    return new View(this, m_document, parent);
}
}
