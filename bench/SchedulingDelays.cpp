// SPDX-License-Identifier: LGPL-2.0-or-later
// How long a window would wait while two schedules are calculated: SchedulingDelays TASKS PEOPLE
#include <BuiltinSchedulerPlugin.h>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QTextStream>
#include <RandomPlan.h>

using namespace Mondrel;

int main(int argc, char **argv)
{
    if (!qEnvironmentVariableIsSet("TZ"))
        qputenv("TZ", ":/etc/localtime");
    const QCoreApplication application(argc, argv);
    QTextStream out(stdout);
    SampleProject plan;
    RandomPlan::fill(plan, application.arguments().value(1, QStringLiteral("10000")).toInt(), application.arguments().value(2, QStringLiteral("200")).toInt());
    BuiltinSchedulerPlugin scheduler(nullptr);
    ScheduleManager *managers[] = {plan.addManager(), plan.addManager()};
    QElapsedTimer time;
    for (ScheduleManager *manager : managers) {
        time.start();
        scheduler.calculate(plan.project, manager);
        out << "handing over: " << time.elapsed() << " ms\n";
    }

    int running = 2;
    QObject::connect(&scheduler, &BuiltinSchedulerPlugin::sigCalculationFinished, [&running] { --running; });
    qint64 longest = 0;
    while (running) {
        const int before = running;
        time.start();
        QCoreApplication::processEvents();
        if (running < before)
            out << "taking the result: " << time.elapsed() << " ms\n";
        else
            longest = qMax(longest, time.elapsed());
    }
    out << "longest delay meanwhile: " << longest << " ms\n";
    return 0;
}
