// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyInteractionTool.h"

#include "VyCanvasBase.h"
#include "VyInteractionStrategy.h"
#include "VyPointerEvent.h"

#include <QKeyEvent>
#include <VyUndoCommand.h>

// Leads a drag from press to release through one strategy held in `m_strategy`. The press creates
// it, moves feed it, and the release turns it into a command for the canvas. Escape, deactivation
// or another press cancels it instead, without a command.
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
    if (m_strategy) {
        // Either a second button during the drag, which calls it off, or the release got lost in a drag and drop.
        const bool isDragging = event->buttons() & ~event->button();
        // With left held, a right press leaves left in the mask: the drag ends and nothing new
        // begins. After a lost release the mask is empty, and this press starts afresh.
        cancelCurrentStrategy();
        if (isDragging)
            return;
    }
    m_strategy.reset(createStrategy(event));
}

void VyInteractionTool::mouseMoveEvent(VyPointerEvent *event)
{
    // The copy keeps the strategy alive if handling the move cancels it.
    if (const auto strategy = m_strategy)
        strategy->handleMouseMove(event->point, event->modifiers());
}

void VyInteractionTool::mouseReleaseEvent(VyPointerEvent *event)
{
    // Emptied first, so that nothing called from here can cancel or finish the same drag again.
    const auto strategy = std::exchange(m_strategy, nullptr);
    if (!strategy)
        return;
    // The command is fetched and run before `endInteraction()`, so the strategy ends with the
    // change already made.
    if (VyUndoCommand *command = strategy->createCommand())
        canvas()->addCommand(command);
    strategy->endInteraction(event->modifiers());
}

/// The key goes on to whoever else wants it.
void VyInteractionTool::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Escape)
        cancelCurrentStrategy();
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
    if (const auto strategy = std::exchange(m_strategy, nullptr))
        strategy->cancelInteraction();
}
