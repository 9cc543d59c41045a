// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalculationSettings.h"
#include "OdfValue.h"
#include "ValueParser.h"

#include <QTest>

using namespace Orvanta::Abacon;

// Checks how OdfValue turns texts into values and back, by running each sample through it and
// comparing the result. Slots ending in _data fill a table, and QTest runs the slot of the same
// name once for each of its rows; lineSizes() and yearWithoutDate() do without one. QTest calls
// initTestCase() before the others, since the day counts they expect rest on the reference date it
// puts into m_settings.
class OdfValueTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void initTestCase();
    void number_data();
    void number();
    void date_data();
    void date();
    void yearWithoutDate();
    void duration_data();
    void duration();
    void lineSizes();
    void unreadable_data();
    void unreadable();
    void inputFor_data();
    void inputFor();

private:
    CalculationSettings m_settings;
};

void OdfValueTest::initTestCase()
{
    // Day 0 for all the counts in date_data(): 1899-12-29 becomes -1 and 2012-03-07 becomes 40975.
    // Another date here would shift every expected number.
    m_settings.setReferenceDate(QDate(1899, 12, 30));
}

void OdfValueTest::number_data()
{
    QTest::addColumn<QByteArray>("read");
    QTest::addColumn<QByteArray>("written");

    // Doubles of this size stand 256 apart, so the last digits survive only if the number is kept
    // as an integer on the whole way.
    QTest::newRow("integer beyond the digits of a double") << QByteArray("1234567890123456789") << QByteArray("1234567890123456789");
    QTest::newRow("money with cents") << QByteArray("1234567.89") << QByteArray("1234567.89");
    // This is the double next above 0.3. Only 17 digits tell the two apart, so a writer that stops
    // at 15 or 16 would fail here.
    QTest::newRow("last digit") << QByteArray("0.30000000000000004") << QByteArray("0.30000000000000004");
    QTest::newRow("small, without exponent") << QByteArray("1E-05") << QByteArray("0.00001");
    QTest::newRow("large, without exponent") << QByteArray("1e22") << QByteArray("10000000000000000000000");
}

void OdfValueTest::number()
{
    QFETCH(QByteArray, read);
    QFETCH(QByteArray, written);
    QCOMPARE(OdfValue::numberText(OdfValue::number(read)), written);
}

void OdfValueTest::date_data()
{
    QTest::addColumn<QByteArray>("read");
    QTest::addColumn<double>("days");
    QTest::addColumn<QByteArray>("written");

    QTest::newRow("day") << QByteArray("2012-03-07") << 40975.0 << QByteArray("2012-03-07");
    QTest::newRow("day before the first one") << QByteArray("1899-12-29") << -1.0 << QByteArray("1899-12-29");
    QTest::newRow("with time") << QByteArray("2012-03-07T18:00:00") << 40975.75 << QByteArray("2012-03-07T18:00:00");
    QTest::newRow("midnight") << QByteArray("2012-03-07T00:00:00") << 40975.0 << QByteArray("2012-03-07T00:00:00");
    QTest::newRow("without seconds") << QByteArray("2012-03-07T18:00") << 40975.75 << QByteArray("2012-03-07T18:00:00");
    // The zone is read but not applied: the time stays at 18:00, and the written text has no Z.
    QTest::newRow("zone") << QByteArray("2012-03-07T18:00:00Z") << 40975.75 << QByteArray("2012-03-07T18:00:00");
    // 21.6 of 86400 seconds are 0.00025 of a day. A fraction is written with three decimals, whole
    // seconds with none.
    QTest::newRow("parts of a second") << QByteArray("2012-03-07T00:00:21.6") << 40975.00025 << QByteArray("2012-03-07T00:00:21.600");
    // On this day clocks in Central Europe jump from 02:00 to 03:00. The time comes through
    // unchanged only if no step goes by local time.
    QTest::newRow("hour that summer time skips") << QByteArray("2012-03-25T02:30:00") << 40993 + 2.5 / 24 << QByteArray("2012-03-25T02:30:00");
}

void OdfValueTest::date()
{
    QFETCH(QByteArray, read);
    QFETCH(double, days);
    const Value value = OdfValue::date(read, &m_settings);
    // QCOMPARE allows doubles a tiny relative difference, so fractions such as 2.5 / 24 needn't
    // agree to the last bit.
    QCOMPARE(double(value.asFloat()), days);
    QTEST(OdfValue::dateText(value, &m_settings), "written");
}

