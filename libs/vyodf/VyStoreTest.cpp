// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOdfWriteStore.h"
#include "VyStore.h"
#include "VyStoreDevice.h"
#include "VyXmlWriter.h"

#include <QBuffer>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QtEndian>
#include <QtTest>

#include <memory>
#include <zlib.h>

namespace
{
using Store = std::unique_ptr<VyStore>;

/// A zip made byte by byte, as other programs make them.
class ForeignZip
{
public:
    // SizeBehindData leaves checksum and sizes zero in the local header and puts them after the
    // data. LongSizes fills the 32-bit size fields with 0xffffffff and carries the real sizes as
    // 64-bit numbers in an extra field.
    enum Form {
        Plain,
        SizeBehindData,
        LongSizes,
    };

    // Appends the entry to m_bytes and its directory record to m_directory in one go, so that both
    // describe the same bytes. The data is stored uncompressed, which is why one size serves for
    // the packed and the unpacked length.
    void add(const QByteArray &name, const QByteArray &data, Form form = Plain)
    {
        // Taken before anything is appended, because the directory has to point at the start of
        // the local header.
        const quint32 offset = quint32(m_bytes.size());
        const quint32 crc = quint32(crc32(0, reinterpret_cast<const Bytef *>(data.constData()), uInt(data.size())));
        const quint32 size = quint32(data.size());
        // Bit 0x800 says that the name is UTF-8, bit 8 that checksum and sizes follow the data.
        const quint16 flags = 0x800 | (form == SizeBehindData ? 8 : 0);
        const quint32 shortSize = form == LongSizes ? 0xffffffff : size;
        // Field number 1 with 16 bytes of content: the unpacked and the packed size. With its own
        // four bytes of heading the field takes 20 bytes.
        const QByteArray extra = form == LongSizes ? number<quint16>(1) + number<quint16>(16) + number<quint64>(size) + number<quint64>(size) : QByteArray();
        // These ten bytes are the same in the local header and in the directory. Method 0 means
        // stored. The last number holds time and date, low half first: time 0 and date 0x21, which
        // is month 1 and day 1 of the year 1980.
        const QByteArray versionAndMethod = number<quint16>(form == LongSizes ? 45 : 20) + number<quint16>(flags) + number<quint16>(0) + number<quint32>(0x21 << 16);

        m_bytes += "PK\x03\x04" + versionAndMethod;
        // The twelve zeros take the place of the checksum and the two sizes, four bytes each, so
        // the header keeps its length.
        m_bytes += form == SizeBehindData ? QByteArray(12, 0) : number(crc) + number(shortSize) + number(shortSize);
        m_bytes += number<quint16>(name.size()) + number<quint16>(extra.size()) + name + extra + data;
        if (form == SizeBehindData)
            m_bytes += "PK\x07\x08" + number(crc) + number(size) + number(size);

        // The directory has the true checksum in each form, and the true sizes too except for
        // LongSizes, where they stand in the extra field. The ten zeros are comment length, disk
        // number and the two attribute fields.
        m_directory += "PK\x01\x02" + number<quint16>(45) + versionAndMethod + number(crc) + number(shortSize) + number(shortSize)
            + number<quint16>(name.size()) + number<quint16>(extra.size()) + QByteArray(10, 0) + number(offset) + name + extra;
        ++m_count;
    }

    // Joins entries, directory and the closing record. The directory starts right behind the
    // entries, so the length of m_bytes is also its offset. It can be called at any time, as it
    // changes nothing.
    QByteArray bytes() const
    {
        return m_bytes + m_directory + "PK\x05\x06" + QByteArray(4, 0) + number<quint16>(m_count) + number<quint16>(m_count)
            + number<quint32>(m_directory.size()) + number<quint32>(m_bytes.size()) + QByteArray(2, 0);
    }

private:
    // The type decides how many bytes are written. A caller has to name it where the argument is
    // an int but the field has two bytes, as with name.size().
    template<class T>
    static QByteArray number(T value)
    {
        value = qToLittleEndian(value);
        return QByteArray(reinterpret_cast<const char *>(&value), sizeof value);
    }

