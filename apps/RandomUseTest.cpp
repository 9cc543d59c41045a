// SPDX-License-Identifier: LGPL-2.0-or-later
#include <Desktop.h>
#include <Factory.h>
#include <KAboutData>
#include <KToolBar>
#include <KXmlGuiWindow>
#include <Project.h>
#include <QAbstractButton>
#include <QAction>
#include <QDialog>
#include <QDomDocument>
#include <QMenu>
#include <QMenuBar>
#include <QProcess>
#include <QTest>
#include <QTimer>
#include <Resource.h>
#include <VyApplication.h>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyMainWindow.h>
#include <VyStore.h>
#include <mainwindow.h>
#include <mndpart.h>

#include <iostream>
#include <random>

#include <unistd.h>

/**
 * Somebody opens damaged documents and does anything in the programs' windows. They may refuse, but neither end nor hang.
 *
 * Each play runs in a process of its own, with the damage and the steps that follow from its number. PLAYS says how many there are
 * of each kind (usually 2), FIRST the number of the first one. Of the most use in a build with the sanitizers.
 */
namespace
{
// Plays damaged documents in real windows, with the choices drawn from a seeded generator. The
// test process makes a damaged copy of a template and starts itself again with --play; that child
// opens the copy and lets a Player act from the event loop until its steps are used up. The parent
// judges by the exit: a crash, a nonzero status or the child's own alarm fails the row. The draws
// follow one another, so one more or less changes the rest of a play.
constexpr int patience = 120; // seconds for a step

class Chance
{
public:
    explicit Chance(int seed)
        : m_random(unsigned(seed))
    {
    }
    // From 0 to count - 1. A count of 0 gives 0 but still uses up a draw, so of() needs a list
    // that isn't empty.
    int any(int count) { return int(m_random() % unsigned(qMax(count, 1))); }
    template<class List> auto of(const List &list) { return list.at(any(int(list.size()))); }

private:
    std::mt19937 m_random;
};

// ---- Damage

const QStringList oddValues{"", "0", "-1", "1", "x", "99999999999", "-2147483648", "1E308", "nan", "0.0001cm", "-5cm", "1999-02-30", "PT-3H", "#", "A1:XFD1048576"};

// Copies the elements, the root first, into a list that stays as it is while the tree changes; a
// QDomNodeList follows the tree.
QList<QDomElement> elementsOf(const QDomDocument &document)
{
    QList<QDomElement> elements;
    const QDomNodeList all = document.elementsByTagName("*");
    for (int i = 0; i < all.size(); ++i)
        elements << all.at(i).toElement();
    return elements;
}

// Makes up to eight faults in the tree and writes it out again, so they lie in the contents and
// not in the syntax. A text that can't be parsed comes back unchanged.
QByteArray damaged(const QByteArray &text, Chance &chance)
{
    QDomDocument document;
    if (!document.setContent(text))
        return text;
    for (int faults = 1 + chance.any(8); faults > 0; --faults) {
        const QList<QDomElement> elements = elementsOf(document);
        if (elements.size() < 2)
            break;
        // The root at index 0 is never drawn, for removed or doubled it would leave no proper
        // document. Both may be the same element.
        QDomElement element = elements.at(1 + chance.any(elements.size() - 1)), other = elements.at(1 + chance.any(elements.size() - 1));
        const QDomNamedNodeMap attributes = element.attributes();
        QDomAttr attribute = attributes.item(chance.any(attributes.size())).toAttr();
        switch (chance.any(8)) {
        case 0:
            element.parentNode().removeChild(element);
            break;
        case 1:
            element.parentNode().insertAfter(element.cloneNode(), element);
            break;
        case 2:
            other.appendChild(element.cloneNode());
            break;
        // Draws 3 to 7 of the eight end here. Two thirds set an odd value, the others the first
        // attribute value of the other element. An element without attributes stays as it is.
        default:
            if (!attribute.isNull())
                attribute.setValue(chance.any(3) ? chance.of(oddValues) : other.attributes().item(0).nodeValue());
        }
    }
    // With -1 no line breaks or indentation are added, which would be further changes.
    return document.toByteArray(-1);
}

/// One of its texts is no longer what it was.
void copyDamaged(const QString &from, const QString &to, Chance &chance)
{
    const std::unique_ptr<VyStore> store(VyStore::createStore(from, VyStore::Read));
    QByteArray type;
    store->extractFile("mimetype", type);
    const std::unique_ptr<VyStore> copy(VyStore::createStore(to, VyStore::Write, type, VyStore::Zip));
    copy->disallowNameExpansion();
    QStringList names = store->fileNames(), texts;
    names.removeAll("mimetype");
    for (const QString &name : qAsConst(names)) {
        // What lies under META-INF stays whole. At least one name must qualify, or the draw below
        // has nothing to take.
        if (name == "root" || (name.endsWith(".xml") && !name.startsWith("META-INF")))
            texts << name;
    }
    const QString spoiled = chance.of(texts);
    for (const QString &name : qAsConst(names)) {
        QByteArray data;
        store->extractFile(name, data);
        copy->addDataToFile(name == spoiled ? damaged(data, chance) : data, name);
    }
    copy->finalize();
}

// ---- Use

class Player : public QObject
{
public:
    Player(KXmlGuiWindow *window, int seed, int steps)
        : m_window(window)
        , m_chance(seed)
        , m_steps(steps)
    {
        later();
    }

private:
    /// Dialogs have a loop of their own, in which the play goes on.
    void later() { QTimer::singleShot(0, this, &Player::step); }

