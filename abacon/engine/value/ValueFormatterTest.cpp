// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalculationSettings.h"
#include "ValueConverter.h"
#include "ValueFormatter.h"
#include "ValueParser.h"

#include <QTest>

using namespace Orvanta::Abacon;

// Checks the texts that formatText() gives for numbers, signs, dates, times, strings and errors.
// Qt Test runs each slot with a `_data` partner once for each row of that partner's table, and the
// slot compares the shown text with the last column. Format types travel through the tables as int
// and are cast back. The settings, parser, converter and formatter are shared by all rows and
// slots, so a change to the locale stays for whatever runs later; slots set what they rely on
// before they format.
class ValueFormatterTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void numbers_data();
    void numbers();
    void signs();
    void dates_data();
    void dates();
    void times_data();
    void times();
    void textsStayAsTheyAre();

private:
    // Thousands separators stay at their default, which is on, so these texts take the path
    // through the locale rather than the one for plain digits.
    QString shown(const Value &value, Format::Type type, int precision = -1, const QString &formatString = QString()) const
    {
        return m_formatter.formatText(value, type, precision, FloatFormat::NegativeSigned, {}, {}, {}, formatString).asString();
    }

    // The order matters: each member takes a pointer to the one above, which must be built before
    // it and destroyed after it.
    CalculationSettings m_settings;
    ValueParser m_parser{&m_settings};
    ValueConverter m_converter{&m_parser};
    ValueFormatter m_formatter{&m_converter};
};

void ValueFormatterTest::numbers_data()
{
    QTest::addColumn<double>("number");
    QTest::addColumn<int>("type");
    QTest::addColumn<int>("precision");
    QTest::addColumn<QString>("formatString");
    QTest::addColumn<QString>("text");

    const QString none;
    // Automatic decimals are 9 - 3 = 6 here, and the zeros of "1,000.001000" are then cut.
    QTest::newRow("thousandths of thousands") << 1000.001 << int(Format::Generic) << -1 << none << "1,000.001";
    QTest::newRow("cents of a great amount") << 123456.78 << int(Format::Generic) << -1 << none << "123,456.78";
    QTest::newRow("no early rounding up") << 99999.99 << int(Format::Generic) << -1 << none << "99,999.99";
    // The sum is 0.30000000000000004; nine decimals below one hide its last bits.
    QTest::newRow("last bits of a sum") << 0.1 + 0.2 << int(Format::Generic) << -1 << none << "0.3";
    QTest::newRow("small") << 0.00005 << int(Format::Generic) << -1 << none << "0.00005";
    // Below 1e-6 a cell without a type turns scientific: "1.00E-07" loses its zeros before the
    // exponent, then the point.
    QTest::newRow("very small") << 1e-7 << int(Format::Generic) << -1 << none << "1E-07";
    QTest::newRow("very great") << 1.23e17 << int(Format::Generic) << -1 << none << "1.23E+17";
    QTest::newRow("whole hundreds keep their zeros") << 100.0 << int(Format::Number) << -1 << none << "100";
    QTest::newRow("asked zeros stay") << 1234.5 << int(Format::Number) << 2 << none << "1,234.50";
    // Rounding gives -0.0, and adding 0.0 turns that into a zero without sign.
    QTest::newRow("no negative zero") << -0.001 << int(Format::Number) << 2 << none << "0.00";
    // The nearest double lies just below 0.285, so merely printing two decimals would give 0.28.
    QTest::newRow("half a cent up") << 0.285 << int(Format::Number) << 2 << none << "0.29";
    QTest::newRow("too great to round") << 1e22 << int(Format::Number) << 9 << none << "10,000,000,000,000,000,000,000.000000000";
    // 2^60 is 1152921504606846976; the digits behind the fifteenth become zeros.
    QTest::newRow("fifteen digits of a great number") << 0x1p60 << int(Format::Number) << 1 << none << "1,152,921,504,606,850,000.0";
    QTest::newRow("fifteen digits of a part") << 0.1 << int(Format::Number) << 20 << none << "0.10000000000000000000";
    QTest::newRow("a small part") << 0.00125 << int(Format::Number) << 19 << none << "0.0012500000000000000";
    // The precision is bounded to 30 decimals.
    QTest::newRow("endless decimals") << 0.5 << int(Format::Number) << 2000000000 << none << "0.500000000000000000000000000000";
    QTest::newRow("percent") << 0.1234 << int(Format::Percentage) << 2 << none << "12.34%";
    QTest::newRow("money has its decimals") << 1234.5 << int(Format::Money) << -1 << none << "$ 1,234.50";
    QTest::newRow("scientific") << 1234.5 << int(Format::Scientific) << 2 << none << "1.23E+03";

    QTest::newRow("unit behind") << 3.14159 << int(Format::Number) << -1 << "0.00 kg" << "3.14 kg";
    QTest::newRow("postal code") << 1067.0 << int(Format::Number) << 0 << "00000" << "01067";
    // Seven zeros ask for seven digits. "12,345" has five, gets a sixth as "012,345", and the
    // seventh brings a separator along.
    QTest::newRow("leading zeros in groups") << 12345.0 << int(Format::Number) << 0 << "0,000000" << "0,012,345";
    // Only the part with digits is searched for an exponent, so the E of the prefix doesn't count.
    // Custom is shown as Number.
    QTest::newRow("letter E in front") << 5.0 << int(Format::Custom) << -1 << "EUR 0.00" << "EUR 5.00";
    QTest::newRow("exponent pattern") << 1234.5 << int(Format::Scientific) << -1 << "0.00E+00" << "1.23E+03";
    // The prefix already ends with a minus, so the number's own is dropped.
    QTest::newRow("sign in the pattern") << -5.0 << int(Format::Number) << -1 << "-#" << "-5";
    QTest::newRow("no digits at all") << 5.0 << int(Format::Number) << -1 << "abc" << "abc";

    QTest::newRow("halves") << -1.5 << int(Format::Fraction2) << -1 << none << "-1 1/2";
    // 0.99 is nearest to 2/2, which is carried into the whole number.
    QTest::newRow("fraction that carries") << 0.99 << int(Format::Fraction2) << -1 << none << "1";
    QTest::newRow("fraction below one") << 0.333 << int(Format::FractionOneDigit) << -1 << none << "1/3";
    // 1/7 is followed by 15/106, beyond two digits. The step cut short to 14 gives 14/99, which is
    // nearer than 1/7.
    QTest::newRow("nearest fraction between two steps") << 0.14159265 << int(Format::FractionTwoDigits) << -1 << none << "14/99";
    QTest::newRow("fraction of a great number") << 1234567.5 << int(Format::Fraction2) << -1 << none << "1234567 1/2";
}