    QByteArray m_bytes;
    QByteArray m_directory;
    int m_count = 0;
};

// The date in the headers is fixed, so equal arguments give equal bytes. foreignPackage relies on
// that when it builds the inner zip a second time to compare.
QByteArray smallZip(const QByteArray &name, const QByteArray &data)
{
    ForeignZip zip;
    zip.add(name, data);
    return zip.bytes();
}

// A file that cannot be opened reads as empty, so a comparison with expected content fails for a
// missing file too.
QByteArray contentOf(const QString &path)
{
    QFile file(path);
    file.open(QIODevice::ReadOnly);
    return file.readAll();
}

/// A disk with room for so many bytes.
class SmallDisk : public QBuffer
{
public:
    explicit SmallDisk(qint64 room)
        : m_room(room)
    {
    }

protected:
    // Takes a block whole or not at all. With room for 10 bytes and the position at 8, two bytes
    // fit and three are refused. Since the position counts and not the sum of all writes, going
    // back to overwrite earlier bytes costs no room.
    qint64 writeData(const char *data, qint64 size) override
    {
        if (pos() + size <= m_room)
            return QBuffer::writeData(data, size);
        setErrorString("No space left on device");
        return -1;
    }

private:
    qint64 m_room;
};
}

// Qt Test runs the private slots as tests. A slot whose name ends in _data fills the table for the
// slot without that ending, which then runs once for each row.
class VyStoreTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // The limits are static and so outlive the stores of a test. Qt Test calls this after each
    // test function, which keeps the small limits of one test from reaching the next.
    void cleanup() { VyStore::setLimits(); }
    void writeAndRead();
    void formOfThePackage();
    void foreignPackage();
    void damagedPackage_data();
    void damagedPackage();
    void damagedEntry();
    void limits();
    void names_data();
    void names();
    void directories();
    void oneEntryAtATime();
    void oldFileStaysUntilFinalize();
    void fullDisk_data();
    void fullDisk();
    void overABuffer();
    void deviceServesLaterEntries();
    void folder();
    void contentWrittenInTwoParts_data();
    void contentWrittenInTwoParts();
    void encryptedEntriesComeBack();
    void encryptedElsewhere_data();
    void encryptedElsewhere();
    void damageIsNoWrongPassword();
};

// Writes a package to disk and reads it back with a second store. The writing store lives in a
// block of its own, so it is gone before the reading one opens the file.
void VyStoreTest::writeAndRead()
{
    QTemporaryDir folder;
    const QString path = folder.filePath("a.zip");
    // Ten digits 100000 times make a million bytes.
    const QByteArray large = QByteArray("0123456789").repeated(100000);
    const QString umlauts = QString::fromUtf8("Bilder/\xc3\xa4\xc3\xb6.png");
    {
        const Store store(VyStore::createStore(path, VyStore::Write, "application/x-test"));
        QVERIFY(store->addDataToFile(large, "large"));
        QVERIFY(store->addDataToFile("", "empty"));
        QVERIFY(store->addDataToFile("u", umlauts));
        QVERIFY(store->hasFile("empty"));
        QVERIFY2(store->finalize(), qPrintable(store->errorString()));
    }
    const Store store(VyStore::createStore(path, VyStore::Read));
    QVERIFY2(!store->bad(), qPrintable(store->errorString()));
    // The names come in the order of writing. The type given to createStore has become the first
    // entry, mimetype, without being added here.
    QCOMPARE(store->fileNames(), QStringList({"mimetype", "large", "empty", umlauts}));
    QByteArray data;
    QVERIFY(store->extractFile("large", data));
    QCOMPARE(data, large);
    // Names are found without regard to case. The variable still holds the million bytes of the
    // entry before, so this also shows that an empty entry replaces old content.
    QVERIFY(store->extractFile("EMPTY", data));
    QVERIFY(data.isEmpty());
    // The second argument is a path here, so the entry goes to a file instead of into memory.
    QVERIFY(store->extractFile(umlauts, folder.filePath("u")));
    QCOMPARE(contentOf(folder.filePath("u")), QByteArray("u"));
    QVERIFY(!store->open("absent"));
    QVERIFY(store->errorString().contains("absent"));
}

// Checks bytes at fixed places, because programs recognise such a package by its first entry
// without reading the directory.
void VyStoreTest::formOfThePackage()
{
    QTemporaryDir folder;
    const QString path = folder.filePath("a.epub");
    const Store store(VyStore::createStore(path, VyStore::Write, "application/epub+zip"));
    QVERIFY(store->addDataToFile(QByteArray(1000, 'a'), "a"));
    QVERIFY(store->finalize());
    const QByteArray bytes = contentOf(path);
    // A local header has 30 bytes. The 8 letters of the name and the 20 of the type follow
    // directly, so there is no extra field between them.
    QCOMPARE(bytes.mid(30, 28), QByteArray("mimetypeapplication/epub+zip"));
    // The length is given because the array would otherwise end before the zero byte.
    QCOMPARE(bytes.mid(4, 2), QByteArray("\x0a\x00", 2)); // the version that readers need
    QCOMPARE(bytes.mid(6, 4), QByteArray(4, 0)); // no flags, not compressed
    // A second opinion from another program, left out where it is not installed. With -t it
    // unpacks in memory and compares the checksums, and exit code 0 means that it found nothing
    // wrong.
    const QString unzip = QStandardPaths::findExecutable("unzip");
    if (!unzip.isEmpty())
        QCOMPARE(QProcess::execute(unzip, {"-tqq", path}), 0);
}

