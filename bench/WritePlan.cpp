// SPDX-License-Identifier: LGPL-2.0-or-later
// Writes a planner document to measure with: WritePlan TASKS PEOPLE FILE
#include <QCoreApplication>
#include <QFile>
#include <RandomPlan.h>
#include <VyXmlWriter.h>

using namespace Mondrel;

// Fills a random project with the given numbers of tasks and people and saves it as XML, returning
// 1 when the call or the writing fails.
int main(int argc, char **argv)
{
    const QCoreApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    QFile file(arguments.value(3));
    const int people = arguments.value(2).toInt();
    // A missing argument gives an empty string and so 0 people, which ends here; at(1) below then
    // has something to take.
    if (people < 1 || !file.open(QIODevice::WriteOnly)) {
        qCritical("WritePlan TASKS PEOPLE FILE");
        return 1;
    }
    SampleProject plan;
    RandomPlan::fill(plan, arguments.at(1).toInt(), people);
    VyXmlWriter writer(&file);
    writer.startDocument("tarvo");
    writer.startElement("tarvo");
    writer.addAttribute("mime", "application/x-vnd.kde.tarvo");
    writer.addAttribute("version", "0.6.6");
    plan.project.save(writer);
    writer.endElement();
    writer.endDocument();
    return writer.hasError();
}
