// SPDX-License-Identifier: LGPL-2.0-or-later
// Schedules a planner document without a window: SchedulePlan FILE SCHEDULER [OUTPUT]
// It tells the result, the seconds and the peak of memory, reading and writing included.
#include <BuiltinSchedulerPlugin.h>
#include <Project.h>
#include <QBuffer>
#include <QElapsedTimer>
#include <QFile>
#include <QGuiApplication>
#include <QTextStream>
#include <ScheduleManager.h>
#include <SchedulerPluginLoader.h>
#include <VyStore.h>
#include <VyXmlDocument.h>
#include <VyXmlWriter.h>
#include <XMLLoaderObject.h>

#include <sys/resource.h>

using namespace Mondrel;

namespace
{
// Reading and writing must agree on this entry: writeDocument puts the new text under it and
// leaves the old one out of the copy.
constexpr char mainEntry[] = "maindoc.xml";

// Zip files begin with "PK". A file that cannot be opened counts as no package, so readDocument
// then takes its plain branch and returns an empty text.
bool isPackage(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) && file.peek(2) == "PK";
}

QByteArray readDocument(const QString &path)
{
    QByteArray text;
    if (isPackage(path)) {
        const std::unique_ptr<VyStore> store(VyStore::createStore(path, VyStore::Read));
        store->extractFile(mainEntry, text);
    } else {
        QFile file(path);
        if (file.open(QIODevice::ReadOnly))
            text = file.readAll();
    }
    return text;
}

/// The document around the project stays as it was.
QByteArray documentText(const VyXmlElement &document, const Project &project)
{
    QByteArray text;
    QBuffer buffer(&text);
    // The buffer appends to text itself, and has to be open before the writer puts anything into
    // it.
    buffer.open(QIODevice::WriteOnly);
    VyXmlWriter writer(&buffer);
    writer.startDocument("tarvo");
    writer.startElement("tarvo");
    // These attributes are carried over from the root element that was read; the project's content
    // comes from its present state, schedules included.
    for (const char *name : {"editor", "mime", "version"})
        writer.addAttribute(name, document.attribute(name));
    project.save(writer);
    writer.endElement();
    writer.endDocument();
    return text;
}

// The form of the source, not the name of the target, decides what is written: a plain source
// gives plain XML, a package gives a package with its other entries copied.
bool writeDocument(const QString &source, const QString &path, const QByteArray &text)
{
    if (!isPackage(source)) {
        QFile file(path);
        // QFile buffers what it is given, so a full disk may show only at the flush. A short write
        // counts as a failure too.
        return file.open(QIODevice::WriteOnly) && file.write(text) == text.size() && file.flush();
    }
    const std::unique_ptr<VyStore> from(VyStore::createStore(source, VyStore::Read));
    QByteArray type;
    from->extractFile("mimetype", type);
    // The type goes in when the store is created, which is why the loop below passes over the
    // "mimetype" entry.
    const std::unique_ptr<VyStore> to(VyStore::createStore(path, VyStore::Write, type));
    bool isWritten = to->addDataToFile(text, mainEntry);
    const QStringList entries = from->fileNames();
    for (const QString &name : entries) {
        QByteArray data;
        // isWritten stands last on purpose: after one failed entry the others are still copied,
        // yet the result stays false.
        if (name != QLatin1String(mainEntry) && name != QLatin1String("mimetype"))
            isWritten = from->extractFile(name, data) && to->addDataToFile(data, name) && isWritten;
    }
    // The package is finalized only if every entry went in.
    return isWritten && to->finalize();
}

// Gives main its exit code for whatever stops it before there is a result to tell, or keeps the
// output from being written.
int fail(const QString &message)
{
    QTextStream(stderr) << message << '\n';
    return 2;
}
}