void VyStoreTest::foreignPackage()
{
    ForeignZip zip;
    // The inner zip lies uncompressed in the outer one and has headers and a content.xml of its
    // own. Its size is zero in the local header, so a reader that walks from header to header
    // could land in the inner package. The directory is what leads past it.
    zip.add("embedded.xlsx", smallZip("content.xml", "inner"), ForeignZip::SizeBehindData);
    zip.add("content.xml", "outer", ForeignZip::LongSizes);
    zip.add("\xc3\xa4.png", "umlaut");
    zip.add("../x", "outside");
    zip.add("..\\y", "outside");
    // Found below as folder/b.png: the slash in front is dropped and the backslash counts as a
    // separator.
    zip.add("/folder\\b.png", "backslash");
    QBuffer buffer;
    buffer.setData(zip.bytes());
    const Store store(VyStore::createStore(&buffer, VyStore::Read));
    QVERIFY2(!store->bad(), qPrintable(store->errorString()));
    QByteArray data;
    QVERIFY2(store->extractFile("content.xml", data), qPrintable(store->errorString()));
    QCOMPARE(data, QByteArray("outer"));
    QVERIFY(store->extractFile("embedded.xlsx", data));
    QCOMPARE(data, smallZip("content.xml", "inner"));
    // The character 0xe4 is what the two UTF-8 bytes c3 a4 in the stored name stand for.
    QVERIFY(store->extractFile(QString(QChar(0xe4)) + ".png", data));
    QCOMPARE(data, QByteArray("umlaut"));
    QVERIFY(store->extractFile("folder/b.png", data));
    QCOMPARE(data, QByteArray("backslash"));
    // Six entries were added. The two that lead out of the package, one with a slash and one with
    // a backslash, are not listed.
    QCOMPARE(store->fileNames().size(), 4);
    QVERIFY(!store->open("../x"));
}

void VyStoreTest::damagedPackage_data()
{
    QTest::addColumn<QByteArray>("bytes");
    // The sizes matter for the cuts below: 1031 bytes of entry, 47 of directory and 22 of closing
    // record make 1100.
    const QByteArray whole = smallZip("a", QByteArray(1000, 'a'));
    QTest::newRow("empty") << QByteArray();
    QTest::newRow("no zip") << QByteArray(100000, 'x');
    // Keeps 550 bytes, which end in the middle of the data.
    QTest::newRow("cut off") << whole.left(whole.size() / 2);
    // Takes away the closing record of 22 bytes and the last 8 of the directory.
    QTest::newRow("directory cut off") << whole.left(whole.size() - 30);
    // The replacement is as long as the signature, so the closing record still points to the right
    // place and still promises one entry. The copy is needed because replace works in place.
    QTest::newRow("directory without entries") << QByteArray(whole).replace("PK\x01\x02", "QQQQ");
}

// A package that cannot be read gives a store that is bad and says why. The store itself still
// exists and has to answer questions, with no.
void VyStoreTest::damagedPackage()
{
    QFETCH(QByteArray, bytes);
    QBuffer buffer;
    buffer.setData(bytes);
    const Store store(VyStore::createStore(&buffer, VyStore::Read));
    QVERIFY(store->bad());
    QVERIFY(!store->errorString().isEmpty());
    QVERIFY(!store->open("a"));
    QVERIFY(!store->hasFile("a"));
}

void VyStoreTest::damagedEntry()
{
    QBuffer buffer;
    // One changed letter of the same length leaves all sizes and offsets right, so the checksum is
    // the one thing that no longer fits.
    buffer.setData(smallZip("a", "content").replace("content", "contemt"));
    const Store store(VyStore::createStore(&buffer, VyStore::Read));
    QByteArray data;
    QVERIFY(!store->extractFile("a", data));
    // A failed extraction hands out nothing, not even the bytes that could be read.
    QVERIFY(data.isEmpty());
    QVERIFY(store->errorString().contains("damaged"));
    QVERIFY(store->open("a"));
    // Who reads piece by piece does get the seven bytes. The checksum can be judged after the last
    // of them, so the damage shows when the entry is closed, and the result of close has to be
    // looked at.
    QCOMPARE(store->read(100).size(), 7);
    QVERIFY(!store->close());
}

