// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyMainWindow.h"
#include "VyPart.h"
#include "VyView.h"

#include <KActionCollection>
#include <KLocalizedString>
#include <KSelectAction>
#include <KToolBar>
#include <QAbstractButton>
#include <QDockWidget>
#include <QScopeGuard>
#include <QToolBar>
#include <QToolButton>
#include <QtTest>
#include <testing/FullDisk.h>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyDockFactoryBase.h>
#include <VyDocument.h>
#include <VyPluginLoader.h>
#include <VyUndoCommand.h>

namespace
{
// The text is what a person would type; for a question of the kind SaveFile it is the path to save
// to.
VyAsk::Answer answer(VyAsk::Button button, const QString &text = QString())
{
    return {button, text};
}

// Gives a list of its own, so that cleanup() can delete windows while it walks through it. The
// tests count on the order in which the windows were made: last() is the newest one.
QList<VyMainWindow *> windows()
{
    QList<VyMainWindow *> all;
    const auto members = KMainWindow::memberList();
    for (KMainWindow *member : members)
        all.append(qobject_cast<VyMainWindow *>(member));
    return all;
}
}

/// Works with the test document of this folder, as a person would.
class VyMainWindowTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase();
    void init();
    void cleanup();
    void newOpenAndSave();
    void manyRecentFiles();
    void secondWindowOfADocument();
    void fileThatIsAlreadyOpen();
    void fileThatIsNewerThanItsWindow();
    void unreadableFiles_data();
    void unreadableFiles();
    void undoAndRedo();
    void closingAsksOnce();
    void lostDocument();
    void rowsOfToolBars();
    void docksKeepTheirRoom();
    void closedWhileItOpens();
    void closedWhileItPrints();
    void fullHome();
    void arrowsInTheDark();

private:
    QUrl drawing(const QString &name);
    // Runs the action as a menu or shortcut would. The window has to know an action of that name.
    void trigger(VyMainWindow *window, const char *action) { window->actionCollection()->action(action)->trigger(); }
    void expect(const QList<VyAsk::Answer> &answers);

    std::unique_ptr<QTemporaryDir> m_folder;
    // Answers still to be given, the first one next. The handler takes each away as it uses it.
    QList<VyAsk::Answer> m_answers;
    // Every question since the last expect(), whether or not an answer was waiting for it.
    QList<VyAsk::Question> m_asked;
};

void VyMainWindowTest::initTestCase()
{
    // Recent files leave out temporary ones, and the home of tests may lie among those.
    const QString temporary = QDir::homePath() + "/temporary";
    QVERIFY(QDir().mkpath(temporary));
    // The folders of init() lie beside this one and not in it, so files in them do not count as
    // temporary.
    qputenv("TMPDIR", QFile::encodeName(temporary));
    VyPluginLoader::addFolder(QCoreApplication::applicationDirPath() + "/testplugins");
    KLocalizedString::setApplicationDomain("orvanta");
    KAboutData::setApplicationData(KAboutData("vessa", "Vessa", "1"));
    // Answers in place of a person, who would otherwise have to click. A question is noted before
    // it is answered, so one that nobody expected shows up in m_asked. With no answer left, it is
    // cancelled.
    VyAsk::setHandler([this](const VyAsk::Question &question) {
        m_asked.append(question);
        return m_answers.isEmpty() ? answer(VyAsk::Cancel) : m_answers.takeFirst();
    });
}

void VyMainWindowTest::init()
{
    // Each test gets an empty folder; putting the new one here removes that of the test before.
    m_folder = std::make_unique<QTemporaryDir>(QDir::homePath() + "/test-XXXXXX");
    for (const char *group : {"RecentFiles", "MainWindow"})
        VyComponentData().config()->deleteGroup(group); // of the last run
    expect({});
}

void VyMainWindowTest::cleanup()
{
    // Whatever is asked while the windows go away is cancelled, even if a failed test has left
    // answers behind.
    expect({});
    const auto all = windows();
    for (VyMainWindow *window : all)
        delete window;
}

// Also forgets what has been asked so far, so the size of m_asked counts from this call on.
void VyMainWindowTest::expect(const QList<VyAsk::Answer> &answers)
{
    m_answers = answers;
    m_asked.clear();
}

