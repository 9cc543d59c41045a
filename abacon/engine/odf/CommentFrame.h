// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <VyMarkupShape.h>

namespace Orvanta::Abacon
{
class Cell;

/// How a file shows a comment: who wrote it and when, whether it stays in sight, where its box stands and how that looks.
class ABACONODF_EXPORT CommentFrame : public VyMarkupShape
{
public:
    /// Null if the file says nothing but the text.
    static std::shared_ptr<const CommentFrame> load(const VyXmlElement &annotation, const QString &text, const Cell &cell, VyShapeLoadingContext &context);

    /// Around the present text, as far from the cell as it was.
    void save(const QString &text, const Cell &cell, VyShapeSavingContext &context) const;

private:
    QString m_text;
    QPointF m_corner; // of the cell, from which the box keeps its distance
};
}