// Tries the three limits one after the other on the same package. The limits are set before each
// store is made.
void VyStoreTest::limits()
{
    QBuffer buffer;
    {
        const Store store(VyStore::createStore(&buffer, VyStore::Write));
        // 50 << 20 is 50 MiB, which lies between the limits of 40 and 60 MiB used below.
        QVERIFY(store->addDataToFile(QByteArray(50 << 20, 0), "zeros"));
        QVERIFY(store->addDataToFile(QByteArray(100, 0), "few"));
        QVERIFY(store->finalize());
    }
    // The package is smaller than 1 MiB, so a limit that is hit below must have counted unpacked
    // bytes.
    QVERIFY(buffer.size() < 1 << 20);
    QByteArray data;
    {
        // The first limit is for a single entry. It refuses the large one and leaves the rest of
        // the package usable.
        VyStore::setLimits(40 << 20);
        const Store store(VyStore::createStore(&buffer, VyStore::Read));
        QVERIFY(!store->open("zeros"));
        QVERIFY(store->errorString().contains("too large"));
        QVERIFY(store->extractFile("few", data));
    }
    {
        // The second limit is for all entries together. Each of them is below 60 MiB, but the sum
        // is above 40, so the whole store is bad from the start.
        VyStore::setLimits(60 << 20, 40 << 20);
        const Store store(VyStore::createStore(&buffer, VyStore::Read));
        QVERIFY(store->bad());
    }
    // The third limit holds for extraction into memory. The same entry can still go to a file,
    // since it fits the other two.
    VyStore::setLimits(60 << 20, 60 << 20, 1 << 20);
    const Store store(VyStore::createStore(&buffer, VyStore::Read));
    QVERIFY(!store->extractFile("zeros", data));
    QVERIFY(store->errorString().contains("too large"));
    QTemporaryDir folder;
    QVERIFY(store->extractFile("zeros", folder.filePath("zeros")));
}

// The names are used from within the directory "in", so a relative one gets that in front and one
// with a leading slash does not.
void VyStoreTest::names_data()
{
    QTest::addColumn<QString>("name");
    QTest::addColumn<QString>("stored"); // empty: refused
    QTest::newRow("relative") << "a/b" << "in/a/b";
    QTest::newRow("absolute") << "/a" << "a";
    QTest::newRow("with a dot") << "./a" << "in/a";
    QTest::newRow("main document") << "/root" << "maindoc.xml";
    // Two dots lead upwards when they are a whole part of the path, not inside a name.
    QTest::newRow("dots in a name") << "a..b" << "in/a..b";
    QTest::newRow("out of the package") << "../x" << "";
    // The first step up leaves a and reaches the top, the second would leave the package.
    QTest::newRow("out of a folder") << "/a/../../x" << "";
    QTest::newRow("empty") << "" << "";
    QTest::newRow("only slashes") << "//" << "";
    QTest::newRow("control character") << "a\nb" << "";
}

// What is stored and what is refused have to agree in addDataToFile, hasFile and fileNames, so all
// three are asked about the same name.
void VyStoreTest::names()
{
    QFETCH(QString, name);
    QFETCH(QString, stored);
    QBuffer buffer;
    const Store store(VyStore::createStore(&buffer, VyStore::Write));
    QVERIFY(store->enterDirectory("in"));
    QCOMPARE(store->addDataToFile("x", name), !stored.isEmpty());
    QCOMPARE(store->hasFile(name), !stored.isEmpty());
    // The store was made without a type, so no mimetype entry appears in the list.
    QCOMPARE(store->fileNames("/"), stored.isEmpty() ? QStringList() : QStringList(stored));
    // A refused name does not spoil the package.
    QVERIFY(store->finalize());
}

