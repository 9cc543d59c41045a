// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

#include <QHash>
#include <QObject>
#include <QVariant>

class VyUndoStack;

/**
 * What the shapes of one document share, by number.
 *
 * Pointers travel as `void *` in the variant and must be read as exactly the
 * type that was stored.
 */
class PELLET_EXPORT VyDocumentResourceManager : public QObject
{
    Q_OBJECT
public:
    explicit VyDocumentResourceManager(QObject *parent = nullptr);

    QVariant resource(int key) const;
    void setResource(int key, const QVariant &value);
    bool hasResource(int key) const;

    VyUndoStack *undoStack() const;
    void setUndoStack(VyUndoStack *undoStack);

private:
    QHash<int, QVariant> m_resources;
    VyUndoStack *m_undoStack = nullptr;
};
