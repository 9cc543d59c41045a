// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyundo_export.h"

#include <memory>
#include <QObject>
#include <vector>

class VyUndoCommand;

/// The steps of one document, in the order they were taken; it owns them. Qt's own stack needs windows, which documents do without.
class VYUNDO_EXPORT VyUndoStack : public QObject
{
    Q_OBJECT
public:
    explicit VyUndoStack(QObject *parent = nullptr);
    ~VyUndoStack() override;

    /// Runs the command before it returns and keeps it from then on, also inside a macro. While a step is undone or redone, no new
    /// one can begin: an editor that closes because its row goes away has nothing left to change, so its command is dropped.
    void push(VyUndoCommand *command);
    void beginMacro(const QString &text);
    void endMacro();
    void clear();

    int index() const;
    int count() const;
    bool isClean() const;
    bool canUndo() const;
    bool canRedo() const;
    QString undoText() const;
    QString redoText() const;

public Q_SLOTS:
    void undo();
    void redo();
    void setClean();
    void resetClean();

Q_SIGNALS:
    void indexChanged(int index);
    void cleanChanged(bool clean);
    void canUndoChanged(bool can);
    void canRedoChanged(bool can);

private:
    class Macro;

    void dropUndone();
    void moveTo(int index);
    void tellIndex();

    std::vector<std::unique_ptr<VyUndoCommand>> m_steps;
    std::vector<Macro *> m_openMacros; ///< The outermost first; each belongs to the one before it, the first to the steps.
    int m_index = 0; ///< How many steps are done; the rest has been undone.
    int m_cleanIndex = 0; ///< -1 if no step leads back to what was saved.
    bool m_isMoving = false;
};

using VyUndoQStack = VyUndoStack;
