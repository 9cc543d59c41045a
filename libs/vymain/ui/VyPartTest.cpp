// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyConfigAuthorPage.h"
#include "VyPart.h"
#include "VyTemplateCreateDia.h"
#include "VyView.h"

#include <QLineEdit>
#include <QtTest>
#include <testing/FullDisk.h>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyDocument.h>
#include <VyDocumentInfo.h>
#include <VyOdfReadStore.h>
#include <VyOdfWriteStore.h>
#include <VyPluginLoader.h>
#include <VyStore.h>
#include <VyXmlDocument.h>
#include <VyXmlWriter.h>

namespace
{
/// A document of one text, part of which may still be in an editor.
class Note : public VyDocument
{
public:
    // The part is null for the notes that textOf() and write() make. With this native type, names
    // ending in .odt are the document's own; .ott and .xls are not.
    explicit Note(VyPart *part)
        : VyDocument(part)
    {
        setNativeMimeType("application/vnd.oasis.opendocument.text");
    }

    // Runs the hook before it takes the text, so that a test can replace the file in the middle of
    // reading. The text still comes from the store that is already open. For "strange" it returns
    // false without leaving a message.
    bool loadOdf(VyOdfReadStore &odfStore) override
    {
        if (whileReading)
            whileReading();
        text = odfStore.contentDoc().documentElement().text();
        return text != "strange";
    }

    // Writes the text as the only node of the body, which loadOdf() gets back as the text of the
    // root element. The manifest has to name content.xml as part of the package.
    bool saveOdf(SavingContext &context) override
    {
        context.odfStore.bodyWriter()->startElement("office:body");
        context.odfStore.bodyWriter()->addTextNode(text);
        context.odfStore.bodyWriter()->endElement();
        context.odfStore.manifestWriter()->addManifestEntry("content.xml", "text/xml");
        return context.odfStore.closeContentWriter();
    }

    // Moves what is typed into the text: "old" and " new" become "old new". With nothing typed it
    // returns before setModified(), otherwise saving or closing an untouched document would make
    // it a changed one.
    void finishEditing() override
    {
        if (typed.isEmpty())
            return;
        text += typed;
        typed.clear();
        setModified();
    }

    QString text;
    // Setting this does not mark the document as modified; only finishEditing() does. A test that
    // sees the change therefore knows that the editor was asked.
    QString typed;
    // Empty unless a test sets it.
    std::function<void()> whileReading;
};

class NoteView : public VyView
{
public:
    using VyView::VyView;
    void updateReadWrite(bool readWrite) override { isWritable = readWrite; }
    // Starts as false, so that a view found writable must have been told so.
    bool isWritable = false;
};

class NotePart : public VyPart
{
public:
    // The note is set before anybody can ask for a view, because createViewInstance() hands it on.
    NotePart() { setDocument(note = new Note(this)); }
    // Kept with its own type, so that tests reach `text` and `typed` without a cast.
    Note *note;

protected:
    // Reached through createView(); viewsFollowTheReadWriteState() relies on the type for its
    // cast.
    VyView *createViewInstance(QWidget *parent) override { return new NoteView(this, note, parent); }
};

/// Answers each question with the next of its answers, and keeps what was asked.
class Script
{
public:
    // The handler is one for the whole program and holds a pointer to this object, so only one
    // script may live at a time. When the answers run out it cancels, so an unexpected question
    // makes a save or a close fail instead of waiting for a user.
    explicit Script(const QList<VyAsk::Answer> &answers)
        : m_answers(answers)
    {
        VyAsk::setHandler([this](const VyAsk::Question &question) {
            asked.append(question);
            return m_answers.isEmpty() ? VyAsk::Answer{VyAsk::Cancel, QString()} : m_answers.takeFirst();
        });
    }
    // Takes the handler away, which would otherwise point to a dead script.
    ~Script() { VyAsk::setHandler({}); }

    // In the order of asking, including questions that found no answer left.
    QList<VyAsk::Question> asked;

private:
    QList<VyAsk::Answer> m_answers;
};

// Answers that press a button and type nothing.
const VyAsk::Answer yes{VyAsk::Yes, QString()};
const VyAsk::Answer no{VyAsk::No, QString()};
const VyAsk::Answer cancel{VyAsk::Cancel, QString()};
const VyAsk::Answer ok{VyAsk::Ok, QString()};
}

