// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StopSignals.h"

#include <LargePages.h>
#include <VyDocument.h>
#include <VyFilterManager.h>
#include <VyInstallation.h>
#include <VyOdf.h>
#include <VyPluginLoader.h>

#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <KAboutData>
#include <KLocalizedString>
#include <langinfo.h>
#include <QCommandLineParser>
#include <QGuiApplication>
#include <unistd.h>

namespace
{
// The status for arguments that cannot be parsed or do not name exactly two files; main then
// leaves before any conversion. Once a conversion has run, its ConversionStatus is the exit status
// instead.
constexpr int wrongCommandLine = 64;

/// Everything that must be settled before Qt looks at the surroundings.
void leaveDesktop()
{
    // Qt picks its platform while the application object is built, so this has to come first; it
    // replaces whatever the user has set.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    // A program starts in the "C" locale; without this call nl_langinfo would describe that one
    // and not the user's.
    std::setlocale(LC_CTYPE, "");
    if (qstrcmp(nl_langinfo(CODESET), "UTF-8") != 0)
        qputenv("LC_ALL", "C.UTF-8"); // names of files may hold any letter
}

/// The libraries talk to developers; whoever converts a file wants its result or one line.
void keepQuiet(QtMsgType type, const QMessageLogContext &, const QString &message)
{
    if (type == QtFatalMsg)
        std::fprintf(stderr, "orvantaconvert: %s\n", qPrintable(message));
}

/// Workbooks come as a plug-in: most conversions do without, and need not wait for the engine.
VyDocument *createWorkbook()
{
    // The first plug-in found is taken; without one the result is null.
    const auto documents = VyPluginLoader::instance()->find("Vy/Document");
    return documents.isEmpty() ? nullptr : VyPluginLoader::instance()->create<VyDocument>(documents.first(), nullptr);
}

/// "application/epub+zip", or the ending of such files.
QByteArray typeNamed(const QString &text)
{
    // For "epub" the manager is asked about "file.epub" and its first type is taken. An ending it
    // does not know is passed on as it stands, and an empty text stays empty.
    return text.isEmpty() || text.contains('/') ? text.toLatin1() : VyFilterManager::typesOfName("file." + text).value(0, text.toLatin1());
}

void showProgress(int percent)
{
    // Five characters for 0 to 100, such as "  7 %" or "100 %"; the carriage return lets each
    // number overwrite the last. clearProgress blanks the same five.
    std::fprintf(stderr, "\r%3d %%", percent);
}

void clearProgress()
{
    std::fputs("\r     \r", stderr);
}

/// The work is done and on the disk: to take documents and libraries apart would only cost time.
[[noreturn]] void end(int status)
{
    // _Exit runs no destructors or exit handlers and need not flush the streams, so what is still
    // buffered has to go out here.
    std::fflush(nullptr);
    std::_Exit(status);
}
}

int main(int argc, char *argv[])
{
    useLargePages();
    // Before the application object, since Qt may start threads of its own while that is built.
    const StopSignals stopSignals;
    leaveDesktop();
    // Installed ahead of the application, so that messages from its start are held back too; the
    // former handler is kept for --verbose.
    const QtMessageHandler talkative = qInstallMessageHandler(keepQuiet);
    QGuiApplication application(argc, argv);
    VyInstallation::announce();
    KLocalizedString::setApplicationDomain("orvanta");
    KAboutData::setApplicationData(KAboutData("orvantaconvert", i18n("Orvanta Convert"), ORVANTA_VERSION));

    QCommandLineParser parser;
    parser.setApplicationDescription(i18n("Converts documents from one format to another."));
    const QCommandLineOption from("from", i18n("The type of INPUT, unless it shows: an ending such as doc, or a MIME type."), "TYPE");
    const QCommandLineOption to("to", i18n("The type of OUTPUT, unless its name tells: an ending such as epub, or a MIME type."), "TYPE");
    const QCommandLineOption verbose("verbose", i18n("Show what the libraries have to say."));
    const QCommandLineOption help({"h", "help"}, i18n("Show this help."));
    parser.addOptions({from, to, verbose, help});
    const QCommandLineOption version = parser.addVersionOption();
    parser.addPositionalArgument("INPUT", i18n("The document to read."));
    parser.addPositionalArgument("OUTPUT", i18n("The file to write."));

    // Unlike process(), parse() neither prints nor exits, so errors get the one-line form below.
    // Help and version are answered before the files are counted, as they come without any.
    const bool understood = parser.parse(QCoreApplication::arguments());
    if (understood && parser.isSet(help))
        parser.showHelp();
    if (understood && parser.isSet(version))
        parser.showVersion();
    const QStringList files = parser.positionalArguments();
    if (!understood || files.size() != 2) {
        const QString message = understood ? i18n("INPUT and OUTPUT are needed; --help tells more.") : parser.errorText();
        std::fprintf(stderr, "orvantaconvert: %s\n", qPrintable(message));
        end(wrongCommandLine);
    }

    if (parser.isSet(verbose))
        qInstallMessageHandler(talkative);
    VyFilterManager manager;
    manager.setDocumentCreator(VyOdf::mimeType(VyOdf::Spreadsheet), createWorkbook);
    // Set before the conversion begins, so that a stop in the middle of it discards unfinished
    // outputs.
    stopSignals.tidyUpBefore(&VyFilterManager::discardOutputs);
    // Progress is for a terminal; in a log or a pipe the carriage returns would only be litter.
    const bool isWatched = isatty(STDERR_FILENO);
    if (isWatched)
        QObject::connect(&manager, &VyFilterManager::progress, showProgress);

    const VyFilter::ConversionStatus status
        = manager.convert(files[0], files[1], typeNamed(parser.value(from)), typeNamed(parser.value(to)));
    if (isWatched)
        clearProgress();
    // A success may still have lost something, and says nothing if it has not; a failure gives one
    // message. simplified() turns line breaks into blanks, which keeps the report on one line.
    const QStringList messages = status == VyFilter::StatusOk ? manager.losses() : QStringList(manager.errorMessage());
    if (!messages.isEmpty())
        std::fprintf(stderr, "orvantaconvert: %s: %s\n", qPrintable(files[0]), qPrintable(messages.join(' ').simplified()));
    end(status);
}
