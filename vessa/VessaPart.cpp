// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VessaPart.h"

#include "VessaDocument.h"
#include "VessaFactory.h"
#include "VessaView.h"

#include <KLocalizedString>
#include <QCoreApplication>
#include <QTimer>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyPACanvasItem.h>
#include <VyShapeRegistry.h>

namespace
{
constexpr int incompleteInstallation = 10; // the exit code
}

VessaPart::VessaPart(QObject *parent)
    : VyPart(parent)
{
    setTemplateType("vessa_template");
    // The first call also loads the dock plugins and registers the resource type named above.
    setComponent(VessaFactory::componentData());
}

void VessaPart::setDocument(VessaDocument *document)
{
    VyPart::setDocument(document);
    // Kept with its own type for the views and canvas items made later; it is null until then.
    m_document = document;
}

VyView *VessaPart::createViewInstance(QWidget *parent)
{
    return new VessaView(this, m_document, parent);
}

QGraphicsItem *VessaPart::createCanvasItem()
{
    return new VyPACanvasItem(m_document);
}

void VessaPart::showStartUpWidget(VyMainWindow *window, bool alwaysShow)
{
    if (!VyShapeRegistry::instance()->value("TextShapeID"))
        m_errorMessage = i18n("Can not find needed text component, Orvanta Vessa will quit now.");
    // If both components are missing, this message replaces the first, so only the picture
    // component is named.
    if (!VyShapeRegistry::instance()->value("PictureShape"))
        m_errorMessage = i18n("Can not find needed picture component, Orvanta Vessa will quit now.");
    // The error waits for the event loop: QCoreApplication::exit() has no effect before the loop
    // runs, and this may be called earlier.
    if (m_errorMessage.isEmpty())
        VyPart::showStartUpWidget(window, alwaysShow);
    else
        QTimer::singleShot(0, this, &VessaPart::showErrorAndDie);
}

void VessaPart::showErrorAndDie()
{
    VyAsk::ask({VyAsk::Error, m_errorMessage, i18n("Installation Error")});
    QCoreApplication::exit(incompleteInstallation);
}