// Drives a part as a user would, with scripted answers and real files. Most tests check two sides:
// how many questions came, and what a fresh document reads from the file afterwards.
class VyPartTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // Runs once, before the first test. The plugins are looked for beside the test program, so the
    // folder from which it is started does not matter.
    void initTestCase() { VyPluginLoader::addFolder(QCoreApplication::applicationDirPath() + "/testplugins"); }
    // Runs before each test and each data row. The former folder goes with its files, so all can
    // use the same names.
    void init() { m_folder = std::make_unique<QTemporaryDir>(); }
    void closing_data();
    void closing();
    void closingOnAFullDiskKeepsTheDocument();
    void savingTakesWhatIsStillTyped();
    void savingUnderForeignNames_data();
    void savingUnderForeignNames();
    void importedFilesKeepTheirType();
    void savingWithAPassword_data();
    void savingWithAPassword();
    void passwordOfAnImportedFileStays();
    void writeProtectedFiles();
    void changedBySomebodyElse_data();
    void changedBySomebodyElse();
    void failedSaveAsKeepsTheName();
    void templatesHaveNoName();
    void creatingATemplateSavesNothing();
    void authorReachesTheFile();
    void viewsFollowTheReadWriteState();
    void errorsAreToldOnce_data();
    void errorsAreToldOnce();

private:
    QString path(const QString &name) const { return m_folder->filePath(name); }
    QUrl url(const QString &name) const { return QUrl::fromLocalFile(path(name)); }
    // Reads with a new document, so that it sees the file and not what a part has in memory. If
    // the file can't be opened the message comes back instead, and a failed comparison shows the
    // reason.
    QString textOf(const QString &name) const
    {
        Note note(nullptr);
        return note.openFile(path(name)) ? note.text : note.errorMessage();
    }
    // A failing QVERIFY leaves only this helper; the calling test goes on. It has its own Note, so
    // it can also be called while another one is being read.
    void write(const QString &name, const QString &text) const
    {
        Note note(nullptr);
        note.text = text;
        note.setBackupFile(false);
        QVERIFY(note.saveNativeFormat(path(name)));
    }

    std::unique_ptr<QTemporaryDir> m_folder;
};

// "unchanged" has Cancel as its answer on purpose: if the question came after all, the part would
// not close and the row would fail.
void VyPartTest::closing_data()
{
    QTest::addColumn<bool>("changed");
    QTest::addColumn<int>("answer");
    QTest::addColumn<int>("questions");
    QTest::addColumn<bool>("closes");
    QTest::addColumn<QString>("saved");

    QTest::newRow("unchanged") << false << int(VyAsk::Cancel) << 0 << true << "old";
    QTest::newRow("save") << true << int(VyAsk::Yes) << 1 << true << "old new";
    QTest::newRow("discard") << true << int(VyAsk::No) << 1 << true << "old";
    QTest::newRow("cancel") << true << int(VyAsk::Cancel) << 1 << false << "old";
}

void VyPartTest::closing()
{
    QFETCH(bool, changed);
    QFETCH(int, answer);
    write("note.odt", "old");
    NotePart part;
    QVERIFY(part.openUrl(url("note.odt")));
    if (changed)
        part.note->typed = " new"; // still in the editor when the window closes
    // One answer is enough for each row, as a second question would be cancelled.
    const Script script({{VyAsk::Button(answer), QString()}});
    // This has to come first, since it asks the questions that are counted next and writes the
    // file that is read last.
    QTEST(part.queryClose(), "closes");
    QTEST(script.asked.size(), "questions");
    QTEST(textOf("note.odt"), "saved");
}

// Saving fails after the user said yes. The part must then refuse to close, or the work would be
// lost.
void VyPartTest::closingOnAFullDiskKeepsTheDocument()
{
    write("note.odt", "old");
    NotePart part;
    QVERIFY(part.openUrl(url("note.odt")));
    part.note->typed = " new";
    const Script script({yes, ok});
    {
        // The disk is full only in this block, so that the same document can be saved below.
        const FullDisk fullDisk;
        QVERIFY(!part.queryClose());
    }
    // Whether to save, and then the error.
    QCOMPARE(script.asked.size(), 2);
    QCOMPARE(script.asked.last().kind, VyAsk::Error);
    QVERIFY(part.note->isModified());
    QCOMPARE(textOf("note.odt"), QString("old"));
    // Both answers are used up: this succeeds only if no further question comes, as the name is
    // known already.
    QVERIFY(part.saveDocument());
    QCOMPARE(textOf("note.odt"), QString("old new"));
}