    void step()
    {
        // Starts the count anew. If no further step comes in time, SIGALRM kills the process,
        // which the parent sees as a crash.
        alarm(patience);
        QWidget *const modal = QApplication::activeModalWidget(), *const popup = QApplication::activePopupWidget();
        // With 150 steps the first 150 calls leave 149 down to 0 and act; the next gives -1 and
        // begins the closing. So does a main window that has gone early.
        if (--m_steps < 0 || !m_window) {
            if (popup || modal) {
                // Before close(), which may ask something in a loop of its own. One widget is
                // closed per call, the popup first, until none is left.
                later();
                (popup ? popup : modal)->close();
                if (m_steps < -200) // a dialog that asks for ever
                    _exit(0);
                return;
            }
            delete m_window;
            QCoreApplication::exit();
            return;
        }
        // Must come before the action: one that opens a modal dialog returns only when the dialog
        // is closed, and until then it is this pending call that works on it.
        later();
        if (popup)
            key(popup);
        else if (modal)
            useDialog(modal);
        else if (m_chance.any(3) == 0)
            trigger();
        else
            use(m_window);
    }

    // Called before the act itself and flushed by std::endl, so the end of the output names the
    // step that crashed or hung.
    void note(const QString &what) { std::cerr << qPrintable(what) << std::endl; }

    void trigger()
    {
        static const QStringList left{"file_quit", "file_close", "file_print", "file_print_preview", "help_report_bug", "help_donate", "switch_application_language",
                                      "options_configure_keybinding", "help_whats_this", "file_new", "file_open"};
        QList<QAction *> actions;
        const auto bars = m_window->toolBars();
        for (const QWidget *bar : bars)
            actions += bar->actions();
        actions += m_window->menuBar()->actions();
        // The list grows while it is walked through, so submenus of any depth get their turn.
        for (int i = 0; i < actions.size(); ++i) {
            if (actions.at(i)->menu())
                actions += actions.at(i)->menu()->actions();
        }
        QAction *const action = m_chance.of(actions);
        if (!action->isEnabled() || action->isSeparator() || action->menu() || left.contains(action->objectName()))
            return;
        note("action " + action->objectName() + ' ' + action->text());
        action->trigger();
    }

    void useDialog(QWidget *dialog)
    {
        const auto buttons = dialog->findChildren<QAbstractButton *>();
        if (buttons.isEmpty() || m_chance.any(4)) {
            use(dialog);
            return;
        }
        QAbstractButton *const button = m_chance.of(buttons);
        note("button " + button->text());
        if (button->isVisible() && button->isEnabled())
            button->click();
    }