// Exit codes: 0 if the schedule was calculated, 1 if the calculation ended otherwise, 2 for wrong
// arguments or a file that could not be read, loaded or written.
int main(int argc, char **argv)
{
    if (!qEnvironmentVariableIsSet("TZ"))
        qputenv("TZ", ":/etc/localtime"); // else the C library looks at that file for each local time
    // This has to precede the application object, which chooses its platform plugin while it is
    // constructed. A value set by the caller wins.
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    QElapsedTimer time;
    time.start();
    const QGuiApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    if (arguments.count() < 3)
        return fail(QStringLiteral("SchedulePlan FILE SCHEDULER [OUTPUT]"));

    BuiltinSchedulerPlugin builtin(nullptr);
    // The keys are what the user types as SCHEDULER. The map holds plain pointers, so the built-in
    // plugin and the loader are declared here in main and live until its end.
    QMap<QString, SchedulerPlugin *> schedulers{{QStringLiteral("Built-in"), &builtin}};
    SchedulerPluginLoader loader(nullptr);
    // Connected before loading, or the signals sent meanwhile would be lost. A plugin that reports
    // a key already in the map replaces that entry.
    QObject::connect(&loader, &SchedulerPluginLoader::pluginLoaded, [&schedulers](const QString &key, SchedulerPlugin *plugin) { schedulers.insert(key, plugin); });
    loader.loadAllPlugins();
    // An unknown key gives a null pointer, and the message then lists the keys there are.
    SchedulerPlugin *const scheduler = schedulers.value(arguments.at(2));
    if (!scheduler)
        return fail(QStringLiteral("There are these schedulers: ") + schedulers.keys().join(QStringLiteral(", ")));

    // Without this check a missing file would be read as an empty text, and the user would get a
    // message about XML instead.
    if (!QFile::exists(arguments.at(1)))
        return fail(QStringLiteral("There is no such file: ") + arguments.at(1));
    VyXmlDocument document;
    QString message;
    if (!document.setContent(readDocument(arguments.at(1)), false, &message))
        return fail(message);
    const VyXmlElement root = document.documentElement();
    Project project;
    XMLLoaderObject context;
    // The project may be the root itself or the first "project" element below it.
    const bool isLoaded = project.load(root.tagName() == QLatin1String("project") ? root : root.firstChildElement("project"), context);
    if (!isLoaded)
        return fail(context.log().join('\n'));
    project.setSchedulerPlugins(schedulers);

    // A project without a schedule manager gets one, so that first() below has something to
    // return.
    if (project.scheduleManagers().isEmpty())
        project.addScheduleManager(project.createScheduleManager());
    ScheduleManager *const manager = project.scheduleManagers().first();
    manager->setSchedulerPluginId(arguments.at(2));
    scheduler->setGranularity(manager->granularity());
    // Counted from the start of main, so "read" also contains starting the application and loading
    // the plugins.
    const double read = time.elapsed() / 1000.0;
    // The time and the result are taken straight after this call, so it must not return before the
    // calculation has ended.
    scheduler->calculate(project, manager, true);
    const double scheduled = time.elapsed() / 1000.0;

    QTextStream errors(stderr);
    const auto logs = manager->logs();
    for (const Schedule::Log &log : logs) {
        if (log.severity == Schedule::Log::Type_Error)
            errors << log.message << '\n';
    }
    if (arguments.count() > 3 && !writeDocument(arguments.at(1), arguments.at(3), documentText(root, project)))
        return fail(QStringLiteral("Not written: ") + arguments.at(3));

    // Linux gives ru_maxrss in kilobytes: 204800 is told as 200 MB. It is the peak of the whole
    // process, so it is asked for after the writing.
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    QTextStream(stdout) << "result " << manager->calculationResult() << ", " << time.elapsed() / 1000.0 << " s (read " << read << ", scheduled "
                        << scheduled - read << "), " << usage.ru_maxrss / 1024 << " MB\n";
    return manager->calculationResult() == ScheduleManager::Result_Done ? 0 : 1;
}