// Makes a real file the way a person would: an empty document from the start page, then saved. As
// the document has no name yet, saving asks for one, and the answer is waiting. The file gets into
// the stored list of recent files too. Both calls of expect() drop earlier answers, so call this
// before setting up your own.
QUrl VyMainWindowTest::drawing(const QString &name)
{
    auto *window = new VyMainWindow(VyComponentData());
    window->newDocument();
    window->findChild<QAbstractButton *>("emptyDocument")->click();
    expect({answer(VyAsk::Ok, m_folder->filePath(name))});
    trigger(window, "file_save");
    delete window;
    expect({});
    return QUrl::fromLocalFile(m_folder->filePath(name));
}

void VyMainWindowTest::newOpenAndSave()
{
    const QUrl url = drawing("a.odg");
    QVERIFY(QFileInfo::exists(url.toLocalFile()));

    auto *window = new VyMainWindow(VyComponentData());
    QVERIFY(!window->activeView());
    QVERIFY(window->openDocument(url));
    QVERIFY(window->activeView());
    QVERIFY2(window->windowTitle().startsWith("a.odg"), qPrintable(window->windowTitle()));
    QCOMPARE(window->recentFiles().value(0), url);
    QVERIFY(!window->isWindowModified());
    window->activeView()->document()->setModified();
    QVERIFY(window->isWindowModified());
    // The document has a name and holds our own type, so this must save without a question.
    trigger(window, "file_save");
    QVERIFY(!window->isWindowModified());
    QVERIFY(m_asked.isEmpty());

    expect({answer(VyAsk::Ok, m_folder->filePath("b.odg"))});
    trigger(window, "file_save_as");
    QVERIFY2(window->windowTitle().startsWith("b.odg"), qPrintable(window->windowTitle()));
    // These are a.odg and b.odg. The first was remembered by drawing() already and again on
    // opening, but counts once.
    QCOMPARE(window->recentFiles().size(), 2);
}

/// A new window doesn't know yet how many people want to see, and must not forget the others.
void VyMainWindowTest::manyRecentFiles()
{
    const QUrl url = drawing("a.odg");
    KConfigGroup stored = VyComponentData().config()->group("RecentFiles");
    // Takes out a.odg, which drawing() has put there, so that exactly the 15 copies are left.
    stored.deleteGroup();
    for (int i = 1; i <= 15; ++i) {
        const QString copy = m_folder->filePath(QString("%1.odg").arg(i));
        QVERIFY(QFile::copy(url.toLocalFile(), copy));
        stored.writeEntry(QString("File%1").arg(i), copy);
        stored.writeEntry(QString("Name%1").arg(i), QFileInfo(copy).fileName());
    }
    auto *const window = new VyMainWindow(VyComponentData());
    // No limit has been set yet, so all that is stored has to be there.
    QCOMPARE(window->recentFiles().size(), 15);
    window->setMaxRecentItems(20);
    QVERIFY(window->openDocument(url));
    // The 15 copies and a.odg, which is below the limit of 20.
    QCOMPARE(window->recentFiles().size(), 16);
    window->setMaxRecentItems(5);
    QCOMPARE(window->recentFiles().size(), 5);
    // The lower limit cuts off the older entries: the file opened last stays in front.
    QCOMPARE(window->recentFiles().first(), url);
}

void VyMainWindowTest::secondWindowOfADocument()
{
    const QUrl url = drawing("a.odg");
    QPointer<VyMainWindow> first = new VyMainWindow(VyComponentData());
    QVERIFY(first->openDocument(url));
    trigger(first, "window_new");
    QCOMPARE(windows().size(), 2);
    QPointer<VyMainWindow> second = windows().last();
    // Guarded pointers show below at which moment the windows and the part are gone.
    QPointer<VyPart> part = first->activeView()->part();
    QCOMPARE(second->activeView()->part(), part.data());
    part->document()->setModified();
    QVERIFY(second->isWindowModified());

    QVERIFY(first->close()); // the document is still there
    // The document is modified, but the second window still shows it, so nothing would be lost and
    // nothing may be asked.
    QVERIFY(m_asked.isEmpty());
    // Closing only schedules the deletion. No event loop runs here, so it has to be carried out by
    // hand before the pointers are looked at.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    QVERIFY(!first);
    QVERIFY(part);
    // This is the last window, so now the question comes; No discards the changes, and the part
    // goes with the window.
    expect({answer(VyAsk::No)});
    QVERIFY(second->close());
    QCOMPARE(m_asked.size(), 1);
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    QVERIFY(!part);
}

