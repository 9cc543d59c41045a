// SPDX-License-Identifier: LGPL-2.0-or-later
#include <QProcess>
#include <QtTest>
#include <VyStore.h>

/// Runs the program as it lies in the build tree, with an empty home and no session bus.
class OrvantaConvertTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void init();
    void success_data();
    void success();
    void failure_data();
    void failure();
    void wrongCommandLine();
    void fullDisk();
    void stoppedByTheUser();
    void inputIsOutput();
    void outputIsALink();
    void outputThatIsNoFile();
    void oldOutputKeepsItsPermissions();
    void companionsComeBackAfterAFailure();
    void spreadsheetKeepsItsDrawings();

private:
    // The status is the exit code, or -1 if the program was ended by a signal.
    struct Result {
        int status;
        QString message;
    };
    Result run(const QStringList &arguments, const QString &shellPrefix = QString());
    void write(const QString &name, const QByteArray &data);
    QByteArray read(const QString &name);
    QStringList files() const
    {
        // Hidden files are listed too, so a temporary file left behind shows up. The list is
        // sorted by name, which lets tests compare it with a fixed one.
        return QDir(m_folder->path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
    }

    std::unique_ptr<QTemporaryDir> m_folder;
    QTemporaryDir m_home;
};

// Called by QTest before each test function and each data row. The new folder replaces the last
// one, which is deleted with its contents; m_home stays the same throughout.
void OrvantaConvertTest::init()
{
    m_folder = std::make_unique<QTemporaryDir>();
}

void OrvantaConvertTest::write(const QString &name, const QByteArray &data)
{
    QFile file(m_folder->filePath(name));
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write(data);
}