void OdfValueTest::yearWithoutDate()
{
    // So many days are more than 13 million years. The expected answer is an empty text, both for
    // a whole day and for one with a time.
    QCOMPARE(OdfValue::dateText(Value(4912345678.0), &m_settings), QByteArray());
    QCOMPARE(OdfValue::dateText(Value(4912345678.5), &m_settings), QByteArray());
}

void OdfValueTest::duration_data()
{
    QTest::addColumn<QByteArray>("read");
    QTest::addColumn<double>("days");
    QTest::addColumn<QByteArray>("written");

    QTest::newRow("more than a day") << QByteArray("PT25H30M00S") << 25.5 / 24 << QByteArray("PT25H30M00S");
    // Days go into the hours, 24 + 2 = 26, and the written text has no day part.
    QTest::newRow("days") << QByteArray("P1DT2H") << 26. / 24 << QByteArray("PT26H00M00S");
    QTest::newRow("parts of a second") << QByteArray("PT0H0M0.5S") << 0.5 / 86400 << QByteArray("PT00H00M00.500S");
    QTest::newRow("minutes alone") << QByteArray("PT90M") << 1.5 / 24 << QByteArray("PT01H30M00S");
    QTest::newRow("negative") << QByteArray("-PT6H") << -0.25 << QByteArray("-PT06H00M00S");
}

void OdfValueTest::duration()
{
    QFETCH(QByteArray, read);
    QFETCH(double, days);
    const Value value = OdfValue::duration(read);
    QCOMPARE(double(value.asFloat()), days);
    QCOMPARE(value.format(), Value::Format::Time);
    QTEST(OdfValue::durationText(value), "written");
}

/// 256 and 1280 twentieths of a point, which texts of inches and centimetres have rounded
void OdfValueTest::lineSizes()
{
    // 0.178 in are 12.816 points or 256.32 twentieths, which snap to 256 and so to 12.8. A size
    // given in points, as in the third line, is left as it is, and -1 stands for a text without a
    // size.
    QCOMPARE(OdfValue::lineSize("0.178in"), 12.8);
    QCOMPARE(OdfValue::lineSize("2.258cm"), 64.0);
    QCOMPARE(OdfValue::lineSize("70.866pt"), 70.866); // 25 mm, typed here
    QCOMPARE(OdfValue::lineSize("wide"), -1.0);
}

void OdfValueTest::unreadable_data()
{
    QTest::addColumn<QByteArray>("text");

    // Each text serves as the name of its row too. P1M is among them because a month has no fixed
    // number of days.
    for (const char *text : {"", "x", "12x", "nan", "2012", "2012-13-01", "P", "PT", "P1M", "PT5", "-"})
        QTest::newRow(text) << QByteArray(text);
}

void OdfValueTest::unreadable()
{
    QFETCH(QByteArray, text);
    QVERIFY(OdfValue::date(text, &m_settings).isEmpty());
    QVERIFY(OdfValue::duration(text).isEmpty());
    // 2012 alone is neither a date nor a duration, but it is a good number.
    if (text != "2012")
        QVERIFY(OdfValue::number(text).isEmpty());
}

void OdfValueTest::inputFor_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("input");

    QTest::newRow("word") << "Total" << "Total";
    QTest::newRow("word with digits") << "Total 2012 net" << "Total 2012 net";
    // From here to "true" an apostrophe is expected in front, even if the text already starts with
    // one. The other rows come back unchanged.
    QTest::newRow("code with leading zeros") << "00123" << "'00123";
    QTest::newRow("formula") << "=1+2" << "'=1+2";
    QTest::newRow("apostrophe") << "'tis" << "''tis";
    QTest::newRow("boolean") << "true" << "'true";
    QTest::newRow("code that reads as a complex number") << "325i" << "325i";
}

void OdfValueTest::inputFor()
{
    QFETCH(QString, text);
    const ValueParser parser(&m_settings);
    QTEST(OdfValue::inputFor(text, &parser), "input");
}

// Supplies a main() with a QCoreApplication, so the test runs without a display.
QTEST_GUILESS_MAIN(OdfValueTest)
#include "OdfValueTest.moc"
