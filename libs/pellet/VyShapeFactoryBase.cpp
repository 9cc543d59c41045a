// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyShapeFactoryBase.h"

#include "VyDocumentResourceManager.h"
#include "VyShape.h"
#include "VyShapeLoadingContext.h"

#include <QPointer>

// Holds what describes one kind of shape, and gives the usual way to read such a shape from
// OpenDocument. Subclasses decide what is made through createDefaultShape(); createShapeFromOdf()
// calls that and lets the new shape load itself. The setters replace whole values and the getters
// hand out copies. Resource managers are only watched, not owned, so one may be destroyed at any
// time without telling the factory.
struct VyShapeFactoryBase::Private {
    QString id;
    QString name;
    QString toolTip;
    QString iconName;
    int loadingPriority = 0;
    QList<QPair<QString, QStringList>> xmlElements;
    QList<VyShapeConfigFactoryBase *> optionPanels;
    QList<QPointer<VyDocumentResourceManager>> resourceManagers;
};

VyShapeFactoryBase::VyShapeFactoryBase(const QString &id, const QString &name)
    : d(new Private)
{
    d->id = id;
    d->name = name;
}

VyShapeFactoryBase::~VyShapeFactoryBase() = default;

void VyShapeFactoryBase::newDocumentResourceManager(VyDocumentResourceManager *documentResources) const
{
    // A QPointer turns null when its manager is destroyed; such leftovers are dropped here so that
    // the list doesn't grow with each closed document. The method can be const because only what
    // `d` points to changes.
    d->resourceManagers.removeAll(nullptr);
    d->resourceManagers.append(documentResources);
}

QList<VyDocumentResourceManager *> VyShapeFactoryBase::documentResourceManagers() const
{
    QList<VyDocumentResourceManager *> alive;
    for (const auto &manager : qAsConst(d->resourceManagers)) {
        // Managers may have died since the last one was added, so the list can still hold nulls.
        if (manager)
            alive.append(manager);
    }
    return alive;
}

VyShape *VyShapeFactoryBase::createShapeFromOdf(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    // The smart pointer deletes a shape that fails to load halfway. Only after a successful
    // loadOdf() does release() pass it to the caller, who then owns it.
    std::unique_ptr<VyShape> shape(createDefaultShape(context.documentResourceManager()));
    return shape && shape->loadOdf(element, context) ? shape.release() : nullptr;
}

QString VyShapeFactoryBase::id() const
{
    return d->id;
}

QString VyShapeFactoryBase::name() const
{
    return d->name;
}

QString VyShapeFactoryBase::toolTip() const
{
    return d->toolTip;
}

void VyShapeFactoryBase::setToolTip(const QString &toolTip)
{
    d->toolTip = toolTip;
}

QString VyShapeFactoryBase::iconName() const
{
    return d->iconName;
}

void VyShapeFactoryBase::setIconName(const QString &name)
{
    d->iconName = name;
}

int VyShapeFactoryBase::loadingPriority() const
{
    return d->loadingPriority;
}

void VyShapeFactoryBase::setLoadingPriority(int priority)
{
    d->loadingPriority = priority;
}

QList<QPair<QString, QStringList>> VyShapeFactoryBase::xmlElements() const
{
    return d->xmlElements;
}

void VyShapeFactoryBase::setXmlElements(const QList<QPair<QString, QStringList>> &namespaceAndNames)
{
    d->xmlElements = namespaceAndNames;
}

QList<VyShapeConfigFactoryBase *> VyShapeFactoryBase::optionPanels() const
{
    return d->optionPanels;
}

void VyShapeFactoryBase::setOptionPanels(const QList<VyShapeConfigFactoryBase *> &panels)
{
    d->optionPanels = panels;
}
