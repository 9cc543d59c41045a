// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyDocument.h"
#include "VyAsk.h"
#include "VyDocumentInfo.h"

#include <QDomDocument>
#include <QPainter>
#include <QProcess>
#include <QtTest>
#include <testing/FullDisk.h>
#include <VyOdfReadStore.h>
#include <VyOdfWriteStore.h>
#include <VyStore.h>
#include <VyUndoCommand.h>
#include <VyXmlDocument.h>
#include <VyXmlWriter.h>

namespace
{
/// A document of one text, which can be told to go wrong.
class Note : public VyDocument
{
public:
    // The default type takes the way through loadOdf and saveOdf. Tests that pass
    // "application/x-note" go through loadXML and saveXML instead.
    explicit Note(const QByteArray &type = "application/vnd.oasis.opendocument.text")
        : VyDocument(nullptr)
    {
        setNativeMimeType(type);
    }

    bool loadOdf(VyOdfReadStore &odfStore) override
    {
        text = odfStore.contentDoc().documentElement().text();
        return loads;
    }

    bool saveOdf(SavingContext &context) override
    {
        // SIGKILL cannot be caught, so no destructor and no cleanup runs: the program is gone in
        // the middle of saving.
        if (dies)
            std::raise(SIGKILL);
        context.odfStore.bodyWriter()->startElement("office:body");
        context.odfStore.bodyWriter()->addTextNode(text);
        context.odfStore.bodyWriter()->endElement();
        context.odfStore.manifestWriter()->addManifestEntry("content.xml", "text/xml");
        // Clears the flag before the package is finished. The tests for failed saving and for
        // autosaving expect the document to count as modified again afterwards.
        setModified(false);
        wasAutosaving = isAutosaving();
        // The cast gives null for a device that is no file. It has to be asked before the content
        // writer is closed below.
        wasInAFile = qobject_cast<QFileDevice *>(context.odfStore.bodyWriter()->device());
        // Closing comes first in the expression, so the writer is closed even if the note is told
        // to fail.
        return context.odfStore.closeContentWriter() && saves;
    }

    bool loadXML(const VyXmlDocument &document, VyStore *store) override
    {
        text = document.documentElement().attribute("text");
        // Null when the file is bare XML and there is no package around it.
        hadStore = store;
        return loads;
    }

    QDomDocument saveXML() override
    {
        QDomDocument document = createDomDocument("notes", "note", "1.0");
        document.documentElement().setAttribute("text", text);
        return document;
    }

    void paintContent(QPainter &painter, const QRect &rect) override
    {
        // An empty note leaves the picture untouched, which the thumbnail test uses as a page with
        // nothing on it.
        if (!text.isEmpty())
            painter.fillRect(rect, Qt::red);
    }

    bool completeLoading(VyStore *) override
    {
        wasLoading = isLoading();
        // Puts something on the undo stack while loading; savedTextComesBack checks that it can
        // neither be undone later nor make the document modified.
        addCommand(new VyUndoCommand("while loading"));
        return true;
    }

    QString text;
    bool loads = true;
    bool saves = true;
    bool dies = false;
    bool wasLoading = false;
    bool wasAutosaving = false;
    bool wasInAFile = false; // before all of it was in the package
    bool hadStore = false;
};

// Empty for an empty file and also for one that cannot be opened.
QByteArray contentOf(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}
}

// Each test, and each row of its data, works in a fresh folder made by init. The handler of VyAsk
// outlives a test, and the handlers here mostly refer to local variables, so a test that sets one
// takes it away again before it ends.
class VyDocumentTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void init();
    void savedTextComesBack_data();
    void savedTextComesBack();
    void plainXml();
    void unreadableFiles_data();
    void unreadableFiles();
    void failedSavingKeepsTheOldFile_data();
    void failedSavingKeepsTheOldFile();
    void killedSavingKeepsTheOldFile();
    void modifiedFollowsTheUndoStack();
    void information();
    void backup();
    void thumbnail_data();
    void thumbnail();
    void password_data();
    void password();
    void autosaveAndRecovery();
    void autosavedChangesOfADocumentThatIsNewer();
    void changesOfALivingProgramAreNotOffered();
    void copiesElsewhereAreNotSaved();
    void lostDocument_data();
    void lostDocument();

