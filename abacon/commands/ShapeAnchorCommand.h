// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyUndoCommand.h>

#include <QVector>

namespace Orvanta::Abacon
{
class ShapeApplicationData;

/// Lets shapes move along with the cells under them, or stay where they are on the page.
class ABACONCOMMON_EXPORT ShapeAnchorCommand : public VyUndoCommand
{
public:
    ShapeAnchorCommand(const QVector<ShapeApplicationData *> &shapes, bool toCell);

    void redo() override;
    void undo() override;

private:
    const QVector<ShapeApplicationData *> m_shapes; ///< that change
    const bool m_toCell;
};
}
