// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyApplication.h"
#include "VyMainWindow.h"
#include "VyPart.h"
#include "VyView.h"

#include <KAboutData>
#include <KActionCollection>
#include <KLocalizedString>
#include <KStandardGuiItem>
#include <QAbstractButton>
#include <QComboBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QScreen>
#include <QVBoxLayout>
#include <QtTest>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyDocument.h>
#include <VyFilterManager.h>
#include <VyPluginLoader.h>

// Runs a real VyApplication under a German locale and checks its dialogs, its language, its
// reading of command lines and its recovery of unsaved documents. The dialog tests need the
// handler and the event filter that its constructor installs, so main() makes it before the test
// object. A modal dialog blocks the function that asks, so a timer started before acts on it from
// within the dialog's event loop. The last test puts its own handler in place of the dialogs and
// leaves it there; tests that need real ones have to be declared before it.
class VyApplicationTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void cleanup();
    void suffixOfSavedFiles_data(); // comes first: the others answer in place of the dialogs
    void suffixOfSavedFiles();
    void allTypesAreOffered();
    void speaksOneLanguage();
    void asksAboveItsWindow();
    void largeDialogsScroll();
    void fieldsComeIntoSight();
    void fileDialogsFit();
    void growingDialogsStayOnTheScreen();
    void files_data();
    void files();
    void lostDocuments_data();
    void lostDocuments();

private:
    // Null if there is no window, which ends the loop in cleanup(): a deleted window leaves the
    // list.
    static VyMainWindow *window() { return qobject_cast<VyMainWindow *>(KMainWindow::memberList().value(0)); }
};

void VyApplicationTest::cleanup()
{
    while (window())
        delete window();
}

void VyApplicationTest::suffixOfSavedFiles_data()
{
    QTest::addColumn<QString>("typed");
    QTest::addColumn<bool>("choosesSecondType");
    QTest::addColumn<QString>("name");

    QTest::newRow("without") << "book" << false << "book.odt";
    QTest::newRow("without, of another type") << "book" << true << "book.epub";
    // A typed suffix wins over the chosen type: the name stays "book.txt" although EPUB is
    // selected.
    QTest::newRow("with one") << "book.txt" << true << "book.txt";
}

void VyApplicationTest::suffixOfSavedFiles()
{
    QFETCH(QString, typed);
    QFETCH(bool, choosesSecondType);
    QTimer::singleShot(100, this, [&] {
        QWidget *dialog = QApplication::activeModalWidget();
        // The object names are those within Qt's own file dialog; a native one would have no such
        // children. One step down leads from the first type to the second.
        if (choosesSecondType)
            QTest::keyClick(dialog->findChild<QComboBox *>("fileTypeCombo"), Qt::Key_Down);
        dialog->findChild<QLineEdit *>("fileNameEdit")->setText(typed);
        // Called by name, because QFileDialog keeps its accept() protected and only a QWidget is
        // known here.
        QMetaObject::invokeMethod(dialog, "accept");
    });
    VyAsk::Question question{VyAsk::SaveFile};
    question.mimeTypes = QStringList{"application/vnd.oasis.opendocument.text", "application/epub+zip"};
    QTEST(QFileInfo(VyAsk::ask(question).text).fileName(), "name");
}

void VyApplicationTest::allTypesAreOffered()
{
    QString offered;
    QTimer::singleShot(100, this, [&] {
        QWidget *dialog = QApplication::activeModalWidget();
        // The entry that is chosen at first has to cover both types, or some of the files would be
        // hidden until the user changes it.
        offered = dialog->findChild<QComboBox *>("fileTypeCombo")->currentText();
        dialog->close();
    });
    VyAsk::Question question{VyAsk::OpenFile};
    question.mimeTypes = QStringList{"image/bmp", "image/png"};
    VyAsk::ask(question);
    QVERIFY2(offered.contains("*.bmp") && offered.contains("*.png"), qPrintable(offered));
}

/// That of its own texts, which no German catalogue translates; numbers follow the user.
void VyApplicationTest::speaksOneLanguage()
{
    const VyMainWindow window{VyComponentData()};
    QCOMPARE(KLocalizedString::removeAcceleratorMarker(window.actionCollection()->action("file_save")->text()), QString("Save"));
    QCOMPARE(KLocalizedString::removeAcceleratorMarker(KStandardGuiItem::cancel().text()), QString("Cancel"));
    QCOMPARE(VyFilterManager::nameOfType(QMimeDatabase().mimeTypeForName("text/plain")), QString("plain text document"));
    // The comma comes from the locale set in main(), which the choice of a language for texts must
    // leave alone.
    QCOMPARE(QLocale().toString(1.5), QString("1,5"));
}