private:
    QString path(const QString &name) const { return m_folder->filePath(name); }
    // Hidden files count too, since autosaved changes lie in names such as ".note.autosave".
    QStringList files() const { return QDir(m_folder->path()).entryList(QDir::Files | QDir::Hidden); }

    std::unique_ptr<QTemporaryDir> m_folder;
};

void VyDocumentTest::init()
{
    // Replacing the pointer also removes the folder of the test before.
    m_folder = std::make_unique<QTemporaryDir>();
}

void VyDocumentTest::savedTextComesBack_data()
{
    QTest::addColumn<QByteArray>("type");
    QTest::addColumn<QString>("text");

    QTest::newRow("document package") << QByteArray("application/vnd.oasis.opendocument.text") << "a <b> & ü";
    QTest::newRow("native package") << QByteArray("application/x-note") << "a <b> & ü";
    // XML 1.0 has no way to write this character, so the text is expected back without it, as "a".
    QTest::newRow("native package with a forbidden character") << QByteArray("application/x-note") << "a\x01";
}

void VyDocumentTest::savedTextComesBack()
{
    QFETCH(QByteArray, type);
    QFETCH(QString, text);
    Note written(type);
    written.text = text;
    // Without this the document would be unmodified anyway, and the check after saving would show
    // nothing.
    written.setModified();
    QVERIFY2(written.saveNativeFormat(path("note")), qPrintable(written.errorMessage()));
    QVERIFY(!written.isModified());
    // No temporary file is left, and there is no backup either, because no former version existed.
    QCOMPARE(files(), QStringList("note"));

    Note read(type);
    QVERIFY2(read.openFile(path("note")), qPrintable(read.errorMessage()));
    // Changes only the row with the forbidden character; the other texts are compared as they are.
    QCOMPARE(read.text, text.remove('\x01'));
    // completeLoading has run while the document was loading. The command it added must have left
    // no trace in the three checks that follow.
    QVERIFY(read.wasLoading);
    QVERIFY(!read.isLoading());
    QVERIFY(!read.isModified());
    QVERIFY(!read.undoStack()->canUndo());
}

void VyDocumentTest::plainXml()
{
    QFile file(path("note.xml"));
    QVERIFY(file.open(QIODevice::WriteOnly));
    // The prefix "other" is declared nowhere. A parser that insists on namespaces would refuse the
    // file, but it has to open.
    file.write("<note text=\"old\" other:attribute=\"without declaration\"/>");
    file.close();
    Note note;
    QVERIFY2(note.openFile(file.fileName()), qPrintable(note.errorMessage()));
    QCOMPARE(note.text, QString("old"));
    QVERIFY(!note.hadStore);
}

void VyDocumentTest::unreadableFiles_data()
{
    QTest::addColumn<QByteArray>("content");

    QTest::newRow("empty") << QByteArray();
    QTest::newRow("no XML") << QByteArray("hello");
    // The length is given because the bytes contain zeros, at which the literal would otherwise
    // end.
    QTest::newRow("first bytes of a package") << QByteArray("PK\x03\x04\x14\0\0\0", 8);
}

void VyDocumentTest::unreadableFiles()
{
    QFETCH(QByteArray, content);
    QFile file(path("note"));
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write(content);
    file.close();
    Note note;
    QVERIFY(!note.openFile(file.fileName()));
    QVERIFY(!note.errorMessage().isEmpty());
    QVERIFY(!note.wasLoading);
    // The loading state must be left after a failure too, not only at the end of a successful
    // opening.
    QVERIFY(!note.isLoading());
}

void VyDocumentTest::failedSavingKeepsTheOldFile_data()
{
    QTest::addColumn<bool>("diskIsFull");

    QTest::newRow("the document fails") << false;
    QTest::newRow("the disk is full") << true;
}