// The zip has no entries for the directories themselves; a and a/b exist through the path of
// a/b/c. Two entries end in c, which shows whether a name is looked up in the current directory.
void VyStoreTest::directories()
{
    ForeignZip zip;
    zip.add("a/b/c", "1");
    zip.add("c", "2");
    QBuffer buffer;
    buffer.setData(zip.bytes());
    const Store store(VyStore::createStore(&buffer, VyStore::Read));
    QVERIFY(!store->enterDirectory("absent"));
    QVERIFY(store->enterDirectory("a"));
    // Remembers a/, to which popDirectory returns below although b was entered meanwhile.
    store->pushDirectory();
    QVERIFY(store->enterDirectory("b"));
    QCOMPARE(store->currentPath(), QString("a/b/"));
    QByteArray data;
    QVERIFY(store->extractFile("c", data));
    QCOMPARE(data, QByteArray("1"));
    QVERIFY(store->popDirectory());
    QCOMPARE(store->currentPath(), QString("a/"));
    // The list is limited to the current directory but has full paths. The c at the top is missing
    // from it.
    QCOMPARE(store->fileNames(), QStringList("a/b/c"));
    QVERIFY(store->leaveDirectory());
    // Already at the top, and the one remembered directory is used up.
    QVERIFY(!store->leaveDirectory());
    QVERIFY(!store->popDirectory());
}

// A refused open must leave the entry that is being written alone, so closing a still works after
// the attempt to open b.
void VyStoreTest::oneEntryAtATime()
{
    QBuffer buffer;
    const Store store(VyStore::createStore(&buffer, VyStore::Write));
    QVERIFY(store->open("a"));
    QVERIFY(!store->open("b"));
    QVERIFY(store->close());
    // A name can be used once in a package. The b that was refused above was not used up and can
    // be opened now.
    QVERIFY(!store->open("a"));
    QVERIFY(store->open("b"));
    // b is still open here, and finalize copes with that.
    QVERIFY(store->finalize());
}

void VyStoreTest::oldFileStaysUntilFinalize()
{
    QTemporaryDir folder;
    const QString path = folder.filePath("a.zip");
    // The first failure ends the chain. The store is destroyed on return, so the file is complete
    // when the caller looks at it.
    const auto write = [&](const QByteArray &data, const char *other) {
        const Store store(VyStore::createStore(path, VyStore::Write));
        return store->addDataToFile(data, "a") && store->addDataToFile("x", other) && store->finalize();
    };
    QVERIFY(write("first", "kept"));
    const QByteArray before = contentOf(path);
    {
        // Has to be announced before the warning comes, which is at the end of this block when the
        // store is destroyed. The test also fails if the warning does not come.
        QTest::ignoreMessage(QtWarningMsg, "VyStore: the package was not finalized and is thrown away");
        const Store abandoned(VyStore::createStore(path, VyStore::Write));
        QVERIFY(abandoned->addDataToFile("second", "a"));
    }
    QCOMPARE(contentOf(path), before);
    // No temporary file is left next to the old package either.
    QCOMPARE(QDir(folder.path()).entryList(QDir::Files), QStringList("a.zip"));

    // Entries come out of the file that is being replaced.
    const Store store(VyStore::createStore(path, VyStore::Write));
    // Opened after the store that will replace it, and still finds the old content, because
    // writing does not touch the path before finalize.
    const Store old(VyStore::createStore(path, VyStore::Read));
    QByteArray data;
    QVERIFY(old->extractFile("kept", data));
    QVERIFY(store->addDataToFile(data, "kept"));
    QVERIFY(store->finalize());
    const Store read(VyStore::createStore(path, VyStore::Read));
    // The new package replaces the old one and is not merged with it: a was not copied and is
    // gone.
    QCOMPARE(read->fileNames(), QStringList("kept"));
}

// Each row says how many bytes the disk is too small, so the larger the number, the earlier the
// writing fails.
void VyStoreTest::fullDisk_data()
{
    QTest::addColumn<int>("missing");
    QTest::newRow("room for all") << 0;
    QTest::newRow("last byte missing") << 1;
    QTest::newRow("directory missing") << 150;
    QTest::newRow("half an entry missing") << 50000;
    QTest::newRow("identification missing") << 100200;
}

void VyStoreTest::fullDisk()
{
    QFETCH(int, missing);
    // Noise hardly shrinks when packed, so the package stays near 100000 bytes and the shortages
    // of the table fall at different parts of it. The numbers start from a fixed state and are the
    // same in each run. The first state is 1103527590, which shifted by 16 gives 16838 and as a
    // byte 0xc6.
    QByteArray noise(100000, 0);
    quint32 state = 1;
    for (char &byte : noise)
        byte = char((state = state * 1103515245u + 12345u) >> 16);
    const auto write = [&](QIODevice &disk, QString &error) {
        const Store store(VyStore::createStore(&disk, VyStore::Write, "application/x-test"));
        if (store->open("a")) {
            VyXmlWriter writer(store->device()); // an error that nobody asks it for is still the store's
            writer.addCompleteElement(noise);
            store->close();
        }
        // Called even when the entry has failed, since an earlier error must not be forgotten by
        // then.
        const bool isWritten = store->finalize();
        error = store->errorString();
        return isWritten && !store->bad();
    };
    // The first run has no limit and measures the exact size. A disk of that size must do, and one
    // byte less must fail.
    QBuffer whole;
    QString error;
    QVERIFY(write(whole, error));
    SmallDisk disk(whole.size() - missing);
    QCOMPARE(write(disk, error), missing == 0);
    QCOMPARE(error.contains("written"), missing != 0);
}

