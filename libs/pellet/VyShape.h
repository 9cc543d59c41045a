// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

#include <memory>
#include <QHash>
#include <QRectF>
#include <QSet>
#include <QTransform>

class QPainter;
class VyGenStyle;
class VyShapeApplicationData;
class VyShapeContainer;
class VyShapeLoadingContext;
class VyShapeObserver;
struct VyShapePaintingContext;
class VyShapeSavingContext;
class VyShapeUserData;
class VyViewConverter;
class VyXmlElement;

/// Something placed on a sheet or a page. All lengths are points.
class PELLET_EXPORT VyShape
{
public:
    enum ChangeType {
        PositionChanged = 0,
        SizeChanged = 4,
        ParentChanged = 6,
        ContentChanged = 7,
    };
    enum OdfAttribute {
        OdfTransformation = 1,
        OdfSize = 2,
        OdfStyle = 4,
        OdfPosition = 8,
        OdfId = 64,
        OdfName = 128,
        OdfLayer = 256,
        OdfZIndex = 512,
        OdfAdditional = 1024
    };

    VyShape();
    /// A dying shape leaves its container and tells its observers.
    virtual ~VyShape();
    VyShape(const VyShape &) = delete;
    VyShape &operator=(const VyShape &) = delete;

    void addObserver(VyShapeObserver *observer);
    void removeObserver(VyShapeObserver *observer);

    virtual void paint(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context) = 0;
    virtual bool loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context) = 0;
    virtual void saveOdf(VyShapeSavingContext &context) const = 0;
    virtual void setSize(const QSizeF &size);
    virtual void waitUntilReady() const;

    QString shapeId() const;
    void setShapeId(const QString &id);
    /// The top left corner of the box before it is rotated.
    QPointF position() const;
    void setPosition(const QPointF &position);
    QSizeF size() const;
    /// How many of the shapes beside it lie below, as its file says; -1 if that leaves it to their order.
    int zIndex() const;
    void setZIndex(int index);
    static void insertByZIndex(VyShape *shape, QList<VyShape *> &shapes); ///< The undermost is the first; shapes that say nothing come last.
    VyShapeContainer *parentContainer() const;
    void setParentContainer(VyShapeContainer *container);

    QRectF outlineRect() const; ///< In the shape's own coordinates.
    QRectF boundingRect() const; ///< In those of the sheet or page.
    /// Whether a click there means the shape, or one that misses it by so little. The point is in its own coordinates.
    virtual bool covers(const QPointF &point, qreal reach) const;
    virtual qreal overhang() const; ///< How far lines, arrow heads and text may stand out of the box.
    QTransform absoluteTransformation(const VyViewConverter *converter) const; ///< Its translation is in view units.
    static void applyConversion(QPainter &painter, const VyViewConverter &converter);

    VyShapeUserData *userData() const;
    void setUserData(VyShapeUserData *data); ///< Not owned.
    VyShapeApplicationData *applicationData() const;
    void setApplicationData(VyShapeApplicationData *data); ///< Owned; the old one is deleted.

    /// Attributes that belong to the place of the shape, as "table:end-x".
    QString additionalAttribute(const QString &name) const;
    bool hasAdditionalAttribute(const QString &name) const;
    void setAdditionalAttribute(const QString &name, const QString &value);
    void removeAdditionalAttribute(const QString &name);

    /// By which connectors find the shape, or one inside it.
    virtual QSet<QString> ids() const;
    /// Gives all of them new names, also where connectors in the shape say at what they end. Those that name others end nowhere then.
    virtual void renameIds(const QHash<QString, QString> &newIds);

    void update() const; ///< Asks every observer to paint the shape again.

protected:
    virtual void loadStyle(const VyXmlElement &element, VyShapeLoadingContext &context);
    /// The name under which the style was stored.
    virtual QString saveStyle(VyGenStyle &style, VyShapeSavingContext &context) const;
    virtual void shapeChanged(ChangeType type, VyShape *shape = nullptr);

    /// `attributes` is a sum of `OdfAttribute`.
    bool loadOdfAttributes(const VyXmlElement &element, VyShapeLoadingContext &context, int attributes);
    void saveOdfAttributes(VyShapeSavingContext &context, int attributes) const;

private:
    struct Private;
    std::unique_ptr<Private> d;
};
