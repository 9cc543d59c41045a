// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyundo_export.h"

#include <memory>
#include <QObject>

class QUndoStack;
class VyUndoCommand;

/// The steps of one document, in the order they were taken; it owns them.
class VYUNDO_EXPORT VyUndoStack : public QObject
{
    Q_OBJECT
public:
    explicit VyUndoStack(QObject *parent = nullptr);
    ~VyUndoStack() override;

    /// Runs the command before it returns and keeps it from then on, also inside a macro. While a step is undone or redone, no new
    /// one can begin: an editor that closes because its row goes away has nothing left to change, so its command is dropped.
    /// So is one that changes nothing: then all steps stay as they are, also those that can be redone, and this is false.
    virtual bool push(VyUndoCommand *command);
    void beginMacro(const QString &text);
    void endMacro();
    void clear();

    int index() const;
    int count() const;
    bool isClean() const;
    bool isMoving() const; ///< A step is being undone or redone.
    bool canUndo() const;
    bool canRedo() const;
    QString undoText() const;
    QString redoText() const;

    /// Takes back the last step for good, one that was stopped half way.
    void discard();

public Q_SLOTS:
    virtual void undo();
    virtual void redo();
    void setClean();
    void resetClean();

Q_SIGNALS:
    void indexChanged(int index);
    void cleanChanged(bool clean);
    void canUndoChanged(bool can);
    void canRedoChanged(bool can);

private:
    std::unique_ptr<QUndoStack> m_stack;
    bool m_isMoving = false;
};

using VyUndoQStack = VyUndoStack;
