// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "SelectionStrategy.h"
#include "abaconcommon_export.h"

#include <QPoint>
#include <QString>

namespace Orvanta::Abacon
{
/// Selects a cell as any other, and follows its link when the button is released there.
class ABACONCOMMON_EXPORT HyperlinkStrategy : public SelectionStrategy
{
public:
    HyperlinkStrategy(CellToolBase *cellTool, const QPointF &documentPos, const QString &link);

    void handleMouseMove(const QPointF &documentPos, Qt::KeyboardModifiers modifiers) override;
    void endInteraction(Qt::KeyboardModifiers modifiers) override;

private:
    bool goToCells() const;
    void openFile() const;

    const QString m_link;
    const QPoint m_cell;
    QPoint m_last;
};
}