void VyMainWindowTest::fileThatIsAlreadyOpen()
{
    const QUrl url = drawing("a.odg");
    const QUrl other = drawing("b.odg");
    // Another path to the same file has to be recognised as the same document.
    QVERIFY(QFile::link(url.toLocalFile(), m_folder->filePath("link.odg")));
    auto *window = new VyMainWindow(VyComponentData());
    QVERIFY(window->openDocument(url));
    QVERIFY(window->openDocument(QUrl::fromLocalFile(m_folder->filePath("link.odg"))));
    QVERIFY(window->openDocument(other));
    // One window for a.odg, a further one for the link to it, and a third for b.odg, since the
    // first is no longer free.
    QCOMPARE(windows().size(), 3);
    QCOMPARE(windows().at(1)->activeView()->part(), window->activeView()->part());
    QVERIFY(windows().at(2)->activeView()->part() != window->activeView()->part());
}

void VyMainWindowTest::fileThatIsNewerThanItsWindow()
{
    const QUrl url = drawing("a.odg");
    auto *window = new VyMainWindow(VyComponentData());
    QVERIFY(window->openDocument(url));
    trigger(window, "window_new");
    QPointer<VyPart> part = window->activeView()->part();
    // With changes of our own, taking the newer file loses something, yet one question has to be
    // enough for both matters.
    part->document()->setModified();
    QFile file(url.toLocalFile());
    QVERIFY(file.open(QIODevice::ReadWrite));
    // The content and its size stay the same, so the time alone must give the change away. A
    // minute ahead makes it differ for certain from the time noted on opening.
    QVERIFY(file.setFileTime(QDateTime::currentDateTime().addSecs(60), QFileDevice::FileModificationTime));
    file.close();

    // No keeps the present document, which gets a further window: two become three.
    expect({answer(VyAsk::No)});
    QVERIFY(window->openDocument(url));
    QCOMPARE(m_asked.size(), 1);
    QCOMPARE(windows().size(), 3);
    QCOMPARE(windows().last()->activeView()->part(), part.data());

    // Yes loads the file again in place of the old part. All three windows must move to the new
    // one, and none may be added.
    expect({answer(VyAsk::Yes)});
    QVERIFY(window->openDocument(url));
    QCOMPARE(m_asked.size(), 1);
    QCOMPARE(windows().size(), 3);
    QVERIFY(!part);
    for (VyMainWindow *each : windows())
        QCOMPARE(each->activeView()->part(), window->activeView()->part());
    QVERIFY(!window->isWindowModified());
    QVERIFY(window->openDocument(url)); // it is what the file holds now
    // Still the one question from before: after loading, the new time of the file is the known
    // one.
    QCOMPARE(m_asked.size(), 1);
}

void VyMainWindowTest::unreadableFiles_data()
{
    QTest::addColumn<QByteArray>("content");

    // Empty content stands for a file that is not written at all.
    QTest::newRow("missing") << QByteArray();
    QTest::newRow("no document") << QByteArray("\x89PNG\r\n\x1a\n and so on");
    QTest::newRow("cut off") << QByteArray("PK\x03\x04\x14");
}

void VyMainWindowTest::unreadableFiles()
{
    QFETCH(QByteArray, content);
    const QString path = m_folder->filePath("broken.odg");
    QFile file(path);
    if (!content.isEmpty()) {
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(content);
        file.close();
    }
    auto *window = new VyMainWindow(VyComponentData());
    QVERIFY(!window->openDocument(QUrl::fromLocalFile(path)));
    // One message, not one from the part and another from the window.
    QCOMPARE(m_asked.size(), 1);
    QVERIFY2(m_asked.first().text.contains("broken.odg"), qPrintable(m_asked.first().text));
    QVERIFY(!window->activeView());
    // The failed attempt must not leave a further window behind.
    QCOMPARE(windows().size(), 1);
    QVERIFY(window->recentFiles().isEmpty() || !window->recentFiles().contains(QUrl::fromLocalFile(path)));
}

