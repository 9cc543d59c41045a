// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyShapeLoadingContext.h"

#include "VySharedLoadingData.h"

#include <unordered_map>

namespace
{
// A static inside a function is built at the first call, so the list is ready even for callers
// that run during static initialisation.
QVector<VyShapeLoadingContext::AdditionalAttribute> &additionalAttributes()
{
    static QVector<VyShapeLoadingContext::AdditionalAttribute> attributes;
    return attributes;
}
}

struct VyShapeLoadingContext::Private {
    // Only referred to, so it has to outlive this context.
    VyOdfLoadingContext &odfContext;
    VyDocumentResourceManager *documentResources;
    // The values can't be copied, which rules out Qt's implicitly shared containers.
    std::unordered_map<std::string, std::unique_ptr<VySharedLoadingData>> sharedData;
    bool commonStylesStay = false;
};

VyShapeLoadingContext::VyShapeLoadingContext(VyOdfLoadingContext &context, VyDocumentResourceManager *documentResources)
    : d(new Private{context, documentResources, {}, false})
{
}

VyShapeLoadingContext::~VyShapeLoadingContext() = default;

VyOdfLoadingContext &VyShapeLoadingContext::odfLoadingContext()
{
    return d->odfContext;
}

VyDocumentResourceManager *VyShapeLoadingContext::documentResourceManager() const
{
    return d->documentResources;
}

void VyShapeLoadingContext::setCommonStylesStay(bool stay)
{
    d->commonStylesStay = stay;
}

bool VyShapeLoadingContext::commonStylesStay() const
{
    return d->commonStylesStay;
}

void VyShapeLoadingContext::addSharedData(const QString &id, VySharedLoadingData *data)
{
    // Data already stored under this id is deleted, and pointers that sharedData() gave out for it
    // become invalid.
    d->sharedData[id.toStdString()].reset(data);
}

VySharedLoadingData *VyShapeLoadingContext::sharedData(const QString &id) const
{
    // Unlike operator[], find() adds no empty entry for an unknown id.
    const auto found = d->sharedData.find(id.toStdString());
    return found == d->sharedData.end() ? nullptr : found->second.get();
}

void VyShapeLoadingContext::addAdditionalAttributeData(const AdditionalAttribute &attribute)
{
    // Called for every cell that is loaded: it has to stay a set.
    for (const AdditionalAttribute &known : qAsConst(additionalAttributes())) {
        // The qualified name is not compared: if the same attribute comes again with another
        // prefix, the first one stays.
        if (known.ns == attribute.ns && known.localName == attribute.localName)
            return;
    }
    additionalAttributes().append(attribute);
}

QVector<VyShapeLoadingContext::AdditionalAttribute> VyShapeLoadingContext::additionalAttributeData()
{
    // A copy, so callers can go through it while further attributes are added.
    return additionalAttributes();
}