// The buffer is closed in between, so the second store has to open it for reading by itself.
void VyStoreTest::overABuffer()
{
    QBuffer buffer;
    {
        const Store store(VyStore::createStore(&buffer, VyStore::Write, "application/x-test"));
        QVERIFY(store->addDataToFile("x", "a"));
        QVERIFY(store->finalize());
    }
    buffer.close();
    const Store store(VyStore::createStore(&buffer, VyStore::Read));
    QVERIFY(store->hasFile("a"));
}

void VyStoreTest::deviceServesLaterEntries()
{
    QBuffer buffer;
    const Store store(VyStore::createStore(&buffer, VyStore::Write));
    // One device is made before there is an entry and serves all that are opened later. It points
    // to the store and is declared after it, so it is destroyed first.
    VyStoreDevice device(store.get());
    QVERIFY(device.open(QIODevice::WriteOnly));
    for (const char *name : {"a", "b"}) {
        QVERIFY(store->open(name));
        QCOMPARE(device.write(name), 1);
        QVERIFY(store->close());
    }
    QVERIFY(store->finalize());

    const Store read(VyStore::createStore(&buffer, VyStore::Read));
    VyStoreDevice source(read.get());
    QVERIFY(source.open(QIODevice::ReadOnly));
    for (const char *name : {"a", "b"}) {
        QVERIFY(read->open(name));
        // The second round starts at the beginning of b, with nothing kept from a.
        QCOMPARE(source.readAll(), QByteArray(name));
        QVERIFY(source.atEnd());
        QVERIFY(read->close());
    }
}

// With the Directory backend the path names a file in the folder, and the folder is the package.
// For reading, the path of the folder is given without a backend.
void VyStoreTest::folder()
{
    QTemporaryDir folder;
    const QString path = folder.filePath("book.html");
    {
        const Store store(VyStore::createStore(path, VyStore::Write, "text/html", VyStore::Directory));
        QVERIFY(store->addDataToFile("h", "book.html"));
        QVERIFY(store->addDataToFile("p", "pictures/1.png"));
        // Entries stay out of sight until finalize here too.
        QVERIFY(!QFile::exists(path));
        QVERIFY2(store->finalize(), qPrintable(store->errorString()));
    }
    QCOMPARE(contentOf(path), QByteArray("h"));
    const Store store(VyStore::createStore(folder.path(), VyStore::Read));
    QStringList names = store->fileNames();
    // Sorted because a folder promises no order.
    names.sort();
    QCOMPARE(names, QStringList({"book.html", "pictures/1.png"}));
    QByteArray data;
    QVERIFY(store->extractFile("pictures/1.png", data));
    QCOMPARE(data, QByteArray("p"));
}

// The number of paragraphs decides the size. One takes about 22 bytes, so 200000 of them make more
// than 4 million.
void VyStoreTest::contentWrittenInTwoParts_data()
{
    QTest::addColumn<bool>("isFolder");
    QTest::addColumn<QString>("password");
    QTest::addColumn<int>("paragraphs");

    QTest::newRow("empty") << false << QString() << 0;
    QTest::newRow("short") << false << QString() << 1;
    QTest::newRow("in many blocks") << false << QString() << 200000;
    QTest::newRow("encrypted") << false << "secret" << 50000;
    QTest::newRow("in a folder") << true << QString() << 50000;
}

