// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

#include <memory>
#include <QObject>
#include <QPair>
#include <QStringList>

class VyDocumentResourceManager;
class VyShape;
class VyShapeConfigFactoryBase;
class VyShapeLoadingContext;
class VyXmlElement;

/// Makes the shapes of one kind.
class PELLET_EXPORT VyShapeFactoryBase : public QObject
{
    Q_OBJECT
public:
    /// Without a name its shapes are only read, and people are not offered new ones.
    VyShapeFactoryBase(const QString &id, const QString &name);
    ~VyShapeFactoryBase() override;

    /// Only what the shape can write back whole.
    virtual bool supports(const VyXmlElement &element, VyShapeLoadingContext &context) const = 0;
    virtual VyShape *createDefaultShape(VyDocumentResourceManager *documentResources = nullptr) const = 0;
    virtual void newDocumentResourceManager(VyDocumentResourceManager *documentResources) const;
    /// Null if the shape cannot be read.
    virtual VyShape *createShapeFromOdf(const VyXmlElement &element, VyShapeLoadingContext &context);

    QString id() const;
    QString name() const;
    QString toolTip() const;
    QString iconName() const;
    int loadingPriority() const;
    QList<QPair<QString, QStringList>> xmlElements() const;
    QList<VyShapeConfigFactoryBase *> optionPanels() const;
    QList<VyDocumentResourceManager *> documentResourceManagers() const; ///< Those still alive.

    void setOptionPanels(const QList<VyShapeConfigFactoryBase *> &panels);
    void setToolTip(const QString &toolTip);
    void setIconName(const QString &name);
    void setLoadingPriority(int priority);
    void setXmlElements(const QList<QPair<QString, QStringList>> &namespaceAndNames);

private:
    struct Private;
    std::unique_ptr<Private> d;
};
