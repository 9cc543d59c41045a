// SPDX-License-Identifier: LGPL-2.0-or-later
// How long a window would wait while two schedules are calculated: SchedulingDelays SCHEDULER [TASKS PEOPLE]
#include <BuiltinSchedulerPlugin.h>
#include <QCoreApplication>
#include <QTextStream>
#include <RandomPlan.h>
#include <SchedulerPluginLoader.h>

#include <ctime>

using namespace Mondrel;

namespace
{
/// What this thread itself has worked: on a busy machine it also waits for others.
class WorkTimer
{
public:
    void start() { m_start = now(); }
    double elapsed() const { return now() - m_start; }

private:
    static double now()
    {
        // Milliseconds: 2 s and 500,000,000 ns make 2500. The clock belongs to the calling thread,
        // so start() and elapsed() must be called from the same one.
        timespec time = {};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return time.tv_sec * 1e3 + time.tv_nsec / 1e6;
    }

    double m_start = 0;
};
}

int main(int argc, char **argv)
{
    if (!qEnvironmentVariableIsSet("TZ"))
        qputenv("TZ", ":/etc/localtime");
    const QCoreApplication application(argc, argv);
    QTextStream out(stdout);
    SampleProject plan;
    const QStringList arguments = application.arguments();
    // A missing argument gives 10,000 tasks or 200 people; one that is not a number becomes 0.
    RandomPlan::fill(plan, arguments.value(2, QStringLiteral("10000")).toInt(), arguments.value(3, QStringLiteral("200")).toInt());
    BuiltinSchedulerPlugin builtin(nullptr);
    // Stays the built-in one unless a loaded plugin has the key asked for, so a misspelt key is
    // not reported.
    SchedulerPlugin *scheduler = &builtin;
    SchedulerPluginLoader loader(nullptr);
    QObject::connect(&loader, &SchedulerPluginLoader::pluginLoaded, [&](const QString &key, SchedulerPlugin *plugin) {
        if (key == arguments.value(1))
            scheduler = plugin;
    });
    loader.loadAllPlugins();
    ScheduleManager *managers[] = {plan.addManager(), plan.addManager()};
    WorkTimer time;
    // The second schedule is handed over without waiting for the first, and each handover is timed
    // by itself.
    for (ScheduleManager *manager : managers) {
        time.start();
        scheduler->calculate(plan.project, manager);
        out << "handing over: " << time.elapsed() << " ms\n";
    }

    // How many of the two are still being calculated: 2, 1 or 0. The loop below ends at 0.
    const auto running = [&managers] { return int(managers[0]->scheduling()) + int(managers[1]->scheduling()); };
    double longest = 0;
    while (running()) {
        // If the number falls during processEvents(), that turn took over a result. It is printed
        // by itself and kept out of the longest delay, which covers just the turns in which
        // nothing finished.
        const int before = running();
        time.start();
        QCoreApplication::processEvents();
        if (running() < before)
            out << "taking the result: " << time.elapsed() << " ms\n";
        else
            longest = qMax(longest, time.elapsed());
    }
    out << "longest delay meanwhile: " << longest << " ms\n";
    return 0;
}
