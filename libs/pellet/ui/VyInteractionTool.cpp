// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyInteractionTool.h"

#include "VyCanvasBase.h"
#include "VyInteractionStrategy.h"
#include "VyPointerEvent.h"

#include <VyUndoCommand.h>

VyInteractionTool::VyInteractionTool(VyCanvasBase *canvas)
    : VyToolBase(canvas)
{
}

VyInteractionTool::~VyInteractionTool() = default;

void VyInteractionTool::paint(QPainter &painter, const VyViewConverter &converter)
{
    if (m_strategy)
        m_strategy->paint(painter, converter);
}

void VyInteractionTool::mousePressEvent(VyPointerEvent *event)
{
    if (m_strategy) { // a second button during a drag
        cancelCurrentStrategy();
        return;
    }
    m_strategy.reset(createStrategy(event));
    if (!m_strategy)
        event->ignore();
}

void VyInteractionTool::mouseMoveEvent(VyPointerEvent *event)
{
    if (m_strategy)
        m_strategy->handleMouseMove(event->point, event->modifiers());
    else
        event->ignore();
}

void VyInteractionTool::mouseReleaseEvent(VyPointerEvent *event)
{
    if (!m_strategy) {
        event->ignore();
        return;
    }
    const std::unique_ptr<VyInteractionStrategy> strategy = std::move(m_strategy);
    if (VyUndoCommand *command = strategy->createCommand())
        canvas()->addCommand(command);
    strategy->endInteraction(event->modifiers());
}

void VyInteractionTool::keyPressEvent(QKeyEvent *event)
{
    VyToolBase::keyPressEvent(event);
}

void VyInteractionTool::activate(ToolActivation, const QSet<VyShape *> &)
{
}

void VyInteractionTool::deactivate()
{
    cancelCurrentStrategy();
}

VyInteractionStrategy *VyInteractionTool::currentStrategy() const
{
    return m_strategy.get();
}

void VyInteractionTool::cancelCurrentStrategy()
{
    if (const std::unique_ptr<VyInteractionStrategy> strategy = std::move(m_strategy))
        strategy->cancelInteraction();
}