void ValueFormatterTest::numbers()
{
    QFETCH(double, number);
    QFETCH(int, type);
    QFETCH(int, precision);
    QFETCH(QString, formatString);
    QFETCH(QString, text);
    m_settings.locale()->setCurrencySymbol("$");
    QCOMPARE(shown(Value(number), Format::Type(type), precision, formatString), text);
}

void ValueFormatterTest::signs()
{
    QCOMPARE(m_formatter.formatText(Value(5.0), Format::Number, -1, FloatFormat::AlwaysSigned).asString(), QString("+5"));
    QCOMPARE(m_formatter.formatText(Value(-5.0), Format::Number, -1, FloatFormat::NeverSigned).asString(), QString("5"));
    // The imaginary part is always signed, and that sign joins the two parts.
    QCOMPARE(shown(Value(std::complex<Number>(3, 4)), Format::Number), QString("3+4i"));
}

void ValueFormatterTest::dates_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<QString>("formatString");
    QTest::addColumn<QString>("text");

    QTest::newRow("short month") << int(Format::Date1) << "" << "04-Mar-14";
    QTest::newRow("initial") << int(Format::Date10) << "" << "M-14";
    QTest::newRow("ISO") << int(Format::Date16) << "" << "2014-03-04";
    QTest::newRow("long month") << int(Format::Date17) << "" << "4 March 2014";
    // An entry lost or added in the table would shift this one.
    QTest::newRow("last of the table") << int(Format::Date33) << "" << "03-14";
    QTest::newRow("English day") << int(Format::Date35) << "" << "Tuesday 4 Mar 2014";
    QTest::newRow("locale") << int(Format::ShortDate) << "" << "04.03.2014";
    QTest::newRow("format string") << int(Format::ShortDate) << "dd X yyyy" << "04 M 2014";
    // The format is \D\a\y d '\X, which reaches Qt as 'Day' d '''X'.
    QTest::newRow("words in a format string") << int(Format::ShortDate) << "\\D\\a\\y d '\\X" << "Day 4 'X";
}