void VyApplicationTest::asksAboveItsWindow()
{
    QWidget window;
    window.show();
    // QApplication::activeWindow() is null from here on, so the dialog has to find its parent
    // among the windows that are visible.
    QApplication::setActiveWindow(nullptr); // another program is being used
    const QWidget *above = nullptr;
    QTimer::singleShot(100, this, [&above] {
        QWidget *dialog = QApplication::activeModalWidget();
        above = dialog->parentWidget();
        dialog->close();
    });
    VyAsk::ask(VyAsk::Question{VyAsk::YesNo});
    QCOMPARE(above, &window);
}

void VyApplicationTest::largeDialogsScroll()
{
    /// Some lay themselves out only when they are asked for their size.
    struct LateDialog : QDialog {
        // FittingDialogs asks for this at the Polish event and looks for a layout only afterwards.
        // Without that call it would find none and leave the dialog too large.
        QSize sizeHint() const override
        {
            if (!layout())
                const_cast<LateDialog *>(this)->layOut();
            return QDialog::sizeHint();
        }

        void layOut()
        {
            auto *const layout = new QVBoxLayout(this);
            layout->addWidget(page);
            layout->addWidget(buttons);
        }

        QWidget *const page = new QWidget(this);
        QDialogButtonBox *const buttons = new QDialogButtonBox(QDialogButtonBox::Ok, this);
    };
    const QSize large(4000, 3000);
    // Content too large with an early and with a late layout, then small content in a dialog that
    // remembers a large size. An empty QSize is invalid, so the first two are not resized
    // beforehand.
    const struct {
        bool isLate;
        QSize needed, remembered;
    } cases[] = {{false, large, {}}, {true, large, {}}, {false, {}, large}};
    for (const auto &row : cases) {
        LateDialog dialog;
        dialog.page->setMinimumSize(row.needed);
        if (!row.isLate)
            dialog.layOut();
        if (row.remembered.isValid())
            dialog.resize(row.remembered);
        dialog.show();
        // The rectangle starts at the origin, so this is about the size and not about where the
        // window was placed.
        QVERIFY(dialog.screen()->availableGeometry().contains(QRect(QPoint(), dialog.size())));
        // The geometry is relative to the parent, so this expects the buttons directly in the
        // dialog and not in the scrolled page.
        QVERIFY(dialog.rect().contains(dialog.buttons->geometry()));
        QVERIFY(dialog.page->isVisible());
    }
}

/// Its key leads to a field that the screen has no room for.
void VyApplicationTest::fieldsComeIntoSight()
{
    QDialog dialog;
    auto *const layout = new QVBoxLayout(&dialog);
    auto *const above = new QWidget;
    above->setMinimumHeight(3000);
    auto *const field = new QLineEdit;
    layout->addWidget(above);
    layout->addWidget(field);
    dialog.show();
    // In a window that is not active, setFocus() only notes the field; focusChanged, upon which
    // the area scrolls, would not be emitted.
    QVERIFY(QTest::qWaitForWindowActive(&dialog));
    field->setFocus(Qt::ShortcutFocusReason);
    // Unscrolled, the field would lie more than 3000 pixels down. mapTo() takes the scrolling into
    // account.
    QVERIFY(dialog.rect().contains(QRect(field->mapTo(&dialog, QPoint()), field->size())));
}

void VyApplicationTest::fileDialogsFit()
{
    QFileDialog dialog;
    dialog.setOption(QFileDialog::DontUseNativeDialog);
    dialog.resize(4000, 3000);
    dialog.show();
    QVERIFY(dialog.screen()->availableGeometry().contains(QRect(QPoint(), dialog.size())));
}

