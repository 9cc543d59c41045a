// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TestRecords.h"

#include "ParseErrors.h"
#include "PowerPoint.h"
#include "PropertySet.h"
#include "WordFile.h"

#include <QtTest>

using namespace MSO;
using namespace TestRecords;

/// What documents hold besides drawings.
class DocumentRecordsTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void findsPropertiesBehindUnknownOnes();
    void readsTextsInTheirCodePage_data();
    void readsTextsInTheirCodePage();
    void readsWideTexts();
    void propertiesMayNotShareOneLongText();
    void readsTheHeaderOfWordFiles_data();
    void readsTheHeaderOfWordFiles();
    void skipsWhatLaterVersionsAddToTheHeader();
    void readsPieces();
    void readsSlides();
};

static QByteArray text(const QByteArray &characters)
{
    QByteArray padded = characters + '\0';
    const int size = padded.size();
    padded.append(QByteArray((4 - size % 4) % 4, '\0'));
    return le(0x1E) + le(size) + padded;
}

static QByteArray summary(const QList<QPair<int, QByteArray>> &properties)
{
    QByteArray table, values;
    for (const auto &property : properties) {
        table += le(property.first) + le(8 + 8 * properties.size() + values.size());
        values += property.second;
    }
    const QByteArray set = le(8 + table.size() + values.size()) + le(properties.size()) + table + values;
    return le(0xFFFE, 2) + le(0, 2) + le(0) + QByteArray(16, 0) + le(1) + QByteArray(16, 'f') + le(48) + set;
}

void DocumentRecordsTest::findsPropertiesBehindUnknownOnes()
{
    const QByteArray integer = le(3) + le(42); // nobody reads these
    const auto stream = parsed<SummaryInformationPropertySetStream>(
        summary({{1, le(2) + le(1252)}, {14, integer}, {2, text("Title")}, {3, text("Subject")}, {4, text("Author")}}) + "rest");
    const PropertySet &set = stream.propertySet.propertySet0;
    QCOMPARE(set.property[0].vtI2, qint16(1252));
    QCOMPARE(set.property[2].vtLpstr->characters.constData(), "Title");
    QCOMPARE(set.property[3].vtLpstr->characters.constData(), "Subject");
    QCOMPARE(set.property[4].vtLpstr->characters.constData(), "Author");
    QCOMPARE(stream.propertySet.padding, QByteArray("rest"));
}

void DocumentRecordsTest::readsTextsInTheirCodePage_data()
{
    QTest::addColumn<int>("codePage");
    QTest::addColumn<QByteArray>("characters");
    QTest::addColumn<QString>("title");

    QTest::newRow("Western") << 1252 << QByteArray("5 \x80") << QString::fromUtf8("5 €");
    QTest::newRow("Cyrillic") << 1251 << QByteArray("\xcc\xe8\xf0") << QString::fromUtf8("Мир");
    QTest::newRow("UTF-8, a negative number") << 65001 << QByteArray("\xc3\xa9t\xc3\xa9") << QString::fromUtf8("été");
    QTest::newRow("unknown") << 4711 << QByteArray("plain") << "plain";
}

void DocumentRecordsTest::readsTextsInTheirCodePage()
{
    QFETCH(int, codePage);
    QFETCH(QByteArray, characters);
    const auto stream = parsed<SummaryInformationPropertySetStream>(
        summary({{2, text(characters)}, {1, le(2) + le(codePage, 2) + le(0, 2)}}));
    QTEST(propertyText(stream.propertySet.propertySet0, 2), "title");
    QCOMPARE(propertyText(stream.propertySet.propertySet0, 3), QString());
}

void DocumentRecordsTest::readsWideTexts()
{
    const QByteArray wide = le(0x1F) + le(3) + le(0x0411, 2) + le('a', 2) + le(0, 2) + le(0, 2);
    const auto stream = parsed<SummaryInformationPropertySetStream>(summary({{2, wide}, {3, text("Subject")}}));
    QCOMPARE(propertyText(stream.propertySet.propertySet0, 2), QString::fromUtf8("Бa"));
    QCOMPARE(propertyText(stream.propertySet.propertySet0, 3), QString("Subject"));
}

void DocumentRecordsTest::propertiesMayNotShareOneLongText()
{
    QByteArray table;
    constexpr int count = 1000;
    for (int i = 0; i < count; ++i)
        table += le(2) + le(8 + 8 * count);
    const QByteArray set = table + text(QByteArray(100000, 'x'));
    QVERIFY_EXCEPTION_THROWN(parsed<PropertySet>(le(8 + set.size()) + le(count) + set), IncorrectValueException);
}

