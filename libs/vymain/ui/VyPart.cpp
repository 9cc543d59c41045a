// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPart.h"

#include "VyView.h"

#include <VyComponentData.h>
#include <VyDocument.h>

struct VyPart::Private
{
    VyComponentData component;
    QString templateType;
    QList<VyView *> views;
    std::unique_ptr<VyDocument> document;
};

VyPart::VyPart(QObject *parent)
    : KParts::ReadWritePart(parent)
    , d(new Private)
{
}

VyPart::~VyPart()
{
    qDeleteAll(QList<VyView *>(d->views));
}

VyDocument *VyPart::document() const
{
    return d->document.get();
}

void VyPart::setDocument(VyDocument *document)
{
    d->document.reset(document);
}

void VyPart::setComponent(const VyComponentData &component)
{
    d->component = component;
    setComponentName(component.aboutData().componentName(), component.aboutData().displayName());
}

VyComponentData VyPart::component() const
{
    return d->component;
}

void VyPart::setTemplateType(const QString &resourceType)
{
    d->templateType = resourceType;
}

QString VyPart::templateType() const
{
    return d->templateType;
}

QList<VyView *> VyPart::views() const
{
    return d->views;
}

VyView *VyPart::createView(QWidget *parent)
{
    VyView *view = createViewInstance(parent);
    addView(view);
    view->updateReadWrite(isReadWrite());
    return view;
}

void VyPart::addView(VyView *view)
{
    d->views.append(view);
    connect(view, &VyView::invalidated, this, [this, view] { d->views.removeOne(view); });
}

void VyPart::setReadWrite(bool readWrite)
{
    KParts::ReadWritePart::setReadWrite(readWrite);
}

bool VyPart::queryClose()
{
    return true;
}

bool VyPart::openUrl(const QUrl &url)
{
    return d->document->openUrl(url);
}

void VyPart::openTemplate(const QUrl &)
{
}

bool VyPart::saveFile()
{
    return d->document->saveNativeFormat(localFilePath());
}

QGraphicsItem *VyPart::createCanvasItem()
{
    return nullptr;
}

void VyPart::showStartUpWidget(VyMainWindow *, bool)
{
}