void VyDocumentTest::failedSavingKeepsTheOldFile()
{
    QFETCH(bool, diskIsFull);
    Note note;
    note.text = "old";
    QVERIFY(note.saveNativeFormat(path("note")));
    const QByteArray old = contentOf(path("note"));

    note.text.clear();
    // Makes a long text of changing digits, so that packing cannot bring it below the limit of
    // 50000. The numbers run 0, 7919, and so on; the fourteenth step gives 110866 - 104729 = 6137.
    // The largest product, 199999 * 7919, is about 1.58 billion and still fits into an int.
    for (int i = 0; i < 200000; ++i)
        note.text += QString::number(i * 7919 % 104729);
    // One cause of failure per row: on a full disk the note itself succeeds, otherwise the note
    // fails and the disk has no limit.
    note.saves = diskIsFull;
    // The rows also differ in the state before saving, so both "modified" and "not modified" are
    // checked for being kept.
    note.setModified(diskIsFull);
    {
        // The block ends the limit before the results are looked at.
        const FullDisk disk(diskIsFull ? 50000 : RLIM_INFINITY);
        QVERIFY(!note.saveNativeFormat(path("note")));
    }
    QVERIFY(!note.errorMessage().isEmpty());
    QCOMPARE(note.isModified(), diskIsFull); // as before: nobody has changed it since
    QCOMPARE(contentOf(path("note")), old);
    // A backup may exist or not, but it must not hold anything except the old version.
    QVERIFY(!files().contains("note~") || contentOf(path("note~")) == old);
    // At most the file and its backup; a half-written file would be a third.
    QVERIFY(files().size() <= 2);
}

void VyDocumentTest::killedSavingKeepsTheOldFile()
{
    // The test starts its own program a second time. The variable tells that process to be the one
    // that dies while saving, and which file to save to.
    const QString victim = qEnvironmentVariable("VYDOCUMENTTEST_VICTIM");
    // Has to come before everything else: a child that went on would start a child of its own,
    // without end.
    if (!victim.isEmpty()) {
        Note note;
        note.dies = true;
        note.saveNativeFormat(victim);
        // Reached only if the process survives. It then ends normally, and the parent fails at its
        // check for a crash.
        return;
    }

    Note note;
    note.text = "old";
    QVERIFY(note.saveNativeFormat(path("note")));
    const QByteArray old = contentOf(path("note"));
    QProcess process;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("VYDOCUMENTTEST_VICTIM", path("note"));
    // init runs in the child as well, and a killed process cannot remove its folder. Placed inside
    // this one, it disappears together with it.
    environment.insert("TMPDIR", m_folder->path()); // it leaves a folder of its own
    process.setProcessEnvironment(environment);
    // The argument limits the child to this one test function.
    process.start(QCoreApplication::applicationFilePath(), {"killedSavingKeepsTheOldFile"});
    QVERIFY(process.waitForFinished());
    // An end by a signal counts as a crash, which proves that the child really came as far as
    // saveOdf.
    QCOMPARE(process.exitStatus(), QProcess::CrashExit);
    QCOMPARE(contentOf(path("note")), old);
}

void VyDocumentTest::modifiedFollowsTheUndoStack()
{
    Note note;
    QSignalSpy changes(&note, &VyDocument::modified);
    // A null command is accepted and changes nothing.
    note.addCommand(nullptr);
    QVERIFY(!note.isModified());
    note.addCommand(new VyUndoCommand("a"));
    QVERIFY(note.isModified());
    note.undoStack()->undo();
    QVERIFY(!note.isModified());
    // One signal for the command and one for undoing it; the null command sent none.
    QCOMPARE(changes.count(), 2);

    // A change that no command knows cannot be taken back by undoing.
    note.setModified();
    note.addCommand(new VyUndoCommand("b"));
    // The stack is back where it was before "b", yet the document stays modified.
    note.undoStack()->undo();
    QVERIFY(note.isModified());

    note.addCommand(new VyUndoCommand("c"));
    QVERIFY(note.saveNativeFormat(path("note")));
    // Saving made the state after "c" the clean one, so going back from there is a change against
    // the file.
    note.undoStack()->undo();
    QVERIFY(note.isModified());
}