void VyPartTest::savingTakesWhatIsStillTyped()
{
    NotePart part;
    part.note->typed = "typed";
    // The only answer gives the name. The second save must do without a question.
    const Script script({{VyAsk::Ok, path("note.odt")}});
    QVERIFY(part.saveDocument());
    QCOMPARE(script.asked.first().kind, VyAsk::SaveFile);
    QCOMPARE(textOf("note.odt"), QString("typed"));
    QCOMPARE(part.documentName(), QString("note.odt"));
    part.note->typed = " more";
    QVERIFY(part.saveDocument());
    QCOMPARE(script.asked.size(), 1);
    QCOMPARE(textOf("note.odt"), QString("typed more"));
}

// A name without an ending is taken as it is; one that stands for another type is refused, even
// the template type of the same format.
void VyPartTest::savingUnderForeignNames_data()
{
    QTest::addColumn<QString>("name");
    QTest::addColumn<bool>("saves");

    QTest::newRow("own type") << "a.odt" << true;
    QTest::newRow("no type") << "note" << true;
    QTest::newRow("other type") << "a.xls" << false;
    QTest::newRow("template") << "a.ott" << false;
}

void VyPartTest::savingUnderForeignNames()
{
    QFETCH(QString, name);
    QFETCH(bool, saves);
    NotePart part;
    // The second answer closes the message that follows a refused name. So an accepted name makes
    // one question, a refused one two and no file.
    const Script script({{VyAsk::Ok, path(name)}, ok});
    QCOMPARE(part.saveDocument(), saves);
    QCOMPARE(QFileInfo::exists(path(name)), saves);
    QCOMPARE(script.asked.size(), saves ? 1 : 2);
}

void VyPartTest::importedFilesKeepTheirType()
{
    QFile file(path("list.csv"));
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write("a,b");
    // Brings the bytes to the disk before the part reads them.
    file.close();
    NotePart part;
    QVERIFY(part.openUrl(url("list.csv")));
    QCOMPARE(part.note->documentInfo()->aboutInfo("title"), QString("a,b")); // what the filter does
    // Filling a document by import is no change by the user, and closing it now must not ask.
    QVERIFY(!part.note->isModified());
    // A name is needed although the document has a file, since its type is not written here. The
    // proposal keeps the name and changes the ending: list.csv becomes list.odt.
    const Script script({{VyAsk::Ok, path("list.odt")}});
    QVERIFY(part.saveDocument());
    QCOMPARE(script.asked.first().preset, path("list.odt"));
    QVERIFY(QFileInfo::exists(path("list.odt")));
    QCOMPARE(part.documentName(), QString("list.odt"));
}

// `choosesPassword` is the choice made along with the file name, `typed` the answer to the
// password question. Giving up or typing nothing there stops the whole save and leaves the old
// password.
void VyPartTest::savingWithAPassword_data()
{
    QTest::addColumn<bool>("choosesPassword");
    QTest::addColumn<int>("button");
    QTest::addColumn<QString>("typed");
    QTest::addColumn<bool>("isSaved");
    QTest::addColumn<QString>("password");

    QTest::newRow("a new one") << true << int(VyAsk::Ok) << "new" << true << "new";
    QTest::newRow("none any more") << false << int(VyAsk::Ok) << "" << true << "";
    QTest::newRow("given up") << true << int(VyAsk::Cancel) << "" << false << "old";
    QTest::newRow("an empty one") << true << int(VyAsk::Ok) << "" << false << "old";
}

void VyPartTest::savingWithAPassword()
{
    QFETCH(bool, choosesPassword);
    QFETCH(int, button);
    QFETCH(QString, typed);
    QFETCH(bool, isSaved);
    QFETCH(QString, password);
    NotePart part;
    part.note->typed = "secret";
    part.note->setPassword("old");
    // File name, then password; the last answer is for a message that may follow.
    const Script script({{VyAsk::Ok, path("note.odt"), choosesPassword}, {VyAsk::Button(button), typed}, ok});
    QCOMPARE(part.saveDocumentAs(), isSaved);
    // The document has a password already, so the choice is offered and preset to keep one.
    QVERIFY(script.asked.first().offersPassword && script.asked.first().withPassword);
    QCOMPARE(QFileInfo::exists(path("note.odt")), isSaved);
    QCOMPARE(part.note->password(), password);
    if (isSaved) {
        QVERIFY(part.saveDocument()); // the password stays
        // Looks into the file itself, because password() tells only what the document remembers.
        const std::unique_ptr<VyStore> store(VyStore::createStore(path("note.odt"), VyStore::Read));
        QCOMPARE(store->needsPassword(), !password.isEmpty());
        QVERIFY(store->unlock(password));
    }
}

