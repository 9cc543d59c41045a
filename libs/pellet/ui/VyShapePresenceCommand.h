// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <VyUndoCommand.h>

class VyShape;
class VyShapeBasedDocumentBase;
class VyShapeContainer;

/**
 * Puts a shape into a document or takes it out.
 *
 * It remembers page and place, so that undoing brings a shape back under those
 * that lay on it. While the shape is out, the command owns it.
 */
class PELLETUI_EXPORT VyShapePresenceCommand : public VyUndoCommand
{
public:
    /// A new shape goes on top of `page`, or where the document puts it.
    VyShapePresenceCommand(VyShapeBasedDocumentBase *document, VyShape *shape, bool add, VyUndoCommand *parent = nullptr,
                           VyShapeContainer *page = nullptr);
    ~VyShapePresenceCommand() override;

    void redo() override;
    void undo() override;

private:
    void putIn();
    void takeOut();

    VyShapeBasedDocumentBase *m_document;
    VyShape *m_shape;
    bool m_add;
    bool m_isOut;
    VyShapeContainer *m_page;
    int m_place;
};
