// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyUndoCommand.h"
#include "VyUndoStack.h"

#include <QtTest>

namespace
{
/// Writes down what happens to it, and that it is gone.
class Note : public VyUndoCommand
{
public:
    Note(const QString &name, QStringList &log, VyUndoCommand *parent = nullptr)
        : VyUndoCommand(name, parent)
        , m_log(log)
    {
    }
    ~Note() override { m_log << "~" + text(); }
    void redo() override
    {
        m_log << "+" + text();
        VyUndoCommand::redo();
    }
    void undo() override
    {
        VyUndoCommand::undo();
        m_log << "-" + text();
    }

private:
    QStringList &m_log;
};

/// Finds out only while it runs what else has to be done.
class Growing : public VyUndoCommand
{
public:
    Growing(int children, QStringList &log)
        : m_wanted(children)
        , m_log(log)
    {
    }
    void redo() override
    {
        while (childCount() < m_wanted)
            new Note(QString::number(childCount()), m_log, this);
        setText(QString::number(childCount()) + " notes");
        VyUndoCommand::redo();
    }

private:
    int m_wanted;
    QStringList &m_log;
};
}

class VyUndoStackTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void childrenRunInOrderAndBackwards();
    void childrenAddedWhileRunning();
    void textFoundWhileRunning();
    void commandOfAMacroStaysAlive();
    void setCleanWhilePushing();
    void pushWhileMoving();
};

void VyUndoStackTest::childrenRunInOrderAndBackwards()
{
    QStringList log;
    VyUndoStack stack;
    auto *parent = new Note("p", log);
    new Note("a", log, parent);
    new Note("b", log, parent);
    stack.push(parent);
    QCOMPARE(log, QStringList({"+p", "+a", "+b"}));
    log.clear();
    stack.undo();
    QCOMPARE(log, QStringList({"-b", "-a", "-p"}));
    stack.clear();
    QCOMPARE(log.filter("~").count(), 3);
}

void VyUndoStackTest::childrenAddedWhileRunning()
{
    QStringList log;
    VyUndoStack stack;
    stack.push(new Growing(50000, log));
    QCOMPARE(log.size(), 50000);
    stack.undo();
    QCOMPARE(log.last(), QString("-0"));
}

void VyUndoStackTest::textFoundWhileRunning()
{
    QStringList log;
    VyUndoStack stack;
    stack.push(new Growing(3, log));
    QCOMPARE(stack.undoText(), QString("3 notes"));
}

void VyUndoStackTest::commandOfAMacroStaysAlive()
{
    QStringList log;
    VyUndoStack stack;
    stack.beginMacro("macro");
    auto *command = new Note("a", log);
    stack.push(command);
    new Note("late", log, command);
    stack.endMacro();
    QCOMPARE(stack.count(), 1);
    stack.undo();
    QCOMPARE(log, QStringList({"+a", "-late", "-a"}));
}

void VyUndoStackTest::setCleanWhilePushing()
{
    QStringList log;
    VyUndoStack stack;
    connect(&stack, &VyUndoStack::cleanChanged, &stack, [&](bool clean) {
        if (!clean)
            stack.setClean();
    });
    stack.push(new Note("a", log));
    QVERIFY(stack.isClean());
    QVERIFY(stack.canUndo());
}

void VyUndoStackTest::pushWhileMoving()
{
    /// Closes an editor that wants to keep its text.
    class Pushing : public VyUndoCommand
    {
    public:
        Pushing(VyUndoStack &stack, QStringList &log)
            : m_stack(stack)
            , m_log(log)
        {
        }
        void undo() override { m_stack.push(new Note("late", m_log)); }

    private:
        VyUndoStack &m_stack;
        QStringList &m_log;
    };
    QStringList log;
    VyUndoStack stack;
    stack.push(new Pushing(stack, log));
    stack.undo();
    QCOMPARE(log, QStringList("~late"));
    QCOMPARE(stack.count(), 1);
    QVERIFY(stack.canRedo());
}

QTEST_GUILESS_MAIN(VyUndoStackTest)
#include "VyUndoStackTest.moc"