void VyPartTest::passwordOfAnImportedFileStays()
{
    QFile file(path("list.csv"));
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write("closed with right");
    file.close();
    NotePart part;
    {
        // Each wrong password brings the question again, so "wrong" and "right" make two. The
        // block ends this script before the next one sets its handler.
        const Script script({{VyAsk::Ok, "wrong"}, {VyAsk::Ok, "right"}});
        QVERIFY(part.openUrl(url("list.csv")));
        QCOMPARE(script.asked.size(), 2);
    }
    QCOMPARE(part.note->password(), QString("right"));

    NotePart givenUp;
    const Script script({cancel});
    QStringList messages;
    connect(&givenUp, &VyPart::canceled, this, [&](const QString &message) { messages.append(message); });
    QVERIFY(!givenUp.openUrl(url("list.csv")));
    QCOMPARE(script.asked.size(), 1);
    // This is a list of one empty string, not an empty list: the signal comes once, without a
    // message.
    QCOMPARE(messages, QStringList(QString())); // who gives up hears no more
}

void VyPartTest::writeProtectedFiles()
{
    write("note.odt", "old");
    QVERIFY(QFile::setPermissions(path("note.odt"), QFile::ReadOwner));
    // Permission bits do not stop every user, root for one. Then there is nothing to test here.
    if (QFileInfo(path("note.odt")).isWritable())
        QSKIP("This user may write everything.");
    NotePart part;
    QVERIFY(part.openUrl(url("note.odt")));
    part.note->typed = " new";
    // The first answer closes the message about the protection, the second gives another name.
    const Script script({ok, {VyAsk::Ok, path("mine.odt")}});
    QVERIFY(part.saveDocument());
    QVERIFY(script.asked.first().text.contains("write-protected"));
    QCOMPARE(script.asked.last().preset, QString("note.odt")); // in the user's own folder
    QCOMPARE(textOf("mine.odt"), QString("old new"));
}

void VyPartTest::changedBySomebodyElse_data()
{
    QTest::addColumn<bool>("isRead");

    QTest::newRow("after it was opened") << true;
    QTest::newRow("while it was read") << false;
}

void VyPartTest::changedBySomebodyElse()
{
    QFETCH(bool, isRead);
    write("note.odt", "old");
    NotePart part;
    // The other text is longer, so that the change need not be told from the time alone, which may
    // be the same for two quick writes.
    const auto change = [&] { write("note.odt", "theirs, and longer"); };
    // Here the file changes inside openUrl(), after its store was opened. The part must compare
    // with the state from before reading, or it would take the newer file for the one it knows.
    if (!isRead)
        part.note->whileReading = change;
    QVERIFY(part.openUrl(url("note.odt")));
    if (isRead)
        change();
    part.note->typed = " mine";
    {
        // Giving up must leave the other's text in the file.
        const Script script({cancel});
        QVERIFY(!part.saveDocument());
        QCOMPARE(script.asked.size(), 1);
        QCOMPARE(textOf("note.odt"), QString("theirs, and longer"));
    }
    // Continuing replaces the other's text and merges nothing: "old" was read and " mine" typed.
    // The second save must not ask again, since the part now knows the file as it wrote it.
    const Script script({{VyAsk::Continue, QString()}});
    QVERIFY(part.saveDocument());
    QVERIFY(part.saveDocument()); // now the file is ours
    QCOMPARE(script.asked.size(), 1);
    QCOMPARE(textOf("note.odt"), QString("old mine"));
}

void VyPartTest::failedSaveAsKeepsTheName()
{
    write("note.odt", "old");
    NotePart part;
    QVERIFY(part.openUrl(url("note.odt")));
    part.note->typed = " new";
    QString nameShown;
    // Does what a window caption would: it takes the name whenever the signal comes. If the old
    // name returned without a signal, the caption would keep the wrong one.
    connect(&part, &VyPart::urlChanged, this, [&] { nameShown = part.documentName(); });
    // The folder does not exist, so writing fails; the second answer closes the message.
    const Script script({{VyAsk::Ok, path("no such folder/other.odt")}, ok});
    QVERIFY(!part.saveDocumentAs());
    QVERIFY(script.asked.last().text.startsWith("other.odt was not saved."));
    QCOMPARE(part.documentName(), QString("note.odt"));
    QCOMPARE(nameShown, QString("note.odt"));
    // Must go to the old file without a question, since no answers are left.
    QVERIFY(part.saveDocument());
    QCOMPARE(textOf("note.odt"), QString("old new"));
}

