// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyShapePresenceCommand.h"

#include <limits>
#include <VyShapeBasedDocumentBase.h>
#include <VyShapeContainer.h>

VyShapePresenceCommand::VyShapePresenceCommand(VyShapeBasedDocumentBase *document, VyShape *shape, bool add, VyUndoCommand *parent,
                                               VyShapeContainer *page)
    : VyUndoCommand(parent)
    , m_document(document)
    , m_shape(shape)
    , m_add(add)
    , m_isOut(add)
    , m_page(page)
    , m_place(std::numeric_limits<int>::max()) // on top, also of others that come in the same step
{
}

VyShapePresenceCommand::~VyShapePresenceCommand()
{
    if (m_isOut)
        delete m_shape;
}

void VyShapePresenceCommand::redo()
{
    if (m_add)
        putIn();
    else
        takeOut();
}

void VyShapePresenceCommand::undo()
{
    if (m_add)
        takeOut();
    else
        putIn();
}

void VyShapePresenceCommand::putIn()
{
    if (m_page)
        m_page->insertShape(m_place, m_shape);
    m_document->addShape(m_shape);
    m_isOut = false;
}

void VyShapePresenceCommand::takeOut()
{
    m_page = m_shape->parentContainer();
    m_place = m_page ? m_page->shapes().indexOf(m_shape) : 0;
    m_document->removeShape(m_shape);
    m_shape->setParentContainer(nullptr);
    m_isOut = true;
}