void VyMainWindowTest::undoAndRedo()
{
    auto *window = new VyMainWindow(VyComponentData());
    QVERIFY(window->openDocument(drawing("a.odg")));
    const QAction *undo = window->actionCollection()->action("edit_undo");
    QVERIFY(!undo->isEnabled());
    // The command does nothing by itself; its text is needed for the menu, and its place on the
    // stack for the modified state.
    window->activeView()->document()->addCommand(new VyUndoCommand("Paint it black"));
    QVERIFY(undo->isEnabled());
    QVERIFY2(undo->text().contains("Paint it black"), qPrintable(undo->text()));
    trigger(window, "edit_undo");
    QVERIFY(!undo->isEnabled());
    // Undoing the only command leads back to the state of the file, so there is nothing to save.
    QVERIFY(!window->isWindowModified());
    trigger(window, "edit_redo");
    QVERIFY(window->isWindowModified());
}

void VyMainWindowTest::closingAsksOnce()
{
    const QUrl url = drawing("a.odg");
    QPointer<VyMainWindow> window = new VyMainWindow(VyComponentData());
    QVERIFY(window->openDocument(url));
    window->activeView()->document()->setModified();
    // Cancel keeps both the window and its document.
    expect({answer(VyAsk::Cancel)});
    QVERIFY(!window->close());
    QVERIFY(window->activeView());
    expect({answer(VyAsk::Yes)});
    QVERIFY(window->close());
    // Yes saves under the present name, so no second question for a name may follow.
    QCOMPARE(m_asked.size(), 1);
}

void VyMainWindowTest::lostDocument()
{
    const QUrl url = drawing("a.odg"); // stands for what an ended program has left
    auto *window = new VyMainWindow(VyComponentData());
    QVERIFY(window->openLostDocument(url.toLocalFile()));
    QVERIFY(window->isWindowModified());
    // It has no name of its own, so saving below has to ask for one.
    QVERIFY(window->activeView()->part()->url().isEmpty());
    expect({answer(VyAsk::Ok, m_folder->filePath("b.odg"))});
    trigger(window, "file_save");
    QVERIFY(QFileInfo::exists(m_folder->filePath("b.odg")));
    // Once the document is saved elsewhere, the file that was left behind is no longer needed and
    // has to be gone.
    QVERIFY(!QFileInfo::exists(url.toLocalFile()));
}

/// A window remembers where its tool bars are, but the start page has only some of them.
void VyMainWindowTest::rowsOfToolBars()
{
    auto *startPage = new VyMainWindow(VyComponentData());
    startPage->newDocument();
    startPage->resize(700, 500);
    // Closing is the moment at which the layout of the start page, without the bars of a document,
    // could spoil the stored one.
    startPage->close();

    auto *window = new VyMainWindow(VyComponentData());
    window->newDocument();
    window->findChild<QAbstractButton *>("emptyDocument")->click();
    // The bar for drawing has to begin a row of its own, in spite of what the first window has
    // left.
    QVERIFY(window->toolBarBreak(window->toolBar("drawingToolBar")));
}

/// Or they would take it from the document, under the pointer, when they have something to show.
void VyMainWindowTest::docksKeepTheirRoom()
{
    struct WideDock : VyDockFactoryBase {
        QString id() const override { return "WideDock"; }
        DockPosition defaultDockPosition() const override { return DockLeft; }
        QDockWidget *createDockWidget() override
        {
            auto *dock = new QDockWidget("A");
            dock->setMinimumWidth(300);
            return dock;
        }
    } factory;
    auto *window = new VyMainWindow(VyComponentData());
    // The window must not lower the minimum width that the factory has given to its dock widget.
    QCOMPARE(window->createDockWidget(&factory)->minimumWidth(), 300);
    delete window;
}

