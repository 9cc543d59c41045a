// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "KeptParts.h"
#include "MarkupPicture.h"

#include <map>

class QPainter;

/// Shows drawings as well as their markup alone allows: pictures, outlines, plain text.
class MarkupPainter
{
public:
    explicit MarkupPainter(const std::shared_ptr<KeptParts> &parts);

    /// In the coordinates that the markup itself uses. `box` is for a drawing that says no size.
    void paint(QPainter &painter, const QDomElement &drawing, const QRectF &box);

private:
    const MarkupPicture *firstPicture(const QDomElement &drawing);
    void paintShape(QPainter &painter, const QDomElement &drawing, const QRectF &rect) const;
    QString styleProperty(const QDomElement &drawing, const QString &name) const;

    std::shared_ptr<KeptParts> m_parts;
    std::map<QString, MarkupPicture> m_pictures; // by link
};
