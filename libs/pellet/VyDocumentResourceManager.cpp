// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyDocumentResourceManager.h"

// Keeps values by number, and beside them an undo stack that it neither creates nor deletes.
// Storing under a known number replaces the value; an unknown number gives an invalid variant,
// which hasResource() tells from a stored one.
VyDocumentResourceManager::VyDocumentResourceManager(QObject *parent)
    : QObject(parent)
{
}

QVariant VyDocumentResourceManager::resource(int key) const
{
    return m_resources.value(key);
}

void VyDocumentResourceManager::setResource(int key, const QVariant &value)
{
    m_resources.insert(key, value);
}

bool VyDocumentResourceManager::hasResource(int key) const
{
    return m_resources.contains(key);
}

VyUndoStack *VyDocumentResourceManager::undoStack() const
{
    return m_undoStack;
}

void VyDocumentResourceManager::setUndoStack(VyUndoStack *undoStack)
{
    m_undoStack = undoStack;
}
