// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyApplication.h"

#include "AskDialogs.h"
#include "FittingDialogs.h"
#include "PartPlugin.h"
#include "VyMainWindow.h"
#include "VyPart.h"

#include <KAboutData>
#include <KDBusService>
#include <KLocalizedString>
#include <QCommandLineParser>
#include <QDir>
#include <QIcon>
#include <QTimer>
#include <QTranslator>
#include <VyComponentData.h>
#include <VyDocument.h>
#include <VyInstallation.h>

namespace
{
struct CommandLine {
    int &count;
    char **arguments;
    KAboutData about;
    bool leavesOpenGlOut = false;
};
std::unique_ptr<CommandLine> &commandLine()
{
    static std::unique_ptr<CommandLine> line;
    return line;
}

/// Nothing here is painted with OpenGL, whose drivers take as long to load, and as much memory, as all the rest.
constexpr const char *openGlSwitch = "QT_XCB_GL_INTEGRATION";

/// The libraries have catalogues of their own. Without ours, half of the menus would be in another language.
void speakOneLanguage()
{
    QStringList languages = KLocalizedString::languages();
    const auto isMissing = [](const QString &language) { return !KLocalizedString::isApplicationTranslatedInto(language); };
    languages.erase(std::remove_if(languages.begin(), languages.end(), isMissing), languages.end());
    KLocalizedString::setLanguages(languages.isEmpty() ? QStringList("en_US") : languages);
    if (!languages.value(0, "en").startsWith("en"))
        return;
    const auto translators = qApp->findChildren<QTranslator *>();
    for (QTranslator *translator : translators) {
        if (!translator->filePath().contains("/en/")) // which knows the plurals
            delete translator;
    }
}

void declareFiles(QCommandLineParser &parser)
{
    parser.addPositionalArgument("file", i18n("The documents to open."), "[file...]");
}
}

void VyApplication::setup(int &argc, char **argv, const KAboutData &about)
{
    commandLine() = std::make_unique<CommandLine>(CommandLine{argc, argv, about});
    setAttribute(Qt::AA_EnableHighDpiScaling);
    setAttribute(Qt::AA_UseHighDpiPixmaps);
    if (!qEnvironmentVariableIsSet(openGlSwitch)) {
        qputenv(openGlSwitch, "none");
        commandLine()->leavesOpenGlOut = true;
    }
}

VyApplication::VyApplication()
    : QApplication(commandLine()->count, commandLine()->arguments)
{
    VyInstallation::announce();
    if (commandLine()->leavesOpenGlOut) // Qt looks at it with the first window; it isn't meant for programs started later
        QTimer::singleShot(0, this, [] { qunsetenv(openGlSwitch); });
    KLocalizedString::setApplicationDomain("orvanta"); // before the first window, or its menus stay English
    speakOneLanguage();
    KAboutData about = commandLine()->about;
    about.setOrganizationDomain("orvanta.org");
    about.setBugAddress(QByteArray()); // there is no tracker for users; the default one is not ours
    KAboutData::setApplicationData(about);

    const QString icons = palette().color(QPalette::Window).lightness() < 128 ? "breeze-dark" : "breeze"; // dark lines, or light ones
    if (!QIcon::hasThemeIcon("document-open"))
        QIcon::setThemeName(icons); // desktops of their own choose themselves
    QIcon::setFallbackThemeName(icons);
    VyAsk::setHandler(askWithDialog);
    installEventFilter(new FittingDialogs(this));
}

VyApplication::~VyApplication()
{
    VyAsk::setHandler({});
}

QList<QUrl> VyApplication::files(const QStringList &arguments, const QString &folder)
{
    QCommandLineParser parser;
    declareFiles(parser);
    parser.parse(arguments);
    QList<QUrl> urls;
    const QStringList names = parser.positionalArguments();
    for (const QString &name : names)
        urls.append(QUrl::fromUserInput(name, folder, QUrl::AssumeLocalFile));
    return urls;
}

bool VyApplication::start()
{
    KAboutData about = KAboutData::applicationData();
    QCommandLineParser parser;
    about.setupCommandLine(&parser);
    declareFiles(parser);
    parser.process(*this);
    about.processCommandLine(&parser);

    const VyComponentData component(about);
    if (!hasPart(component))
        return createPart(component) != nullptr; // which tells why not

    new KDBusService(KDBusService::Multiple | KDBusService::NoExitOnFailure, this); // scripts find the program there

    const QPointer<VyMainWindow> window = new VyMainWindow(component); // scripts may close it meanwhile
    window->show();
    openLostDocuments(window);
    const QList<QUrl> urls = files(arguments(), QDir::currentPath());
    for (const QUrl &url : urls) {
        if (window)
            window->openDocument(url);
    }
    if (window && !window->activeView())
        createPart(component).release()->showStartUpWidget(window);
    return !KMainWindow::memberList().isEmpty();
}

/// What programs that died had not yet saved in a file.
void VyApplication::openLostDocuments(const QPointer<VyMainWindow> &window)
{
    const QStringList lost = VyDocument::lostDocuments();
    if (lost.isEmpty())
        return;
    VyAsk::Question question{VyAsk::YesNoCancel};
    question.caption = i18n("Unsaved Documents");
    question.text = i18np("A document was never saved, because the program ended suddenly. Do you want to open it?",
                          "%1 documents were never saved, because the program ended suddenly. Do you want to open them?",
                          lost.size());
    question.okText = i18n("Open");
    question.noText = i18n("Delete");
    const VyAsk::Button answer = VyAsk::ask(question).button;

    for (const QString &file : lost) {
        if (answer == VyAsk::No)
            QFile::remove(file);
        else if (answer == VyAsk::Yes && window)
            window->openLostDocument(file);
    }
}