void VyMainWindowTest::closedWhileItOpens()
{
    const QUrl url = drawing("a.odg");
    auto *window = new VyMainWindow(VyComponentData());
    window->show();
    // Runs as soon as opening handles events, so the window is deleted in the middle of its own
    // openDocument(). That has to notice and return false without touching the window again.
    QTimer::singleShot(0, window, [window] { delete window; });
    QVERIFY(!window->openDocument(url));
    QVERIFY(windows().isEmpty());

    const QPointer<VyMainWindow> second = new VyMainWindow(VyComponentData());
    QVERIFY(second->openDocument(url));
    auto *recent = qobject_cast<KSelectAction *>(second->actionCollection()->action("file_open_recent"));
    // The same by way of the menu: the timer is set when the entry is chosen and deletes the
    // window while the action is still at work or soon after it.
    connect(recent, QOverload<QAction *>::of(&KSelectAction::triggered), second, [&] { QTimer::singleShot(0, second, [&] { delete second; }); });
    recent->actions().first()->trigger();
    QTRY_VERIFY(!second);
}

/// Whoever finds no room for his settings goes on with his work all the same.
/// Scripts can do so.
void VyMainWindowTest::closedWhileItPrints()
{
    for (const char *action : {"file_print", "file_print_preview"}) {
        const QPointer<VyMainWindow> window = new VyMainWindow(VyComponentData());
        window->show();
        QVERIFY(window->openDocument(drawing("a.odg")));
        bool isOpen = false;
        // By then the dialog runs its own event loop inside trigger(). The window is deleted
        // beneath it, and trigger() still has to come back.
        QTimer::singleShot(50, window, [&] {
            isOpen = QApplication::activeModalWidget();
            delete window;
        });
        trigger(window, action);
        // Without the check for the dialog, the test would also pass if none had ever appeared.
        QVERIFY(isOpen && !window);
    }
}

void VyMainWindowTest::fullHome()
{
    const QUrl url = drawing("a.odg");
    auto *window = new VyMainWindow(VyComponentData());
    window->newDocument();
    window->findChild<QAbstractButton *>("emptyDocument")->click();
    // Comes only after drawing(), which needs room for its file.
    const FullDisk disk(0);
    // The window shows a document already, so this one opens in a further window. The list of the
    // first has to know it all the same, as is checked at the end.
    QVERIFY(window->openDocument(url));
    trigger(window, "options_show_statusbar");
    window->toolBar("drawingToolBar")->hide();
    QTest::qWait(1000); // then the window keeps its layout
    QCOMPARE(window->recentFiles().value(0), url);
}

/// The arrow of a tool bar that is too long, also after the bar has been moved to another side.
void VyMainWindowTest::arrowsInTheDark()
{
    const QPalette before = QApplication::palette();
    QApplication::setPalette(QPalette(Qt::black));
    // The palette belongs to the whole program, and a check that fails leaves the function early;
    // so it is put back on every way out.
    const auto restore = qScopeGuard([&] { QApplication::setPalette(before); });
    auto *window = new VyMainWindow(VyComponentData());
    window->show();
    auto *const bar = window->findChild<QToolBar *>();
    for (const Qt::ToolBarArea area : {Qt::TopToolBarArea, Qt::LeftToolBarArea}) {
        window->addToolBar(area, bar);
        // This is the name that Qt itself gives to the button.
        const auto *const more = bar->findChild<QToolButton *>("qt_toolbar_ext_button");
        const QImage arrow = more->icon().pixmap(more->iconSize()).toImage();
        // Counts only pixels that are more than half opaque, as the soft edge of the arrow says
        // little about its colour.
        int light = 0, dark = 0;
        for (int i = 0; i < arrow.width() * arrow.height(); ++i) {
            // Goes through the rows one by one: in an image 16 wide, i = 35 is column 3 of row 2.
            const QColor color = arrow.pixelColor(i % arrow.width(), i / arrow.width());
            (color.lightness() > 128 ? light : dark) += color.alpha() > 128;
        }
        QVERIFY(light > 0);
        // On a black palette a single dark pixel would mean an arrow drawn for a light one.
        QCOMPARE(dark, 0);
    }
    delete window;
}

QTEST_MAIN(VyMainWindowTest)
#include "VyMainWindowTest.moc"
