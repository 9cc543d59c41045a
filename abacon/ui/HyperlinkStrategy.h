// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractSelectionStrategy.h"

#include <QRectF>
#include <QString>

namespace Orvanta::Abacon
{
/// Follows a link when the button is released over it; moved away, the pointer selects.
class HyperlinkStrategy : public AbstractSelectionStrategy
{
public:
    HyperlinkStrategy(CellToolBase *cellTool, const QPointF &documentPos, Qt::KeyboardModifiers modifiers, const QString &link,
                      const QRectF &textRect);

    void handleMouseMove(const QPointF &documentPos, Qt::KeyboardModifiers modifiers) override;
    void endInteraction(Qt::KeyboardModifiers modifiers) override;

private:
    void goToCells(QString reference);

    const QString m_link;
    const QRectF m_textRect;
    QPointF m_last;
};
}