/// What stands first is known last.
void VyStoreTest::contentWrittenInTwoParts()
{
    QFETCH(const bool, isFolder);
    QFETCH(const QString, password);
    QFETCH(const int, paragraphs);
    QTemporaryDir folder;
    const QString path = folder.filePath("a.odt");
    QByteArray body;
    {
        const Store store(VyStore::createStore(path, VyStore::Write, "application/x-test", isFolder ? VyStore::Directory : VyStore::Zip));
        // Comes before the first entry is opened.
        if (!password.isEmpty())
            store->encrypt(password);
        VyOdfWriteStore content(store.get());
        for (int i = 0; i < paragraphs; ++i) {
            // Spreads the numbers so that neighbours differ: 0, 7919, 15838 and so on, and 13 *
            // 7919 = 102947 gives 2944.
            const QByteArray paragraph = "<text:p>" + QByteArray::number(i * 7919ll % 100003) + "</text:p>";
            content.bodyWriter()->addCompleteElement(paragraph);
            body += paragraph;
        }
        // Written after the whole body, yet the check at the end expects it right before the body.
        content.contentWriter()->addCompleteElement("<office:automatic-styles/>");
        QVERIFY(content.closeContentWriter());
        QVERIFY2(store->finalize(), qPrintable(store->errorString()));
    }
    const Store store(VyStore::createStore(isFolder ? folder.path() : path, VyStore::Read));
    // A package that is not encrypted accepts the null password of the other rows, so no case has
    // to be made for them.
    QVERIFY(store->unlock(password));
    QByteArray data;
    QVERIFY2(store->extractFile("content.xml", data), qPrintable(store->errorString()));
    QVERIFY(data.startsWith("<?xml"));
    QVERIFY(data.endsWith("<office:automatic-styles/>" + body + "</office:document-content>"));
}

/// What other programs have encrypted with this password.
const QString password = QString::fromUtf8("Gr\xc3\xbc\xc3\x9f"
                                           "e");

void VyStoreTest::encryptedEntriesComeBack()
{
    // The fixed seed gives the same bytes in each run.
    QRandomGenerator random(7);
    QMap<QString, QByteArray> entries{{"empty", ""}, {QString::fromUtf8("Bilder/\xc3\xa4.png"), "u"}, {"META-INF/signature", "plain"}};
    // Byte values from 0 to 19 can be packed, but not to almost nothing, so a long stretch of data
    // remains to be encrypted.
    QByteArray large(700000, 0);
    for (char &byte : large)
        byte = char(random.bounded(20));
    entries["large"] = large;
    entries["small"] = "Nobody may read this";

    QBuffer buffer;
    const Store written(VyStore::createStore(&buffer, VyStore::Write, "application/x-test"));
    written->encrypt(password);
    QVERIFY(written->isEncrypted());
    for (auto entry = entries.cbegin(); entry != entries.cend(); ++entry)
        QVERIFY(written->addDataToFile(*entry, entry.key()));
    QVERIFY2(written->finalize(), qPrintable(written->errorString()));
    // The beginning of the entry "small" must not be found anywhere in the package.
    QVERIFY(!buffer.data().contains("Nobody"));

    const Store store(VyStore::createStore(&buffer, VyStore::Read));
    QByteArray data;
    QVERIFY(store->needsPassword() && !store->extractFile("small", data));
    QVERIFY2(store->errorString().contains("password"), qPrintable(store->errorString()));
    // A wrong password and none at all are both refused, and the store can still be unlocked
    // afterwards.
    QVERIFY(!store->unlock("Grusse") && !store->unlock(QString()));
    QVERIFY(store->needsPassword());
    QVERIFY(store->unlock(password));
    // Unlocking changes whether a password is needed, not whether the package is encrypted.
    QVERIFY(!store->needsPassword() && store->isEncrypted());
    for (auto entry = entries.cbegin(); entry != entries.cend(); ++entry) {
        QVERIFY2(store->extractFile(entry.key(), data), qPrintable(store->errorString()));
        QCOMPARE(data, *entry);
    }
    // Who copies all entries has a package that needs no password.
    QVERIFY(store->extractFile("META-INF/manifest.xml", data));
    QVERIFY(data.contains("manifest:full-path=\"small\"") && !data.contains("encryption"));
}

