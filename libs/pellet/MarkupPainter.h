// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "KeptParts.h"
#include "MarkupPicture.h"

#include <QColor>

#include <functional>
#include <map>

class MarkupStyle;
class QBrush;
class QPainter;
class QPainterPath;
class QPen;

/// Shows drawings as well as their markup alone allows: pictures, outlines, plain text.
class MarkupPainter
{
public:
    /// Paints the document that a frame links to; false if it can't.
    using PaintObject = std::function<bool(QPainter &painter, const QString &link, const QRectF &rect)>;

    MarkupPainter(const std::shared_ptr<KeptParts> &parts, const PaintObject &paintObject);

    void setPaper(const QColor &paper) { m_paper = paper; } ///< What lies under the drawings; white at first.

    /// In the coordinates that the markup itself uses. `box` is for a drawing that says no size.
    void paint(QPainter &painter, const QDomElement &drawing, const QRectF &box, int pageNumber = 0);

    /// How far lines, arrow heads and text may stand out of the box.
    qreal overhang(const QDomElement &drawing, const QRectF &box) const;
    /// The size of a text's box that has grown with it.
    QSizeF grownSize(const QDomElement &drawing, const QRectF &box) const;

private:
    void paintPicture(QPainter &painter, const QDomElement &frame, const MarkupPicture &picture, const QRectF &rect) const;
    void paintBackground(QPainter &painter, const QDomElement &page, const QRectF &rect);
    const MarkupPicture *firstPicture(const QDomElement &drawing);
    const MarkupPicture &picture(const QDomElement &image);
    void paintLabel(QPainter &painter, const QDomElement &frame, const QString &link, const QRectF &rect);
    void paintShape(QPainter &painter, const QDomElement &drawing, const QRectF &rect, int pageNumber);
    void paintDimension(QPainter &painter, const QDomElement &drawing, int pageNumber) const;
    void paintShadow(QPainter &painter, const QDomElement &drawing, const QPainterPath &path, const MarkupStyle &styles) const;
    void paintFilling(QPainter &painter, const QDomElement &drawing, const QPainterPath &path, const MarkupStyle &styles);
    void paintHatch(QPainter &painter, const QDomElement &hatch, const QPainterPath &path) const;
    /// With its arrow heads, in the pen that the painter has.
    void paintLine(QPainter &painter, const QDomElement &drawing, const QPainterPath &path, const MarkupStyle &styles) const;
    qreal opacity(const QDomElement &drawing, const char *property, const MarkupStyle &styles) const;
    QPen pen(const QDomElement &drawing, const MarkupStyle &styles) const;
    QBrush brush(const QDomElement &drawing, const QRectF &rect, const MarkupStyle &styles) const;

    std::shared_ptr<KeptParts> m_parts;
    const PaintObject m_paintObject;
    QColor m_paper = Qt::white;
    std::map<QString, MarkupPicture> m_pictures; // by link
    QHash<QString, QString> m_labels; // of charts, by link
};