void DocumentRecordsTest::readsTheHeaderOfWordFiles_data()
{
    QTest::addColumn<int>("version");
    QTest::addColumn<int>("flags");
    QTest::addColumn<bool>("encrypted");
    QTest::addColumn<bool>("secondTable");

    QTest::newRow("plain") << 0xC1 << 0 << false << false;
    QTest::newRow("encrypted") << 0xC1 << 0x100 << true << false;
    QTest::newRow("other table stream") << 0x101 << 0x200 << false << true;
}

static QByteArray fibBase(int version, int flags)
{
    return le(0xA5EC, 2) + le(version, 2) + QByteArray(6, 0) + le(flags, 2) + QByteArray(20, 0);
}

void DocumentRecordsTest::readsTheHeaderOfWordFiles()
{
    QFETCH(int, version);
    QFETCH(int, flags);
    const auto base = parsed<FibBase>(fibBase(version, flags));
    QCOMPARE(int(base.nFib), version);
    QTEST(base.fEncrypted, "encrypted");
    QTEST(base.fWhichTblStm, "secondTable");
    QVERIFY_EXCEPTION_THROWN(parsed<FibBase>(fibBase(0xD9, 0)), IncorrectValueException);
}

void DocumentRecordsTest::skipsWhatLaterVersionsAddToTheHeader()
{
    constexpr int pairs = 0xA4;
    const QByteArray area = QByteArray(8 * 50, 1) + le(0x1234) + QByteArray(8 * pairs - 8 * 50 - 4, 2);
    const auto fib = parsed<Fib>(fibBase(0xC1, 0) + le(14, 2) + QByteArray(28, 0) + le(22, 2) + QByteArray(88, 0)
                                 + le(pairs, 2) + area + le(2, 2) + "news");
    QCOMPARE(fib.fibRgFcLcbBlob.fcDggInfo, 0x1234u);
    QVERIFY(fib.fibRgFcLcbBlob3);
    QCOMPARE(fib.fibRgCswNew, QByteArray("news"));
}

void DocumentRecordsTest::readsPieces()
{
    const QByteArray piece = le(0, 2) + le(0x40000800);
    const QByteArray table = piece + le(0x0B01 << 1, 2) + piece + le(5 << 1 | 1, 2);
    const auto clx = parsed<Clx>('\1' + le(2, 2) + le(0x2A00, 2) + '\2' + le(table.size()) + table);
    QCOMPARE(clx.RgPrc.size(), 1);
    QCOMPARE(clx.pcdt.plcPcd.size(), 2);
    QVERIFY(clx.pcdt.plcPcd[0].fc.fCompressed);
    QVERIFY(as<Prm0>(clx.pcdt.plcPcd[0].prm.anon));
    QCOMPARE(as<Prm1>(clx.pcdt.plcPcd[1].prm.anon)->igrpprl, quint16(5));
}

void DocumentRecordsTest::readsSlides()
{
    const QByteArray characters = "Title";
    const QByteArray styles = le(6) + le(0, 2) + le(0) // paragraphs
        + le(3) + le(1) + le(1, 2) + le(3) + le(0); // bold, then plain
    const QByteArray textBox = container(0xF00D, record(0, 0, 0x0F9F, le(0)) + record(0, 0, 0x0FA8, characters) + record(0, 0, 0x0FA1, styles));
    const QByteArray picture = container(0x040C, drawing(group(shape(shapeRecord(202) + textBox))));
    const QByteArray atom = record(2, 0, 0x03EF, QByteArray(24, 0));
    const QByteArray colors = record(0, 1, 0x07F0, QByteArray(32, 0));
    const QByteArray badOption = record(0, 0, 0x03F9, QByteArray(5, 0));
    const QByteArray slide = container(0x03EE, atom + picture + colors);

    qint64 left = 0;
    const auto stream = parsed<PowerPointStructs>(slide + slide + badOption, &left);
    QCOMPARE(stream.anon.size(), 2);
    QCOMPARE(left, badOption.size());

    const auto *second = as<SlideContainer>(as<MasterOrSlideContainer>(stream.anon[1].anon)->anon);
    const auto *title = as<OfficeArtSpContainer>(second->drawing.OfficeArtDg.groupShape->rgfb[1].anon);
    const auto *box = as<PptOfficeArtClientTextBox>(title->clientTextbox->anon);
    const auto *text = as<TextContainer>(box->rgChildRec[0].anon);
    QCOMPARE(as<TextBytesAtom>(text->text)->textChars, characters);
    QCOMPARE(text->style->rgTextCFRun.size(), 2);
    QVERIFY(text->style->rgTextCFRun[0].cf.fontStyle->bold);
}

QTEST_GUILESS_MAIN(DocumentRecordsTest)
#include "DocumentRecordsTest.moc"
