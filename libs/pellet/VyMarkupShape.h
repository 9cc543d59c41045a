// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyShape.h"

#include <QDomDocument>

#include <functional>

class MarkupPainter;

/**
 * A drawing that nobody else understands: it is kept as it was read, with the
 * styles and files it names, so that opening and saving loses nothing.
 *
 * It holds everything itself; the package it came from may be gone.
 */
class PELLET_EXPORT VyMarkupShape : public VyShape
{
public:
    VyMarkupShape();
    ~VyMarkupShape() override;
    /// Null if the file is no picture. It is as large as its resolution says, but not larger than a page.
    static VyMarkupShape *fromPicture(const QString &file);
    static VyMarkupShape *fromPicture(const QByteArray &data);

    void paint(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context) override;
    bool loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context) override;
    void saveOdf(VyShapeSavingContext &context) const override;
    /// Writes these inside, where the first of the shapes stood that were read with a page.
    void saveOdf(VyShapeSavingContext &context, const QList<VyShape *> &shapes) const;
    bool covers(const QPointF &point, qreal reach) const override; ///< Lines only where they run.
    qreal overhang() const override;
    QSet<QString> ids() const override;
    void renameIds(const QHash<QString, QString> &newIds) override;

    /// Whether it is a connector, or has one inside, that ends at the shape or at one inside that.
    bool endsAt(const VyShape *shape) const;
    /// Such connectors go along; `before` is where the shape stood until now.
    void follow(const VyShape *shape, const QRectF &before);
    bool isConnector() const;

    bool canHaveText() const;
    QString text() const; ///< One paragraph a line.
    void setText(const QString &text); ///< Text boxes grow with it.

    /// What the shape was made of. It never changes: another text makes another document.
    QDomDocument markup() const;
    void setMarkup(const QDomDocument &markup); ///< One that the shape had before.

    void copyFrom(const VyMarkupShape &other); ///< Nothing stays shared.

    /// The markup with other links to places in the document around it, "#Data.A6"; null if `edit` leaves all as they are.
    QDomDocument withLinks(const std::function<QString(const QString &)> &edit) const;

protected:
    /// A part of the document inside the frame, as "content.xml"; empty if there is none.
    QByteArray objectPart(const QString &name) const;
    /// It lies beside the markup and is saved with it.
    void setObjectPart(const QString &name, const QByteArray &data) const;
    /// For those who know the document that a frame links to. Else its picture is shown.
    virtual bool paintObject(QPainter &painter, const QString &link, const QRectF &rect) const;

private:
    struct Links;
    const Links &links() const;
    QString objectLink() const;
    QDomDocument copyForReading() const;
    const QDomElement &fittedDrawing() const;
    MarkupPainter &painter() const;

    struct Private;
    std::unique_ptr<Private> d;
};
