// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QObject>
#include <QStringList>

namespace Quarn
{
class CoreAttributes;

/**
 * What one project has to say while it is checked and scheduled.
 *
 * The engine doesn't throw: a step has succeeded when the number of errors is the same as before it.
 */
class QuarnMessageHandler : public QObject
{
    Q_OBJECT
public:
    enum MessageType {
        Debug = 0,
        Info = 1,
        Warning = 2,
        Error = 3
    };

    /// In console mode, texts without an object go to the warning stream instead of the print signals.
    explicit QuarnMessageHandler(bool consoleMode = false);

    void reportWarning(const QString &text, const QString &file, int line);
    void reportError(const QString &text, const QString &file, int line);
    void reportFatal(const QString &text, const QString &file, int line);

    /// The object is the one concerned; null stands for the project.
    void reportWarning(const QString &text, CoreAttributes *object);
    void reportError(const QString &text, CoreAttributes *object);
    void reportInfo(const QString &text, CoreAttributes *object);
    void reportDebug(const QString &text, CoreAttributes *object);

    int errorCount() const { return m_positions[Error].size(); }

    QStringList messages() const { return m_messages; }
    /// Where the messages of a type stand in messages().
    QList<int> positions(MessageType type) const { return m_positions[type]; }

    void reset();

Q_SIGNALS:
    void printWarning(const QString &msg, const QString &file, int line);
    void printError(const QString &msg, const QString &file, int line);
    void printFatal(const QString &msg, const QString &file, int line);
    void message(int type, const QString &msg, Quarn::CoreAttributes *object);

private:
    void record(MessageType type, const QString &text);
    bool printed(const QString &text, const QString &file, int line) const;

    bool m_consoleMode;
    QStringList m_messages;
    QList<int> m_positions[4];
};

/// Which lines of its work the engine writes to the debug output: kinds of work, and how much of each.
class DebugController
{
public:
    enum Mode {
        Dependencies = 1,
        Driver = 2,
        Scheduling = 4,
        Booking = 8,
        CriticalPath = 128
    };

    void setDebugLevel(int level) { m_level = level; }
    int getDebugLevel() const { return m_level; }
    void setDebugMode(int mode) { m_mode = mode; }
    int getDebugMode() const { return m_mode; }

    bool writes(int mode, int level) const { return m_level >= level && (m_mode & mode); }

private:
    int m_level = 0;
    int m_mode = -1;
};
}

/// quarnDebug(project, Booking, 6) << …; costs one comparison when nobody listens.
#define quarnDebug(project, mode, level)                                                                 \
    for (bool writes = (project)->debugController().writes(Quarn::DebugController::mode, level); writes; \
         writes = false)                                                                                 \
    qDebug()