void VyDocumentTest::information()
{
    Note note;
    note.documentInfo()->setAboutInfo("title", "T & t");
    note.documentInfo()->setAboutInfo("keyword", "one, two");
    // An empty value, which has to pass through saving and loading like the others.
    note.documentInfo()->setAboutInfo("comments", "");
    note.documentInfo()->setAuthorInfo("creator", "Ann");
    note.documentInfo()->setAuthorInfo("company", "Ann & sons");
    note.documentInfo()->setOriginalGenerator("some filter");
    QVERIFY(note.saveNativeFormat(path("note")));

    // Opens the package anew at each call, so it also shows what the second saving below has
    // written.
    const auto meta = [&] {
        const std::unique_ptr<VyStore> store(VyStore::createStore(path("note"), VyStore::Read));
        QByteArray data;
        store->extractFile("meta.xml", data);
        return data;
    };
    for (const char *part : {"<dc:title>T &amp; t</dc:title>", "<meta:keyword>one</meta:keyword>",
                             "<dc:creator>Ann</dc:creator>", "some filter"})
        QVERIFY2(meta().contains(part), meta());

    Note other;
    QVERIFY(other.openFile(path("note")));
    // The file holds two elements, "one" and "two", which loading joins again.
    QCOMPARE(other.documentInfo()->aboutInfo("keyword"), QString("one, two"));
    QCOMPARE(other.documentInfo()->authorInfo("company"), QString("Ann & sons"));

    // What others wrote there stays.
    VyXmlDocument foreign;
    QVERIFY(
        foreign.setContent("<office:document-meta xmlns:office=\"urn:oasis:names:tc:opendocument:xmlns:office:1.0\" "
                           "xmlns:meta=\"urn:oasis:names:tc:opendocument:xmlns:meta:1.0\">"
                           "<office:meta><meta:keyword>a, b</meta:keyword><meta:user-defined "
                           "meta:name=\"Number\">7</meta:user-defined></office:meta></office:document-meta>"));
    // Replaces what was read from the file: the title, the creator and the company are gone before
    // the next saving.
    other.documentInfo()->loadOdf(foreign);
    QVERIFY(other.saveNativeFormat(path("note")));
    // "Number" is none of the author keys, so the element survives as markup.
    QVERIFY2(meta().contains("meta:name=\"Number\""), meta());
    // Read as one keyword and not changed since, so the comma does not split it.
    QVERIFY2(meta().contains("<meta:keyword>a, b</meta:keyword>"), meta());
    QVERIFY(!meta().contains("Ann"));
}

void VyDocumentTest::backup()
{
    Note note;
    note.text = "old";
    QVERIFY(note.saveNativeFormat(path("note")));
    const QByteArray old = contentOf(path("note"));
    note.text = "new";
    QVERIFY(note.saveNativeFormat(path("note")));
    // The second saving turned the former version into the backup.
    QCOMPARE(contentOf(path("note~")), old);

    // A full disk has room for the new version, but for no copy of the former one.
    note.text.clear();
    for (int i = 0; i < 20000; ++i)
        note.text += QString::number(i * 7919 % 104729);
    QVERIFY(note.saveNativeFormat(path("note")));
    const QByteArray large = contentOf(path("note"));
    note.text = "small";
    {
        // Half the size of the present file: "small" fits easily, while a copy of the present file
        // would not. The backup therefore has to come about without copying.
        const FullDisk disk(large.size() / 2);
        QVERIFY(note.saveNativeFormat(path("note")));
        // Twice as many characters as the file has bytes. As a hex digit carries only four bits,
        // packing wins back about half, which leaves roughly the size of the file and so twice the
        // limit.
        note.text = large.toHex();
        QVERIFY(!note.saveNativeFormat(path("note")));
    }
    // The backup comes from the saving that worked. The failed one after it must not have replaced
    // it with "small".
    QCOMPARE(contentOf(path("note~")), large);

    // Removed first, so that a backup found below could only come from the next saving.
    QFile::remove(path("note~"));
    note.setBackupFile(false);
    QVERIFY(note.saveNativeFormat(path("note")));
    QCOMPARE(files(), QStringList("note"));
}

