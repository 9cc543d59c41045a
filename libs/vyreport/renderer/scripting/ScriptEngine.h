// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QJSEngine>

#include <atomic>
#include <condition_variable>
#include <thread>

/**
 * Runs JavaScript that comes from anybody's file.
 *
 * A script reaches the objects it is given and nothing else of the program. What has kept the processor busy for too
 * long altogether is stopped; after that, as after any other error, nothing runs any more.
 */
class ScriptEngine
{
public:
    ScriptEngine();
    ~ScriptEngine();

    /// Remains the caller's, and must live as long as this.
    void addObject(QObject *object, const QString &name);
    /// As a property of one that was added.
    void addObject(QObject *object, const QString &name, const QString &parent);

    QJSValue evaluate(const QString &code);
    /// Does nothing if the object has no such function.
    void callMethod(const QJSValue &object, const QString &function);

    QString errorMessage() const { return m_error; }

private:
    template<class Run> QJSValue run(Run run, const QString &code = {});
    QString describe(const QJSValue &error, const QString &code) const;
    void watch();

    QJSEngine m_engine;
    QString m_error;

    // Nanoseconds of the processor, for the thread in which this was made. Boxes that a script shows may wait.
    const clockid_t m_clock;
    qint64 m_timeLeft;
    std::atomic<qint64> m_deadline{0}; // 0 while nothing runs
    std::mutex m_mutex;
    std::condition_variable m_end;
    bool m_isOver = false;
    std::thread m_watch; // runs from the first script on
};