void VyStoreTest::encryptedElsewhere_data()
{
    QTest::addColumn<QByteArray>("entry");
    QTest::addColumn<QByteArray>("encryption");

    // Ends at the iteration count, because the two rows differ in it: 1000 and 1024.
    const QByteArray derivation = "manifest:key-derivation-name=\"PBKDF2\" manifest:salt=\"AAECAwQFBgcICQoLDA0ODw==\" manifest:iteration-count=";
    QTest::newRow("newer files")
        << QByteArray("fK5jqq5xqVpYl2SGjMAfwqgwSX2K73ExQ2r6x7C2KoU=")
        << "<manifest:encryption-data manifest:checksum-type=\"urn:oasis:names:tc:opendocument:xmlns:manifest:1.0#sha256-1k\""
           " manifest:checksum=\"OIDGTFf5+XqIsxyvAPkvLzSl1bj/OwKNMT8a+X82cQk=\">"
           "<manifest:algorithm manifest:algorithm-name=\"http://www.w3.org/2001/04/xmlenc#aes256-cbc\""
           " manifest:initialisation-vector=\"AAECAwQFBgcICQoLDA0ODw==\"/>"
           "<manifest:start-key-generation manifest:start-key-generation-name=\"http://www.w3.org/2000/09/xmldsig#sha256\"/>"
           "<manifest:key-derivation manifest:key-size=\"32\" "
            + derivation + "\"1000\"/></manifest:encryption-data>";
    // Names neither a start key generation nor a key size, so the reader has to know what holds
    // without them.
    QTest::newRow("older files")
        << QByteArray("nJwPnyWGo0AvJWww4HbXeVNqyJQ9vdI=")
        << "<manifest:encryption-data manifest:checksum-type=\"SHA1/1K\" manifest:checksum=\"VG5cRtKOzk5EjfyeWF/e2Gk485c=\">"
           "<manifest:algorithm manifest:algorithm-name=\"Blowfish CFB\" manifest:initialisation-vector=\"AAECAwQFBgc=\"/>"
           "<manifest:key-derivation "
            + derivation + "\"1024\"/></manifest:encryption-data>";
}

// Puts an encrypted entry and its description into a foreign zip, so that reading is tested
// without the store's own writing.
void VyStoreTest::encryptedElsewhere()
{
    QFETCH(QByteArray, entry);
    QFETCH(QByteArray, encryption);
    ForeignZip zip;
    zip.add("content.xml", QByteArray::fromBase64(entry));
    // The size is that of the plain text: 3 + 14 + 4 characters of the element expected at the end
    // make 21.
    zip.add("META-INF/manifest.xml",
            "<manifest:manifest xmlns:manifest=\"urn:oasis:names:tc:opendocument:xmlns:manifest:1.0\">"
            "<manifest:file-entry manifest:full-path=\"content.xml\" manifest:size=\"21\">"
                + encryption + "</manifest:file-entry></manifest:manifest>");
    QByteArray bytes = zip.bytes();
    // The buffer works on the array it is given and does not own it, so bytes has to live as long
    // as the store.
    QBuffer buffer(&bytes);
    const Store store(VyStore::createStore(&buffer, VyStore::Read));
    QVERIFY2(!store->bad(), qPrintable(store->errorString()));
    QVERIFY(!store->unlock("another"));
    QVERIFY(store->unlock(password));
    QByteArray data;
    QVERIFY2(store->extractFile("content.xml", data), qPrintable(store->errorString()));
    QCOMPARE(data, QByteArray("<a>Made elsewhere</a>"));
}

// Flips one bit in a hundred copies of a good package. The right password must not be called wrong
// because of it, and an entry must come back unchanged or not at all.
void VyStoreTest::damageIsNoWrongPassword()
{
    const QMap<QString, QByteArray> entries{{"a.xml", "one"}, {"b.xml", QByteArray("two").repeated(1000)}};
    QBuffer whole;
    const Store written(VyStore::createStore(&whole, VyStore::Write, "application/x-test"));
    written->encrypt(password);
    for (auto entry = entries.cbegin(); entry != entries.cend(); ++entry)
        QVERIFY(written->addDataToFile(*entry, entry.key()));
    QVERIFY(written->finalize());

    QRandomGenerator random(3);
    for (int i = 0; i < 100; ++i) {
        // Changing the copy leaves the good package as it is for the next round.
        QByteArray bytes = whole.data();
        const int place = random.bounded(bytes.size());
        // Exactly one bit is set in the mask, so the byte does change.
        bytes[place] = char(bytes[place] ^ (1 << random.bounded(8)));
        QBuffer buffer(&bytes);
        const Store store(VyStore::createStore(&buffer, VyStore::Read));
        const bool isListed = !store->bad() && store->isEncrypted(); // else the manifest is damaged
        QVERIFY2(!isListed || store->unlock(password), qPrintable(QString::number(place)));
        for (auto entry = entries.cbegin(); isListed && entry != entries.cend(); ++entry) {
            QByteArray data;
            // Some bits do not matter for the content, so success is allowed as long as the data
            // is right. The message gives the place of the flipped bit.
            QVERIFY2(!store->extractFile(entry.key(), data) || data == *entry, qPrintable(QString::number(place)));
        }
    }
}

// Makes a main function with a core application, so the tests run without a display.
QTEST_GUILESS_MAIN(VyStoreTest)
#include "VyStoreTest.moc"