void VyDocumentTest::thumbnail_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("password");
    QTest::addColumn<bool>("isThere");

    QTest::newRow("of a page") << "a" << "" << true;
    QTest::newRow("of nothing") << "" << "" << false;
    // A readable picture of the page would give away what the password hides.
    QTest::newRow("of what not everybody may see") << "a" << "secret" << false;
}

void VyDocumentTest::thumbnail()
{
    QFETCH(QString, text);
    QFETCH(QString, password);
    Note note;
    note.text = text;
    // The empty password of the first two rows means none at all.
    note.setPassword(password);
    QVERIFY2(note.saveNativeFormat(path("note")), qPrintable(note.errorMessage()));
    const std::unique_ptr<VyStore> store(VyStore::createStore(path("note"), VyStore::Read));
    // QTEST compares with the column of that name in the current row.
    QTEST(store->hasFile("Thumbnails/thumbnail.png"), "isThere");
}

void VyDocumentTest::password_data()
{
    QTest::addColumn<QByteArray>("type");

    QTest::newRow("document package") << QByteArray("application/vnd.oasis.opendocument.text");
    QTest::newRow("native package") << QByteArray("application/x-note");
}

void VyDocumentTest::password()
{
    QFETCH(QByteArray, type);
    const QString right = QString::fromUtf8("gr\xc3\xbcn");
    Note note(type);
    note.text = QString("secret").repeated(3);
    // Leaves both the file and its backup readable without a password, from before one is set.
    QVERIFY(note.saveNativeFormat(path("note")) && note.saveNativeFormat(path("note"))); // the second time with a backup
    note.setPassword(right);
    note.setUrl(QUrl::fromLocalFile(path("note")));
    QVERIFY2(note.saveNativeFormat(path("note")), qPrintable(note.errorMessage()));
    // The content must not go to a file before it is encrypted. Only the row for the document
    // package sets this flag, since the other does not pass through saveOdf.
    QVERIFY(!note.wasInAFile);
    note.setModified();
    note.setAutoSave(1);
    // Waits with the event loop running, which the autosave timer needs.
    QTRY_VERIFY(QFileInfo::exists(path(".note.autosave")));
    const QStringList written = files();
    for (const QString &file : written) {
        const std::unique_ptr<VyStore> store(VyStore::createStore(path(file), VyStore::Read));
        // Covers the file, the autosaved changes and whatever is left of the backup: none of them
        // may still open without the password. Only names ending in ".lock" are let through.
        QVERIFY2(store->needsPassword() || file.endsWith(".lock"), qPrintable(file));
    }

    // A wrong and an empty password are each followed by a new question, so three are asked in
    // total. Once the list is used up, the handler cancels.
    QStringList answers{"wrong", "", right}, asked;
    VyAsk::setHandler([&](const VyAsk::Question &question) {
        asked.append(question.text);
        return answers.isEmpty() ? VyAsk::Answer{VyAsk::Cancel, QString()} : VyAsk::Answer{VyAsk::Ok, answers.takeFirst()};
    });
    Note read(type);
    QVERIFY2(read.openFile(path("note")), qPrintable(read.errorMessage()));
    QCOMPARE(asked.size(), 3);
    // The question after a failed try is worded differently from the first and names the file.
    QVERIFY(asked.first() != asked.last() && asked.last().contains("note"));
    QCOMPARE(read.text, note.text);
    QCOMPARE(read.password(), right);
    // This document was never given a password by hand; it uses the one that opened it.
    QVERIFY(read.saveNativeFormat(path("copy")));
    QVERIFY(std::unique_ptr<VyStore>(VyStore::createStore(path("copy"), VyStore::Read))->needsPassword());

    Note givenUp(type);
    // No answers are left, so the first question is cancelled, and that is reported by a fixed
    // text in place of an ordinary message.
    QVERIFY(!givenUp.openFile(path("note")));
    QCOMPARE(givenUp.errorMessage(), QString("USER_CANCELED"));
    // The handler refers to local variables and must not outlive them.
    VyAsk::setHandler({});
}

