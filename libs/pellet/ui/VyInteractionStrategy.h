// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <Qt>

class QPainter;
class QPointF;
class VyPointerEvent;
class VyToolBase;
class VyUndoCommand;
class VyViewConverter;

/// What happens between a press and its release: one drag, at most one command.
class PELLETUI_EXPORT VyInteractionStrategy
{
public:
    explicit VyInteractionStrategy(VyToolBase *tool);
    virtual ~VyInteractionStrategy();

    virtual void paint(QPainter &painter, const VyViewConverter &converter);
    virtual void handleMouseMove(const QPointF &point, Qt::KeyboardModifiers modifiers) = 0;
    virtual void handleCustomEvent(VyPointerEvent *event);
    virtual VyUndoCommand *createCommand() = 0; ///< Null if nothing was changed.
    virtual void cancelInteraction();
    virtual void endInteraction(Qt::KeyboardModifiers modifiers) = 0;

protected:
    VyToolBase *tool() const;

private:
    VyToolBase *m_tool;
};
