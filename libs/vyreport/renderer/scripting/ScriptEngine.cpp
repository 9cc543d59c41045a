// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ScriptEngine.h"

#include <KLocalizedString>

#include <QQmlEngine>

#include <pthread.h>

namespace
{
// Runs a report's scripts in one engine with five seconds of processor time for all of them
// together. Each run sets a deadline, and a second thread compares it with the clock and
// interrupts the engine once it has passed. The clock is that of the thread which creates the
// engine, so scripts must run on that thread. The first error is kept, and later runs return at
// once.
constexpr qint64 second = 1000 * 1000 * 1000; // ns
constexpr qint64 timeForScripts = 5 * second;

// Measures the processor time of the calling thread, so waiting doesn't count. The watching thread
// can read it by this id, too.
clockid_t clockOfThisThread()
{
    clockid_t clock;
    pthread_getcpuclockid(pthread_self(), &clock);
    return clock;
}

qint64 read(clockid_t clock)
{
    timespec time;
    clock_gettime(clock, &time);
    return time.tv_sec * second + time.tv_nsec;
}
}

ScriptEngine::ScriptEngine()
    : m_clock(clockOfThisThread())
    , m_timeLeft(timeForScripts)
{
    m_engine.installExtensions(QJSEngine::ConsoleExtension);
}

ScriptEngine::~ScriptEngine()
{
    // The thread starts with the first script, so there may be none to end.
    if (!m_watch.joinable())
        return;
    {
        const std::lock_guard lock(m_mutex);
        // Set under the lock, or the watch could miss the notice between its test and its wait.
        m_isOver = true;
    }
    m_end.notify_all();
    m_watch.join();
}

void ScriptEngine::addObject(QObject *object, const QString &name)
{
    // Keeps the garbage collector from deleting an object that belongs to the caller.
    QQmlEngine::setObjectOwnership(object, QQmlEngine::CppOwnership);
    m_engine.globalObject().setProperty(name, m_engine.newQObject(object));
}

void ScriptEngine::addObject(QObject *object, const QString &name, const QString &parent)
{
    QQmlEngine::setObjectOwnership(object, QQmlEngine::CppOwnership);
    // The parent must have been added before; setting a property on an undefined value has no
    // effect.
    m_engine.globalObject().property(parent).setProperty(name, m_engine.newQObject(object));
}

QJSValue ScriptEngine::evaluate(const QString &code)
{
    return run([&] { return m_engine.evaluate(code); }, code);
}

void ScriptEngine::callMethod(const QJSValue &object, const QString &function)
{
    QJSValue method = object.property(function);
    if (method.isCallable())
        run([&] { return method.callWithInstance(object); });
}

template<class Run> QJSValue ScriptEngine::run(Run run, const QString &code)
{
    if (!m_error.isEmpty())
        return {};
    if (!m_watch.joinable())
        m_watch = std::thread([this] { watch(); });
    // An inner run keeps the deadline of the outer one, whose measurement already includes its
    // time.
    const bool isOutermost = m_deadline == 0; // scripts call our objects, which may call scripts
    const qint64 begin = read(m_clock);
    if (isOutermost)
        m_deadline = begin + m_timeLeft;
    const QJSValue result = run();
    if (isOutermost) {
        m_deadline = 0;
        // If a run uses two of the five seconds, the next one gets three.
        m_timeLeft -= read(m_clock) - begin;
    }
    if (result.isError())
        m_error = describe(result, code);
    return result;
}

QString ScriptEngine::describe(const QJSValue &error, const QString &code) const
{
    // Comes first, since an interrupted script also ends with an error, whose text would say
    // little.
    if (m_timeLeft <= 0)
        return i18n("The report's script took too long and was stopped.");
    const int line = error.property("lineNumber").toInt();
    if (code.isEmpty()) // a function that the script has handed over
        return i18n("The report's script failed in line %1: %2", line, error.toString());
    // Error lines count from 1, sections of a string from 0.
    return i18n("The report's script failed at \"%1\": %2", code.section('\n', line - 1, line - 1).trimmed(), error.toString());
}

void ScriptEngine::watch()
{
    std::unique_lock lock(m_mutex);
    // Looks every 50 ms, but wakes at once when the engine is destroyed.
    while (!m_end.wait_for(lock, std::chrono::milliseconds(50), [this] { return m_isOver; })) {
        // Read once, so that both tests see the same value even if the run ends in between. 0
        // means that no script is running.
        const qint64 deadline = m_deadline;
        if (deadline != 0 && read(m_clock) > deadline)
            m_engine.setInterrupted(true);
    }
}