void VyDocumentTest::autosavedChangesOfADocumentThatIsNewer()
{
    const QString autosaved = path(".note.autosave");
    Note note;
    note.text = "lost";
    // Plain saving under the autosave name stands in for what a dead program left behind.
    QVERIFY(note.saveNativeFormat(autosaved));
    note.text = "newer";
    // The document must get a later time than the autosaved file, or this would be the ordinary
    // case of newer changes.
    QTest::qWait(20);
    QVERIFY(note.saveNativeFormat(path("note")));

    const QByteArray lost = contentOf(autosaved);
    {
        Note unasked; // nobody is there to answer
        unasked.setAutoSave(1);
        QVERIFY(unasked.openUrl(QUrl::fromLocalFile(path("note"))));
        QCOMPARE(unasked.text, QString("newer"));
        // Reset so that the flag, once set again, can only come from an autosave after this point.
        unasked.wasAutosaving = false;
        unasked.setModified();
        QTRY_VERIFY(unasked.wasAutosaving);
        // Changes that nobody has decided about are not overwritten; this document's own autosave
        // has to go elsewhere.
        QCOMPARE(contentOf(autosaved), lost);
    }
    QString question;
    VyAsk::setHandler([&](const VyAsk::Question &asked) {
        question = asked.text;
        return VyAsk::Answer{VyAsk::Yes, QString()};
    });
    Note found;
    QVERIFY(found.openFile(path("note")));
    VyAsk::setHandler({});
    QCOMPARE(found.text, QString("lost"));
    // The text is recovered although the document is newer, but the question has to say so.
    QVERIFY2(question.contains("changed since"), qPrintable(question));
}