void VyPartTest::templatesHaveNoName()
{
    write("letter.ott", "Dear");
    // The type alone makes openUrl() treat the file as a template; openAsTemplate() is told so.
    // Both have to end alike.
    for (const bool opensByType : {true, false}) {
        NotePart part;
        QVERIFY(opensByType ? part.openUrl(url("letter.ott")) : part.openAsTemplate(url("letter.ott")));
        QCOMPARE(part.note->text, QString("Dear"));
        // Without a URL in part and document, the next save can't write over the template.
        QVERIFY(part.url().isEmpty());
        QVERIFY(part.note->url().isEmpty());
        QVERIFY(!part.note->isModified());
    }
}

void VyPartTest::creatingATemplateSavesNothing()
{
    // The type must be known before the dialog and the search below can use it.
    VyComponentData::addResourceType("note_template", "notes/templates/");
    NotePart part;
    part.note->typed = "an hour of work";
    const Script script({{VyAsk::Ok, "Work"}, {VyAsk::Continue, QString()}});
    VyTemplateCreateDia::createTemplate("note_template", ".ott", VyComponentData(), part.note, nullptr);
    // The template was written from this document, but the work itself has no file yet and must
    // still count as unsaved.
    QVERIFY(part.note->isModified());
    const QStringList templates = VyComponentData::findAllResources("note_template", "*.ott");
    QCOMPARE(templates.size(), 1);
    QVERIFY2(templates.first().endsWith("/Work.ott"), qPrintable(templates.first()));
}

void VyPartTest::authorReachesTheFile()
{
    VyConfigAuthorPage page;
    // Found by object name: if the page names its field differently, the pointer is null and the
    // test crashes.
    page.findChild<QLineEdit *>("creator")->setText("Ann");
    // The ampersand has to be escaped in XML and come back as it was.
    page.findChild<QLineEdit *>("company")->setText("Ann & sons");
    page.apply();
    QVERIFY(!VyComponentData().config()->group("Author").hasKey("email")); // nobody touched it
    NotePart part;
    const Script script({{VyAsk::Ok, path("note.odt")}});
    QVERIFY(part.saveDocument());
    // With the settings gone, the names read below can come only from the file. Later tests don't
    // see them either.
    VyComponentData().config()->deleteGroup("Author");
    Note note(nullptr);
    QVERIFY(note.openFile(path("note.odt")));
    QCOMPARE(note.documentInfo()->authorInfo("creator"), QString("Ann"));
    QCOMPARE(note.documentInfo()->authorInfo("company"), QString("Ann & sons"));
}

void VyPartTest::viewsFollowTheReadWriteState()
{
    // Declared before the part, so it is still there when the part goes.
    QWidget window;
    NotePart part;
    auto *view = static_cast<NoteView *>(part.createView(&window));
    // A new view is told the state at once, not only at the next change.
    QVERIFY(view->isWritable);
    part.setReadWrite(false);
    QVERIFY(!view->isWritable);
    part.note->setModified();
    // No script is set here: a document that is modified but read-only has to close without a
    // question.
    QVERIFY(part.queryClose()); // nothing could be saved
}

// "damaged" is no complete package. The other is a sound one whose text loadOdf() refuses without
// a message, so the part has to find words itself.
void VyPartTest::errorsAreToldOnce_data()
{
    QTest::addColumn<bool>("isPackage");

    QTest::newRow("damaged") << false;
    QTest::newRow("the document does not say why") << true;
}

void VyPartTest::errorsAreToldOnce()
{
    QFETCH(bool, isPackage);
    if (isPackage) {
        write("note.odt", "strange");
    } else {
        QFile file(path("note.odt"));
        QVERIFY(file.open(QIODevice::WriteOnly));
        // Begins like a ZIP package and then breaks off.
        file.write("PK\x03\x04 and no more");
    }
    NotePart part;
    QStringList messages;
    connect(&part, &VyPart::canceled, this, [&](const QString &message) { messages.append(message); });
    QVERIFY(!part.openUrl(url("note.odt")));
    // One failure gives one signal, however many layers noticed it.
    QCOMPARE(messages.size(), 1);
    QVERIFY(!messages.first().isEmpty());
    // A file that could not be read must not become the target of the next save.
    QVERIFY(part.url().isEmpty());
}

// The tests make widgets, so they need the application object that this sets up.
QTEST_MAIN(VyPartTest)
#include "VyPartTest.moc"
