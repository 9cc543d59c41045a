// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TypedTime.h"

#include <QTest>

using namespace Mondrel;

// Checks the reading of dates and times in two ways. The rows of typed_data() are run one by one
// through typed(), each with a locale, a text and the moment expected, or nothing where the text
// must be refused. readsWhatItShows() then writes one moment in each locale that Qt knows and
// reads it back, so that timeText() and typedTime() can't drift apart.
class TypedTimeTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void typed_data();
    void typed();
    void readsWhatItShows();
};

void TypedTimeTest::typed_data()
{
    QTest::addColumn<QString>("locale");
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("time"); // ISO; empty for what can't be read

    QTest::newRow("spaces") << "en_GB" << "14 Dec 2026" << "2026-12-14T09:30:00";
    QTest::newRow("with time") << "C" << "20 Jul 2026 08:00:00" << "2026-07-20T08:00:00";
    QTest::newRow("no spaces") << "C" << "14Dec2026" << "2026-12-14T09:30:00";
    QTest::newRow("short year") << "de" << "04.01.27 08:00" << "2027-01-04T08:00:00";
    // Short years depend on the clock of the computer: 99 means 1999 up to the year 2048, and from
    // 2049 on it would be 2099.
    QTest::newRow("last century") << "de" << "4.1.99" << "1999-01-04T09:30:00";
    QTest::newRow("leading zero") << "de" << "26.03.2027" << "2027-03-26T09:30:00";
    QTest::newRow("this year") << "de" << "26.3." << "2026-03-26T09:30:00";
    QTest::newRow("name of the month") << "de" << "Freitag, 26. März 2027" << "2027-03-26T09:30:00";
    QTest::newRow("hour in words") << "de" << "26.3.27 8 Uhr" << "2027-03-26T08:00:00";
    // Five numbers are too many for a date, so the last two are left for the time.
    QTest::newRow("hour with a point") << "de" << "26.3.27 8.15" << "2027-03-26T08:15:00";
    QTest::newRow("English month elsewhere") << "de" << "14 Dec 2026" << "2026-12-14T09:30:00";
    QTest::newRow("month first") << "en_US" << "12/4/26 3pm" << "2026-12-04T15:00:00";
    QTest::newRow("midnight") << "en_US" << "12/4/26 12:00 AM" << "2026-12-04T00:00:00";
    QTest::newRow("words") << "en_US" << "Monday, December 14th, 2026" << "2026-12-14T09:30:00";
    // Read as 26 March because there is no month 26 and the point isn't American; a day up to 12
    // would be taken for the month.
    QTest::newRow("signs of elsewhere") << "en_US" << "26.03.2027" << "2027-03-26T09:30:00";
    QTest::newRow("ISO") << "de" << "2026-12-14T08:00" << "2026-12-14T08:00:00";
    QTest::newRow("time alone") << "de" << "17:45" << "2026-05-06T17:45:00";

    QTest::newRow("no such day") << "de" << "31.04.2026" << "";
    QTest::newRow("no such month") << "de" << "4.13.2026" << "";
    QTest::newRow("unfinished year") << "de" << "4.12.202" << "";
    QTest::newRow("two months in a word") << "en_GB" << "14 Ju 2026" << "";
    QTest::newRow("no such hour") << "de" << "4.12.2026 25:00" << "";
    QTest::newRow("something else") << "de" << "morgen" << "";
    QTest::newRow("nothing") << "de" << "" << "";
}

void TypedTimeTest::typed()
{
    QFETCH(QString, locale);
    QFETCH(QString, text);
    // Fills the gaps in the rows: 09:30 where no time is typed, 2026 where the year is missing,
    // and 6 May for a time alone.
    const QDateTime former(QDate(2026, 5, 6), QTime(9, 30));
    // An invalid moment gives an empty text, which is what the rows to be refused expect.
    QTEST(typedTime(text, TimeParts::DateAndTime, former, QLocale(locale)).toString(Qt::ISODate), "time");
}

void TypedTimeTest::readsWhatItShows()
{
    // Day 4 and month 3 still make a date when swapped, so a wrong order shows up, and 17:05
    // reveals a lost "pm". The former moment differs in each part, so nothing can be filled in
    // from it unnoticed.
    const QDateTime time(QDate(2026, 3, 4), QTime(17, 5)), former(QDate(2025, 10, 28), QTime(3, 4, 5));
    QStringList wrong;
    const auto locales = QLocale::matchingLocales(QLocale::AnyLanguage, QLocale::AnyScript, QLocale::AnyCountry);
    for (const QLocale &locale : locales) {
        for (const TimeParts parts : {TimeParts::Date, TimeParts::DateAndTime}) {
            const QString text = timeText(time, parts, locale);
            const QDateTime read = typedTime(text, parts, former, locale);
            // For a date alone the time comes from the former moment, so it can't be compared.
            if (parts == TimeParts::Date ? read.date() != time.date() : read != time)
                wrong << locale.name() + ": " + text + " is " + read.toString(Qt::ISODate);
        }
    }
    // Failures are collected first, so that one run names all the locales concerned.
    QVERIFY2(wrong.isEmpty(), qPrintable(wrong.join('\n')));
}

QTEST_GUILESS_MAIN(TypedTimeTest)
#include "TypedTimeTest.moc"