// A file that can't be opened reads like an empty one, so files() must tell whether it exists.
QByteArray OrvantaConvertTest::read(const QString &name)
{
    QFile file(m_folder->filePath(name));
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

OrvantaConvertTest::Result OrvantaConvertTest::run(const QStringList &arguments, const QString &shellPrefix)
{
    const QString programs = QCoreApplication::applicationDirPath();
    // Built from nothing, so that no setting of the caller reaches the program.
    QProcessEnvironment environment;
    environment.insert("HOME", m_home.path());
    environment.insert("PATH", "/usr/bin:/bin");
    // Keeps the messages untranslated, as the tests compare them word for word.
    environment.insert("LC_ALL", "C");
    environment.insert("DBUS_SESSION_BUS_ADDRESS", "disabled:");
    environment.insert("ORVANTA_PLUGIN_PATH", programs + "/testplugins");

    QProcess process;
    process.setProcessEnvironment(environment);
    process.setWorkingDirectory(m_folder->path());
    // The shell gets the program as $0 and the arguments as $@, so blanks in names need no
    // quoting. A prefix can set limits first. exec then puts the program in the shell's place, and
    // its exit or death by a signal is seen directly.
    process.start(
        "sh", QStringList{"-c", shellPrefix + "exec \"$0\" \"$@\"", programs + "/orvantaconvert"} + arguments);
    process.waitForFinished();
    return {process.exitStatus() == QProcess::NormalExit ? process.exitCode() : -1,
            QString::fromUtf8(process.readAllStandardError())};
}

void OrvantaConvertTest::success_data()
{
    QTest::addColumn<QString>("input");
    // The contents of the input file, which are the orders ObedientFilter carries out.
    QTest::addColumn<QByteArray>("orders");
    QTest::addColumn<QStringList>("options");
    QTest::addColumn<QString>("output");
    QTest::addColumn<QStringList>("created");

    QTest::newRow("types from the names, by their aliases")
        << "a.wpd" << QByteArray("write new") << QStringList() << "a.html" << QStringList{"a.html"};
    QTest::newRow("a text that isn't of the program its name tells")
        << "a.doc" << QByteArray("write new") << QStringList() << "a.html" << QStringList{"a.html"};
    // The names have no suffix, so the types can come only from the options. Their spelling
    // differs from the one the filter insists on.
    QTest::newRow("types as told, in other capitals")
        << "a" << QByteArray("write new") << QStringList{"--from", "application/X-WordPerfect", "--to", "text/html"}
        << "b" << QStringList{"b"};
    QTest::newRow("what the filter puts beside comes along")
        << "a.wpd" << QByteArray("write new\nwrite-beside a-1.png") << QStringList() << "a.html"
        << QStringList{"a-1.png", "a.html"};
    QTest::newRow("names of any letters and blanks")
        << "ä b.wpd" << QByteArray("write new") << QStringList() << "日 本.html" << QStringList{"日 本.html"};
}

void OrvantaConvertTest::success()
{
    QFETCH(QString, input);
    QFETCH(QByteArray, orders);
    QFETCH(QStringList, options);
    QFETCH(QString, output);
    QFETCH(QStringList, created);

    write(input, orders);
    const Result result = run(options + QStringList{input, output});
    QCOMPARE(result.message, QString());
    QCOMPARE(result.status, 0);
    QCOMPARE(read(output), QByteArray("new"));
    // Compared as sets, since the input is simply put at the end. Anything left over beside the
    // result fails the row.
    QCOMPARE(files().toSet(), (created + QStringList{input}).toSet());
}

void OrvantaConvertTest::failure_data()
{
    QTest::addColumn<QString>("input");
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<int>("status");
    QTest::addColumn<QString>("message");

    QTest::newRow("message of the filter") << "a.wpd" << QByteArray("say It is\nend 11") << 11 << "It is";
    QTest::newRow("message by status") << "a.wpd" << QByteArray("end 17") << 17
                                       << "The file is protected by a password.";
    QTest::newRow("unknown status passes through") << "a.wpd" << QByteArray("end 42") << 42 << "The conversion failed.";
    // Neither the half-written result nor its companion may be left in the folder.
    QTest::newRow("partial output of a failed filter")
        << "a.wpd" << QByteArray("write half\nwrite-beside a.png\nend 3") << 3 << "The result cannot be written.";
    QTest::newRow("exception") << "a.wpd" << QByteArray("write half\nthrow") << 1
                               << "The conversion failed: the roof is on fire";
    // The filter reports success but has written nothing, which must not pass as a conversion.
    QTest::newRow("success without a result") << "a.wpd" << QByteArray("end 0") << 3 << "The result cannot be written.";
    QTest::newRow("unknown type") << "a.xyz" << QByteArray("\1\2\3") << 10
                                  << "There is no filter from application/octet-stream to text/html.";
    // The contents count for more than the name here: the beginning of a PDF outweighs .wpd.
    QTest::newRow("wrong name") << "a.wpd" << QByteArray("%PDF-1.4") << 10
                                << "There is no filter from application/pdf to text/html.";
    QTest::newRow("missing file") << "" << QByteArray() << 4 << "There is no such file.";
}

// Each failure has to leave the folder as it was. An old result lies there beforehand, so the test
// sees both that it keeps its contents and that nothing is added. An empty input name stands for a
// file that is never written.
void OrvantaConvertTest::failure()
{
    QFETCH(QString, input);
    QFETCH(QByteArray, content);
    QFETCH(int, status);
    QFETCH(QString, message);

    if (input.isEmpty())
        input = "missing.wpd";
    else
        write(input, content);
    write("out.html", "old");
    const QStringList before = files();
    const Result result = run({input, "out.html"});
    QCOMPARE(result.message, "orvantaconvert: " + input + ": " + message + '\n');
    QCOMPARE(result.status, status);
    QCOMPARE(read("out.html"), QByteArray("old"));
    QCOMPARE(files(), before);
}

void OrvantaConvertTest::wrongCommandLine()
{
    for (const QStringList &arguments : {QStringList(), QStringList{"one"}, QStringList{"--unknown", "a", "b"}}) {
        const Result result = run(arguments);
        QCOMPARE(result.status, 64);
        // One line break means one line of message, with no help text after it.
        QCOMPARE(result.message.count('\n'), 1);
    }
}

void OrvantaConvertTest::fullDisk()
{
    write("a.wpd", "fill 1000000");
    write("out.html", "old");
    // The limit of 100 blocks is far below the 1000000 bytes the filter writes. Going past it
    // normally kills a process by SIGXFSZ; the trap makes it ignored, which lasts through exec, so
    // the write fails with an error as on a full disk.
    const Result result = run({"a.wpd", "out.html"}, "trap '' XFSZ; ulimit -f 100; ");
    QCOMPARE(result.message, QString("orvantaconvert: a.wpd: The result cannot be written.\n"));
    QCOMPARE(result.status, 3);
    QCOMPARE(read("out.html"), QByteArray("old"));
    QCOMPARE(files(), QStringList({"a.wpd", "out.html"}));
}

// The half result and the companion exist when the signal comes. They must be gone when the
// program has ended, and it must still die by the signal rather than exit with a code.
void OrvantaConvertTest::stoppedByTheUser()
{
    write("a.wpd", "write half\nwrite-beside a.png\nstop");
    write("out.html", "old");
    QCOMPARE(run({"a.wpd", "out.html"}).status, -1); // killed by the signal
    QCOMPARE(read("out.html"), QByteArray("old"));
    QCOMPARE(files(), QStringList({"a.wpd", "out.html"}));
}

void OrvantaConvertTest::inputIsOutput()
{
    write("a.wpd", "write new");
    QVERIFY(QFile::link("a.wpd", m_folder->filePath("link.wpd")));
    // The link leads back to the input, which must survive. The type is told because the suffix
    // .wpd would not give HTML.
    const Result result = run({"--to", "text/html", "a.wpd", "link.wpd"});
    QCOMPARE(result.status, 1);
    QCOMPARE(read("a.wpd"), QByteArray("write new"));
}

// out.html leads to next.html and that to there.html. The result must appear at the end of the
// chain, with the link still a link and not replaced by a file.
void OrvantaConvertTest::outputIsALink()
{
    write("a.wpd", "write new");
    QVERIFY(QFile::link("next.html", m_folder->filePath("out.html")));
    QVERIFY(QFile::link("there.html", m_folder->filePath("next.html"))); // which isn't there yet
    QCOMPARE(run({"a.wpd", "out.html"}).status, 0);
    QCOMPARE(read("there.html"), QByteArray("new"));
    QVERIFY(QFileInfo(m_folder->filePath("out.html")).isSymLink());
}

void OrvantaConvertTest::outputThatIsNoFile()
{
    write("a.wpd", "write new");
    QVERIFY(QDir(m_folder->path()).mkdir("out.html"));
    QCOMPARE(run({"a.wpd", "out.html"}).status, 4);
    // A folder that doesn't exist isn't made for the result; the list at the end would show it.
    QCOMPARE(run({"a.wpd", "missing/out.html"}).status, 4);
    QCOMPARE(run({"out.html", "new.html"}).message, QString("orvantaconvert: out.html: This is a folder.\n"));
    QCOMPARE(files(), QStringList({"a.wpd", "out.html"}));
}

void OrvantaConvertTest::oldOutputKeepsItsPermissions()
{
    write("a.wpd", "write new");
    write("out.html", "old");
    const auto owner = QFile::ReadOwner | QFile::WriteOwner;
    QVERIFY(QFile::setPermissions(m_folder->filePath("out.html"), owner));
    QCOMPARE(run({"a.wpd", "out.html"}).status, 0);
    // A newly made file gets its permissions from the umask, often readable by others. The result
    // must not become more open than the file it replaces.
    QCOMPARE(QFile::permissions(m_folder->filePath("out.html")) & (QFile::ReadGroup | QFile::ReadOther),
             QFile::Permissions());
}

// The result and three companions are made, but b.png can't be put in place because a folder has
// that name. What was already done must be taken back: a.png has its old contents again, and
// neither a.html nor c.png is left.
void OrvantaConvertTest::companionsComeBackAfterAFailure()
{
    write("a.wpd", "write new\nwrite-beside a.png\nwrite-beside b.png\nwrite-beside c.png");
    write("a.png", "old");
    QVERIFY(QDir(m_folder->path()).mkdir("b.png")); // which no file can replace
    QCOMPARE(run({"a.wpd", "a.html"}).status, 3);
    QCOMPARE(read("a.png"), QByteArray("old"));
    QCOMPARE(files(), QStringList({"a.png", "a.wpd", "b.png"}));
}

void OrvantaConvertTest::spreadsheetKeepsItsDrawings()
{
    // O: is short for the common beginning of the namespaces and is replaced at the end:
    // 'O:table:1.0' becomes 'urn:oasis:names:tc:opendocument:xmlns:table:1.0'.
    const QByteArray namespaces = QByteArray(" xmlns:office='O:office:1.0' xmlns:table='O:table:1.0' xmlns:draw='O:drawing:1.0'"
                                             " xmlns:svg='O:svg-compatible:1.0' xmlns:style='O:style:1.0'"
                                             " xmlns:xlink='http://www.w3.org/1999/xlink'")
                                      .replace("O:", "urn:oasis:names:tc:opendocument:xmlns:");
    const QByteArray place = " svg:x='1cm' svg:y='1cm' svg:width='2cm' svg:height='2cm'";
    const QMap<QString, QByteArray> parts{
        {"styles.xml",
         "<office:document-styles" + namespaces
             + "><office:styles><draw:gradient draw:name='Blue' draw:style='linear' draw:start-color='#0000ff'/>"
               "</office:styles></office:document-styles>"},
        {"content.xml",
         "<office:document-content" + namespaces
             + "><office:automatic-styles><style:style style:name='gr1' style:family='graphic'>"
               "<style:graphic-properties draw:fill='gradient' draw:fill-gradient-name='Blue'/></style:style>"
               "</office:automatic-styles><office:body><office:spreadsheet><table:table table:name='One'>"
               "<table:shapes><draw:g draw:style-name='gr1'><draw:rect draw:style-name='gr1'"
             + place + "/><draw:ellipse" + place
             + "/></draw:g></table:shapes><table:table-row><table:table-cell><draw:frame" + place
             + "><draw:image xlink:href='Pictures/a.png'/></draw:frame></table:table-cell><table:table-cell>"
               "<draw:a xlink:href='https://example.org/'><draw:frame"
             + place
             + "><draw:object xlink:href='./Object 1'/></draw:frame></draw:a></table:table-cell></table:table-row>"
               "</table:table></office:spreadsheet></office:body></office:document-content>"},
        {"Pictures/a.png", "picture"},
        {"Object 1/content.xml", "<chart/>"},
        {"Object 1/styles.xml", "<styles/>"},
    };
    std::unique_ptr<VyStore> store(VyStore::createStore(m_folder->filePath("a.ods"), VyStore::Write,
                                                        "application/vnd.oasis.opendocument.spreadsheet"));
    for (auto part = parts.cbegin(); part != parts.cend(); ++part)
        QVERIFY(store->addDataToFile(part.value(), part.key()));
    // The store has to be finished before the program can read it as a whole file.
    QVERIFY(store->finalize());

    // Gives the files of the converted document by name. A failed conversion gives an empty map,
    // so the comparisons below fail.
    const auto convert = [this](const QString &from, const QString &to) {
        const Result result = run({from, to});
        QMap<QString, QByteArray> files;
        const std::unique_ptr<VyStore> made(VyStore::createStore(m_folder->filePath(to), VyStore::Read));
        const QStringList names = result.status == 0 ? made->fileNames() : QStringList();
        // files[name] makes the entry, and extractFile() fills it through the reference.
        for (const QString &name : names)
            made->extractFile(name, files[name]);
        return files;
    };
    const auto once = convert("a.ods", "b.ods");
    // The blank after each name matters: without it "<draw:g" would also be found in
    // "<draw:gradient".
    for (const char *element : {"<draw:g ", "<draw:rect ", "<draw:ellipse ", "<draw:image ", "<draw:a ", "<draw:object "})
        QVERIFY2(once["content.xml"].contains(element), element);
    QVERIFY(once["styles.xml"].contains("<draw:gradient "));
    for (const char *file : {"Pictures/a.png", "Object 1/content.xml", "Object 1/styles.xml"})
        QCOMPARE(once[file], parts[file]);
    // A second conversion must change nothing more, in any file of the document. This catches
    // losses and additions that grow with each saving.
    QCOMPARE(convert("b.ods", "c.ods"), once);
}

QTEST_GUILESS_MAIN(OrvantaConvertTest)
#include "OrvantaConvertTest.moc"