void VyDocumentTest::autosaveAndRecovery()
{
    const QString autosaved = path(".note.autosave");
    Note note;
    QVERIFY(note.saveNativeFormat(path("note")));
    note.setUrl(QUrl::fromLocalFile(path("note")));
    note.text = "unsaved";
    note.setModified();
    note.setAutoSave(1);
    QTRY_VERIFY(QFileInfo::exists(autosaved));
    // Stops the timer but leaves the file, which is read below.
    note.setAutoSave(0);
    QVERIFY(note.wasAutosaving);
    // Autosaving is no saving: the flag that saveOdf cleared has to be back.
    QVERIFY(note.isModified());
    // Neither the group nor others may read the unsaved text.
    QCOMPARE(QFile::permissions(autosaved) & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
    // Taken now because the proper saving that follows removes the file.
    const QByteArray rescued = contentOf(autosaved);
    QVERIFY(note.saveNativeFormat(path("note")));
    QVERIFY(!QFileInfo::exists(autosaved));

    // As after a crash: the file is there, and newer.
    QFile file(autosaved);
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write(rescued);
    file.flush(); // what is written later would set the time again
    // Ten seconds ahead, so that the file is newer than the document however coarse the file times
    // are.
    file.setFileTime(QDateTime::currentDateTime().addSecs(10), QFileDevice::FileModificationTime);
    file.close();
    note.text = "saved";
    // No comes first: declining has to leave the file in place, otherwise the second round would
    // have nothing to offer.
    for (const auto button : {VyAsk::No, VyAsk::Yes}) {
        VyAsk::setHandler([&](const VyAsk::Question &) { return VyAsk::Answer{button, QString()}; });
        Note next;
        QVERIFY(next.openFile(path("note")));
        // What was recovered is not in the document's own file yet, so it counts as a change.
        QCOMPARE(next.isModified(), button == VyAsk::Yes);
    }
    VyAsk::setHandler({});
    QVERIFY(!QFileInfo::exists(autosaved)); // it was opened and closed again
}

void VyDocumentTest::changesOfALivingProgramAreNotOffered()
{
    Note first;
    first.text = "saved";
    first.setUrl(QUrl::fromLocalFile(path("note")));
    QVERIFY(first.saveNativeFormat(path("note")));
    first.setAutoSave(1);
    first.text = "unsaved";
    QTest::qWait(20); // the file must be newer
    first.setModified();
    QTRY_VERIFY(QFileInfo::exists(path(".note.autosave")));

    int questions = 0;
    // The comma operator counts the question before it answers. A Yes would bring in the unsaved
    // text, so a wrong offer would also show in the text below.
    VyAsk::setHandler([&](const VyAsk::Question &) { return ++questions, VyAsk::Answer{VyAsk::Yes, QString()}; });
    {
        // A second document in the same process is enough, as the first one still holds its
        // autosave file.
        Note second;
        second.setAutoSave(1);
        QVERIFY(second.openUrl(QUrl::fromLocalFile(path("note"))));
        QCOMPARE(second.text, QString("saved"));
        second.wasAutosaving = false;
        second.setModified();
        QTRY_VERIFY(second.wasAutosaving);
        // Turning autosave off gives up the claim on the file, so that it appears among the lost
        // ones.
        second.setAutoSave(0);
        QCOMPARE(VyDocument::lostDocuments().size(), 1); // its own changes lie elsewhere
    }
    VyAsk::setHandler({});
    QCOMPARE(questions, 0);
    // Closing the second document must not take the first one's changes with it.
    QVERIFY(QFileInfo::exists(path(".note.autosave")));
}

void VyDocumentTest::copiesElsewhereAreNotSaved()
{
    Note note;
    note.setUrl(QUrl::fromLocalFile(path("note")));
    note.setAutoSave(1);
    note.setModified();
    QTRY_VERIFY(QFileInfo::exists(path(".note.autosave")));
    // Not the document's own address, so this is only a copy: the changes are still unsaved there
    // and the autosaved file stays.
    QVERIFY(note.saveNativeFormat(path("template")));
    QVERIFY(QFileInfo::exists(path(".note.autosave")));

    note.setUrl(QUrl::fromLocalFile(path("other")));
    // Now the target is the document's address. This saving counts, and the file autosaved under
    // the former name goes.
    QVERIFY(note.saveNativeFormat(path("other")));
    QVERIFY(!QFileInfo::exists(path(".note.autosave")));
}

void VyDocumentTest::lostDocument_data()
{
    QTest::addColumn<QString>("file");

    QTest::newRow("never saved") << QString();
    // Not even root can create files in /proc, so the changes cannot be kept beside the document.
    QTest::newRow("in a folder where nothing can be written") << "/proc/note";
}

void VyDocumentTest::lostDocument()
{
    QFETCH(QString, file);
    QString lost;
    {
        Note note;
        note.text = "never saved";
        note.setUrl(file.isEmpty() ? QUrl() : QUrl::fromLocalFile(file));
        note.setAutoSave(1);
        note.setModified();
        QTRY_VERIFY(note.wasAutosaving);
        QVERIFY(VyDocument::lostDocuments().isEmpty()); // this program lives
        note.setAutoSave(0);
        QCOMPARE(VyDocument::lostDocuments().size(), 1);
        lost = VyDocument::lostDocuments().first();
        // Closing the document removes its autosaved file. The copy survives, and its altered name
        // keeps it out of the list.
        QVERIFY(QFile::copy(lost, lost + "2"));
    }
    QVERIFY(VyDocument::lostDocuments().isEmpty());
    // Given its old name again, the file looks as if the program had died.
    QVERIFY(QFile::rename(lost + "2", lost));

    Note found;
    QVERIFY2(found.openLostDocument(lost), qPrintable(found.errorMessage()));
    QCOMPARE(found.text, QString("never saved"));
    QVERIFY(found.isModified());
    // Holds for both rows: even the document that had an address comes back without one.
    QVERIFY(found.url().isEmpty());
    // The opened document has claimed the file, so it is not offered a second time.
    QVERIFY(VyDocument::lostDocuments().isEmpty());
    found.setUrl(QUrl::fromLocalFile(path("note")));
    QVERIFY(found.saveNativeFormat(path("note")));
    // Once the document has a file of its own, the autosaved one is no longer needed.
    QVERIFY(!QFileInfo::exists(lost));
}

QTEST_MAIN(VyDocumentTest)
#include "VyDocumentTest.moc"