/// One that shows more when it is asked to keeps its buttons on the screen, and its focus.
void VyApplicationTest::growingDialogsStayOnTheScreen()
{
    QDialog dialog;
    const int room = dialog.screen()->availableSize().height();
    auto *const layout = new QVBoxLayout(&dialog);
    auto *const field = new QLineEdit;
    auto *const details = new QWidget;
    auto *const buttons = new QDialogButtonBox(QDialogButtonBox::Ok);
    for (QWidget *const part : std::initializer_list<QWidget *>{field, details, buttons})
        layout->addWidget(part);
    details->hide();
    dialog.show();
    field->setFocus();
    // With a room of 900 the dialog is moved to 600. Details of 450 still fit the screen, but the
    // dialog has to move up; those of 1800 do not fit and have to scroll.
    for (const int height : {room / 2, room * 2}) {
        dialog.move(100, room * 2 / 3);
        details->setMinimumHeight(height);
        details->show();
        // The filter waits for the layout and then acts by a timer, so the buttons arrive only
        // after some events.
        QTRY_VERIFY(dialog.screen()->availableGeometry().contains(QRect(buttons->mapToGlobal(QPoint()), buttons->size())));
        // The field loses the focus when it moves into the scrolled page, and fit() has to give it
        // back.
        QCOMPARE(dialog.focusWidget(), field);
    }
}

void VyApplicationTest::files_data()
{
    QTest::addColumn<QStringList>("arguments");
    QTest::addColumn<QStringList>("urls");

    // The first argument is the program's own name, which the parser skips.
    QTest::newRow("none") << QStringList{"vessa"} << QStringList();
    QTest::newRow("beside") << QStringList{"vessa", "a b.odg"} << QStringList{"file:///home/ann/a b.odg"};
    QTest::newRow("absolute") << QStringList{"vessa", "/tmp/x.odg"} << QStringList{"file:///tmp/x.odg"};
    QTest::newRow("address") << QStringList{"vessa", "file:///tmp/x.odg"} << QStringList{"file:///tmp/x.odg"};
    // The parser does not know the option, yet still collects the names after it.
    QTest::newRow("several, and an option") << QStringList{"vessa", "--odd", "a", "b"}
                                            << QStringList{"file:///home/ann/a", "file:///home/ann/b"};
}

void VyApplicationTest::files()
{
    QFETCH(QStringList, arguments);
    QStringList urls;
    const QList<QUrl> files = VyApplication::files(arguments, "/home/ann");
    for (const QUrl &url : files)
        urls.append(url.toString());
    QTEST(urls, "urls");
}

void VyApplicationTest::lostDocuments_data()
{
    QTest::addColumn<int>("answer");
    QTest::addColumn<bool>("opens");
    QTest::addColumn<bool>("stays");

    QTest::newRow("open") << int(VyAsk::Yes) << true << true; // until it is saved or closed
    QTest::newRow("delete") << int(VyAsk::No) << false << false;
    QTest::newRow("later") << int(VyAsk::Cancel) << false << true;
}

void VyApplicationTest::lostDocuments()
{
    QFETCH(int, answer);
    QFETCH(bool, opens);

    // What a program leaves that was killed before its document had a file.
    const QString lost = VyComponentData::saveLocation("autosave") + "vessa-99999999-Document1.autosave";
    auto *maker = new VyMainWindow(VyComponentData());
    maker->newDocument();
    // Presses the button of the start-up screen, which makes the document empty and gives the
    // window its view.
    maker->findChild<QAbstractButton *>("emptyDocument")->click();
    QVERIFY(maker->activeView()->document()->saveNativeFormat(lost));
    // Has to go before start(), since window() takes the first in the list and would find this
    // one.
    delete maker;

    int questions = 0;
    VyAsk::setHandler([&](const VyAsk::Question &) { return ++questions, VyAsk::Answer{VyAsk::Button(answer), QString()}; });
    QVERIFY(static_cast<VyApplication *>(qApp)->start());
    QCOMPARE(questions, 1);
    QCOMPARE(bool(window()->activeView()), opens);
    // The recovered document has no file of its own yet, so it counts as changed.
    QCOMPARE(window()->isWindowModified(), opens);
    QTEST(QFileInfo::exists(lost), "stays");
}

int main(int argc, char *argv[])
{
    qputenv("LC_ALL", "de_DE.UTF-8");
    // QApplication keeps a reference to the count, so it has to outlive the application. With 1,
    // start() sees no names of test functions that it would take for documents.
    int count = 1; // the rest is for the test, not for the program
    VyApplication::setup(count, argv, KAboutData("vessa", "Vessa", "1"));
    VyApplication application;
    // Has to be known before start() looks for the part.
    VyPluginLoader::addFolder(VyApplication::applicationDirPath() + "/testplugins");
    VyApplicationTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "VyApplicationTest.moc"