    void use(QWidget *window)
    {
        QList<QWidget *> widgets;
        const auto all = window->findChildren<QWidget *>();
        for (QWidget *widget : all) {
            // findChildren() also gives the contents of dialogs that have this window as their
            // parent; the comparison with window() sorts them out.
            if (widget->isVisible() && widget->isEnabled() && widget->window() == window && !widget->size().isEmpty())
                widgets << widget;
        }
        if (widgets.isEmpty())
            return;
        QPointer<QWidget> widget = m_chance.any(2) && QApplication::focusWidget() ? QApplication::focusWidget() : m_chance.of(widgets);
        if (m_chance.any(2)) {
            key(widget);
            return;
        }
        const QPoint from(m_chance.any(widget->width()), m_chance.any(widget->height())), to(m_chance.any(widget->width()), m_chance.any(widget->height()));
        const Qt::MouseButton button = m_chance.any(6) ? Qt::LeftButton : Qt::RightButton;
        // 0 is a double click, 1 a drag to the second point, 2 and 3 are plain clicks.
        const int kind = m_chance.any(4);
        note(QString("mouse %1 on %2 %3 at %4,%5").arg(kind).arg(widget->metaObject()->className(), widget->objectName()).arg(from.x()).arg(from.y()));
        const Qt::KeyboardModifiers modifiers = m_chance.any(4) ? Qt::NoModifier : Qt::ControlModifier;
        QTest::mousePress(widget, button, modifiers, from); // which may take the widget away
        if (widget && kind == 1)
            QTest::mouseMove(widget, to);
        // Tested anew after each event, since a handler may have deleted the widget; the QPointer
        // is null then.
        if (widget)
            QTest::mouseRelease(widget, button, modifiers, kind == 1 ? to : from);
        if (widget && kind == 0) {
            QMouseEvent second(QEvent::MouseButtonDblClick, from, widget->mapToGlobal(from), button, button, modifiers);
            QApplication::sendEvent(widget, &second);
        }
        if (widget && kind == 0)
            QTest::mouseRelease(widget, button, modifiers, from);
    }

    static void click(const QPointer<QWidget> &widget, Qt::Key key, Qt::KeyboardModifiers modifiers = Qt::NoModifier)
    {
        QTest::keyPress(widget, key, modifiers);
        if (widget)
            QTest::keyRelease(widget, key, modifiers);
    }

    void key(const QPointer<QWidget> &widget)
    {
        static const QVector<int> keys{Qt::Key_Return, Qt::Key_Tab, Qt::Key_Backtab, Qt::Key_Escape, Qt::Key_Delete, Qt::Key_Backspace, Qt::Key_Up, Qt::Key_Down, Qt::Key_Left,
                                       Qt::Key_Right, Qt::Key_Home, Qt::Key_End, Qt::Key_PageUp, Qt::Key_PageDown, Qt::Key_F2, Qt::Key_Space, Qt::Key_Z, Qt::Key_X, Qt::Key_C, Qt::Key_V, Qt::Key_A};
        static const QStringList texts{"=", "=SUM(A1:B9)", "12", "x", "-1", "99999999", "1/2/2024", "=A1", "%", "\"", "("};
        if (m_chance.any(3) == 0) {
            const QString text = m_chance.of(texts);
            note("text " + text);
            for (const QChar letter : text) {
                if (widget)
                    QTest::keyPress(widget, letter.toLatin1());
                if (widget)
                    QTest::keyRelease(widget, letter.toLatin1());
            }
            return;
        }
        const auto typed = Qt::Key(m_chance.of(keys));
        // None three times of four, Ctrl and Shift one time of eight each. Ctrl makes shortcuts of
        // the letters among the keys.
        const Qt::KeyboardModifiers modifiers = m_chance.any(4) ? Qt::NoModifier : (m_chance.any(2) ? Qt::ControlModifier : Qt::ShiftModifier);
        note(QString("key %1 %2").arg(typed, 0, 16).arg(int(modifiers), 0, 16));
        click(widget, typed, modifiers);
    }

    QPointer<KXmlGuiWindow> m_window;
    Chance m_chance;
    int m_steps;
};

int play(int argc, char **argv)
{
    alarm(patience);
    const QString program = argv[2], file = argv[3];
    const int seed = atoi(argv[4]), steps = atoi(argv[5]);
    VyApplication::setup(argc, argv, KAboutData(program, program, "1"));
    VyApplication application;
    // A step may close the main window; the loop then goes on until the Player itself calls
    // exit().
    VyApplication::setQuitOnLastWindowClosed(false);
    QTemporaryDir folder;
    // A generator of its own, so that the number of questions asked doesn't shift the Player's
    // draws.
    Chance answers(seed);
    VyAsk::setHandler([&](const VyAsk::Question &question) {
        std::cerr << "asked " << qPrintable(question.text) << std::endl;
        const QList<VyAsk::Button> buttons{VyAsk::Ok, VyAsk::Yes, VyAsk::No, VyAsk::Continue, VyAsk::Cancel};
        const bool isFile = question.kind == VyAsk::SaveFile || question.kind == VyAsk::OpenFile;
        // Questions for a file are always cancelled. For the others the button is drawn without a
        // look at what the question offers.
        return VyAsk::Answer{isFile ? VyAsk::Cancel : answers.of(buttons), "x"};
    });
    Desktop::setHandler({[](const Desktop::Mail &) { }, [](const QUrl &) { }});
    KXmlGuiWindow *window = nullptr;
    if (program == "tarvowork") {
        auto *packages = new MondrelWork_MainWindow;
        packages->show();
        packages->openDocument(QUrl::fromLocalFile(file));
        window = packages;
    } else {
        auto *documents = new VyMainWindow(VyComponentData(KAboutData::applicationData()));
        documents->show();
        if (!documents->openDocument(QUrl::fromLocalFile(file)))
            return 0;
        window = documents;
    }
    Player player(window, seed, steps);
    return VyApplication::exec();
}
}

class RandomUseTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void plays_data();
    void plays();
};

void RandomUseTest::plays_data()
{
    QTest::addColumn<QString>("program");
    QTest::addColumn<QString>("document");
    QTest::addColumn<int>("number");
    // FIRST=5 and PLAYS=3 give the numbers 5, 6 and 7 for each document. Without FIRST they begin
    // at 0.
    const int plays = qEnvironmentVariableIsSet("PLAYS") ? qEnvironmentVariableIntValue("PLAYS") : 2, first = qEnvironmentVariableIntValue("FIRST");
    const QPair<const char *, const char *> documents[] = {{"abacon", "Invoice.ots"}, {"abacon", "Household Budget.ots"}, {"tarvo", "Renovation.tarvot"}, {"vessa", "Organisation Chart.otg"}, {"tarvowork", "Renovation.tarvot"}};
    for (const auto &[program, document] : documents) {
        for (int number = first; number < first + plays; ++number)
            QTest::addRow("%s %d", program, number) << program << QString("%1/%2/%3").arg(TEMPLATES, QString(program).remove("work"), document) << number;
    }
}

void RandomUseTest::plays()
{
    QFETCH(QString, program);
    QFETCH(QString, document);
    QFETCH(int, number);
    const QTemporaryDir folder;
    QString whole = document;
    // A work package has to be made from the plan first. The number chooses its task: 7 with 3
    // tasks takes the one at index 1.
    if (program == "tarvowork") {
        whole = folder.filePath("whole.tarvowork");
        Mondrel::PartPart part(nullptr);
        auto *plan = new Mondrel::Part(&part);
        part.setDocument(plan);
        QVERIFY(part.openAsTemplate(QUrl::fromLocalFile(document)));
        const auto tasks = plan->getProject().allNodes();
        QVERIFY(plan->saveWorkPackageFormat(whole, tasks.at(number % tasks.size()), Mondrel::ScheduleId::Current, plan->getProject().resourceList().value(0)));
    }
    Chance chance(number);
    // The suffix of a template becomes that of a document: ots gives ods, otg gives odg. tarvot
    // must lose its last letter first, or the second replacement would make it tarvod. tarvowork
    // contains neither and stays.
    const QString file = folder.filePath("damaged." + QFileInfo(whole).suffix().replace("tarvot", "tarvo").replace("ot", "od"));
    copyDamaged(whole, file, chance);

    QProcess process;
    process.setProcessChannelMode(QProcess::MergedChannels);
    process.start(QCoreApplication::applicationFilePath(), {"--play", program, file, QString::number(number), "150"});
    // No limit is needed here, as the child's alarm ends it if it hangs. Death by that signal is
    // no NormalExit.
    QVERIFY(process.waitForFinished(-1));
    const QByteArray told = process.readAll();
    if (process.exitStatus() != QProcess::NormalExit || process.exitCode() != 0) {
        // The folder goes when this function returns, so the damaged file is copied out for
        // another try.
        QFile::copy(file, QDir::temp().filePath(QFileInfo(file).fileName()));
        QFAIL(told.right(30000).constData());
    }
}

int main(int argc, char **argv)
{
    // Must come before the QApplication, since play() makes an application object of its own and a
    // process can have only one.
    if (argc == 6 && qstrcmp(argv[1], "--play") == 0)
        return play(argc, argv);
    QApplication application(argc, argv);
    RandomUseTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "RandomUseTest.moc"
