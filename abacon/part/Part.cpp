// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Part.h"

#include "CanvasItem.h"
#include "Doc.h"
#include "Factory.h"
#include "Selection.h"
#include "View.h"

#include <LoadingInfo.h>
#include <Map.h>

#include <KLocalizedString>
#include <VyCanvasControllerWidget.h>
#include <VyToolManager.h>

#include <QMimeType>

namespace Orvanta::Abacon
{
// Ties a document to what shows it: views with their tools, and canvas items. The document has to
// be set before a template is opened or a view or canvas item is made, as all of these use the
// stored pointer.
Part::Part(QObject *parent)
    : VyPart(parent)
{
    setComponent(Factory::global());
    setTemplateType("abacon_template");
}

Part::~Part() = default;

void Part::setDocument(Doc *document)
{
    VyPart::setDocument(document);
    m_document = document;
}

void Part::openTemplate(const QUrl &url)
{
    // The mark has to be there before the base class loads, and the loading info goes afterwards,
    // so that it doesn't outlast this load.
    m_document->map()->loadingInfo()->setLoadTemplate(true);
    VyPart::openTemplate(url);
    m_document->map()->deleteLoadingInfo();
    m_document->initConfig();
}

void Part::addView(VyView *view)
{
    VyPart::addView(view);
    // The cast relies on createViewInstance(), which makes no other kind of view.
    for (VyView *each : views())
        static_cast<View *>(each)->selection()->emitCloseEditor(true);
}

QGraphicsItem *Part::createCanvasItem()
{
    return new CanvasItem(m_document);
}

VyView *Part::createViewInstance(QWidget *parent)
{
    auto *view = new View(this, parent, m_document);
    // The controller is registered before a tool is requested for it.
    VyToolManager::instance()->addController(view->canvasController());
    VyToolManager::instance()->switchToolRequested("InteractionTool", view->canvasController());
    return view;
}

QString Part::adviceFor(const QMimeType &type) const
{
    // Types derived from plain text, such as CSV, get the advice too; others get an empty string.
    return type.inherits("text/plain") ? i18n("To read it into the cells of a sheet, choose Insert, External Data, From Text File.") : QString();
}
}
