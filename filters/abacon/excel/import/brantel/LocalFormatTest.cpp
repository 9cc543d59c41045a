// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LocalFormat.h"

#include <QtTest>

// Checks both conversions under different readers. Qt Test runs formats once for each row of
// formats_data, and the row's locale becomes the default before its code is converted. That
// default belongs to the whole process and is not put back, so a new test has to set its own
// first.
class LocalFormatTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void formats_data();
    void formats();
    void builtInFormats();
};

void LocalFormatTest::formats_data()
{
    QTest::addColumn<QString>("reader");
    QTest::addColumn<QString>("stored");
    QTest::addColumn<QString>("shown");
    QTest::newRow("parts of a date") << "de_DE" << "dd/mm/yyyy;@" << "dd\\.mm\\.yyyy;@";
    // The language in the code wins over the reader: 0x407 brings the German point although the
    // reader is American.
    QTest::newRow("parts of a date in its own language") << "en_US" << "[$-407]d/\\ mmmm\\ yyyy" << "[$-407]d\\.\\ mmmm\\ yyyy";
    QTest::newRow("slashes that somebody asked for") << "de_DE" << "d\\/m\"/\"yy" << "d\\/m\"/\"yy";
    QTest::newRow("usual date") << "de_DE" << "M/D/YYYY" << "M/D/YYYY"; // is shown in the reader's order
    QTest::newRow("halves of a day") << "de_DE" << "m/d/yy h:mm AM/PM" << "m\\.d\\.yy h:mm AM/PM";
    // The slash stays because a fraction must not count as a date format.
    QTest::newRow("fraction") << "de_DE" << "# ?/?" << "# ?/?";
    QTest::newRow("long date") << "de_DE" << "[$-F800]dddd\\,\\ mmmm\\ dd\\,\\ yyyy" << "dddd, d. MMMM yyyy";
    QTest::newRow("long time") << "de_DE" << "[$-F400]h:mm:ss\\ AM/PM" << "hh:mm:ss";
    QTest::newRow("long time with halves of a day") << "en_US" << "[$-F400]h:mm:ss\\ AM/PM" << "[$-F400]h:mm:ss\\ AM/PM";
    QTest::newRow("system without a language") << "C" << "[$-F800]dddd\\,\\ m/d" << "[$-F800]dddd\\,\\ m\\/d";
    QTest::newRow("year in Taiwan") << "en_US" << "[$-404]e/m/d" << "[$-404]yyyy\\/m\\/d";
    // The run "ggge" is one match and gives one "yyyy", while the quoted "ge" is matched as a text
    // and keeps its letters.
    QTest::newRow("era") << "en_US" << "[$-411]ggge\"ge\"m" << "[$-411]yyyy\"ge\"m";
}

void LocalFormatTest::formats()
{
    QFETCH(QString, reader);
    QFETCH(QString, stored);
    QLocale::setDefault(QLocale(reader));
    QTEST(Brantel::localFormat(stored), "shown");
}

void LocalFormatTest::builtInFormats()
{
    constexpr int date = 15, time = 20, number = 37;
    QLocale::setDefault(QLocale("de_DE"));
    QCOMPARE(Brantel::localBuiltInFormat(date), QString("D. MMM YY"));
    QCOMPARE(Brantel::localBuiltInFormat(time), QString("hh:mm"));
    QCOMPARE(Brantel::localBuiltInFormat(number), QString("#,##0_);-#,##0_)"));
    // The same number as before, now with an English reader, for whom the table is not asked.
    QLocale::setDefault(QLocale("en_US"));
    QCOMPARE(Brantel::localBuiltInFormat(number), QString());
}

QTEST_GUILESS_MAIN(LocalFormatTest)
#include "LocalFormatTest.moc"