void ValueFormatterTest::dates()
{
    QFETCH(int, type);
    QFETCH(QString, formatString);
    QFETCH(QString, text);
    m_settings.locale()->setDateFormatShort("%d.%m.%Y");
    QCOMPARE(shown(Value(QDate(2014, 3, 4), &m_settings), Format::Type(type), -1, formatString), text);
}

void ValueFormatterTest::times_data()
{
    QTest::addColumn<double>("days");
    QTest::addColumn<int>("type");
    QTest::addColumn<QString>("text");

    QTest::newRow("afternoon") << 15.25 / 24 << int(Format::Time2) << "3:15 PM";
    QTest::newRow("noon belongs to the afternoon") << 12.5 / 24 << int(Format::Time2) << "12:30 PM";
    QTest::newRow("after midnight") << 0.5 / 24 << int(Format::Time3) << "12:30:00 AM";
    QTest::newRow("units") << 15.25 / 24 << int(Format::Time4) << "15 h 15 min 00 s";
    QTest::newRow("elapsed hours") << 1.5 << int(Format::Time9) << "36:00";
    QTest::newRow("elapsed minutes") << 1.5 << int(Format::Time7) << "2160:00";
    // A time of day drops the whole day, unlike the elapsed times above.
    QTest::newRow("time of day") << 1.25 << int(Format::Time5) << "06:00";
    QTest::newRow("negative") << -0.0625 << int(Format::Time8) << "-1:30:00";
    QTest::newRow("negative hours") << -0.0625 << int(Format::Time9) << "-1:30";
    // 52200 seconds are whole minutes, so no seconds show; the next row has 15 left over.
    QTest::newRow("of no format") << 14.5 / 24 << int(Format::Generic) << "14:30";
    QTest::newRow("of no format, with seconds") << (14.5 * 3600 + 15) / 86400 << int(Format::Generic) << "14:30:15";
    QTest::newRow("negative minutes") << -0.0625 << int(Format::Time7) << "-90:00";
}

void ValueFormatterTest::times()
{
    QFETCH(double, days);
    QFETCH(int, type);
    QFETCH(QString, text);
    Value time(days);
    // Without this the value is a plain number, and the rows of type Generic would show it as one.
    time.setFormat(Value::Format::Time);
    QCOMPARE(shown(time, Format::Type(type)), text);
    // The seconds in this format must not show up in a date with time. The last six characters
    // leave out the date but keep the blank before the time.
    m_settings.locale()->setTimeFormat("%H:%M:%S");
    QCOMPARE(shown(Value(QDateTime(QDate(2026, 12, 31), QTime(14, 30), Qt::UTC), &m_settings), Format::DateTime).right(6), QString(" 14:30"));
}

void ValueFormatterTest::textsStayAsTheyAre()
{
    QCOMPARE(shown(Value("00123"), Format::Number), QString("00123"));
    QCOMPARE(shown(Value("2012-03-04"), Format::ShortDate), QString("2012-03-04"));
    // An error returns before the prefix is added.
    QCOMPARE(m_formatter.formatText(Value::errorNA(), Format::Number, -1, {}, "x").asString(), QString("#N/A"));

    // A prefix or postfix makes the result a text, so it doesn't get the number format.
    const Value labelled = m_formatter.formatText(Value(1.0), Format::Number, -1, {}, "x", "y");
    QCOMPARE(labelled.asString(), QString("x 1 y"));
    QCOMPARE(labelled.format(), Value::Format::String);
}

QTEST_GUILESS_MAIN(ValueFormatterTest)
#include "ValueFormatterTest.moc"
