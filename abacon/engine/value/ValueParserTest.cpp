// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalculationSettings.h"
#include "ValueConverter.h"
#include "ValueFormatter.h"
#include "ValueParser.h"

#include <QTest>
#include <QTextStream>

using namespace Orvanta::Abacon;

// Checks which kind of value ValueParser makes of a typed text under different locales. Qt Test
// runs a _data slot to fill a table and then the slot of the same name once for each row, which
// builds its own settings and parser, so no row affects another. The first two pairs compare the
// result, written out as a short string, with an expected string. The last pair sends a value
// through the formatter and the converter and parses their texts again, which must lead back to
// the same value.
class ValueParserTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void parse_data();
    void parse();
    void countries_data();
    void countries();
    void shownTextIsReadAgain_data();
    void shownTextIsReadAgain();
};

// Changes the signs for numbers and money and the short date format, and leaves the time format
// and the month names alone. That is why rows for "de" still use "January" and "am". "fr" and "hr"
// start from these signs too.
static void setGerman(Localization *locale)
{
    locale->setDecimalSymbol(",");
    locale->setThousandsSeparator(".");
    locale->setMonetaryDecimalSymbol(",");
    locale->setMonetaryThousandsSeparator(".");
    locale->setCurrencySymbol(QString::fromUtf8("€"));
    locale->setDateFormatShort("%d.%m.%Y");
}

// Changes date and time formats only, so numbers and money keep the signs of default settings. The
// %p in the time format makes this the half-day locale of the rows "us".
static void setAmerican(Localization *locale)
{
    locale->setDateFormatShort("%n/%e/%Y");
    locale->setTimeFormat("%I:%M:%S %p");
}

// Joins type, content and format in one string, such as "Float: 0.05 %", so a row fails also when
// the number is right but its type or format is not.
static QString described(const Value &value)
{
    QString text;
    QTextStream stream(&text);
    // Fifteen digits are what a double holds reliably; more would bring rounding noise into the
    // expected texts.
    stream.setRealNumberPrecision(15);
    stream << value;
    // Indexed by the number of the value's format, so the entries must stay in the order of
    // Value::Format, with one for each format. Formats with an empty entry can't be told apart by
    // these tests.
    static const char *const formats[] = {"", "", "", " %", " money", " date and time", " date", " time", ""};
    return text + formats[int(value.format())];
}

/// A day number, counted from 30 December 1899.
static QString day(int year, int month, int day)
{
    // For example, 31 December 1899 gives "1" and 12 March 2012 gives "40980".
    return QString::number(QDate(1899, 12, 30).daysTo(QDate(year, month, day)));
}

// The column "country" is a key that parse() turns into settings; an empty key keeps the defaults.
// The column "value" holds what described() must return.
void ValueParserTest::parse_data()
{
    QTest::addColumn<QString>("country");
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("value"); // of a text that stays one: null

    // Stays null rather than empty: parse() asks isNull() to recognise a row whose text must not
    // be converted.
    const QString text;
    QTest::newRow("blanks around") << "" << "  42  " << "Integer: 42";
    QTest::newRow("groups") << "" << "1,234,567" << "Integer: 1234567";
    // A group behind a separator needs three digits, and the next row shows that the first group
    // may not have more than three.
    QTest::newRow("short group") << "" << "1,23" << text;
    QTest::newRow("long first group") << "" << "1234,567" << text;
    // The largest 64-bit integer is about 9.2e18, so this number becomes a float; in fifteen
    // digits it reads 1e+20.
    QTest::newRow("beyond 64 bits") << "" << "99999999999999999999" << "Float: 1e+20";
    QTest::newRow("plus before groups") << "" << "+123,456" << "Integer: 123456";
    QTest::newRow("two signs") << "" << "+-5" << text;
    QTest::newRow("exponent") << "" << "-1.5E3" << "Float: -1500";
    QTest::newRow("not finite") << "" << "nan" << text;
    // A double ends near 1.8e308, so this many nines have no finite value, and the text must
    // survive whole.
    QTest::newRow("endless number") << "" << QString(100000, '9') << text;
    QTest::newRow("German number") << "de" << "1.234,5" << "Float: 1234.5";
    // The text has a narrow no-break blank while the settings for "fr" name a plain one, so the
    // parser has to treat them alike.
    QTest::newRow("French separator") << "fr" << QString::fromUtf8("1\u202f234,5") << "Float: 1234.5";
    // The stored number is the fraction: 5 / 100 = 0.05. The percent sign survives as the format.
    QTest::newRow("percent") << "" << "5%" << "Float: 0.05 %";
    QTest::newRow("percent of nothing") << "" << "x%" << text;
    // The sign covers the whole and the fraction: -(1 + 1/2) = -1.5, not -1 + 1/2 = -0.5.
    QTest::newRow("mixed fraction") << "" << "-1 1/2" << "Float: -1.5";
    // The numerator may exceed the denominator: 2 + 5/4 = 3.25.
    QTest::newRow("carrying fraction") << "" << "2 5/4" << "Float: 3.25";
    QTest::newRow("speed is no fraction") << "" << "5 km/2" << text;
    QTest::newRow("no numerator") << "" << "24 / 7" << text;
    QTest::newRow("no denominator") << "" << "1 1/0" << text;
    // The numerator alone is too large for a double, although its digits are well formed.
    QTest::newRow("endless numerator") << "" << "1 " + QString(350, '9') + "/2" << text;
    // Both i and j are read as the imaginary unit, but the value is written with i.
    QTest::newRow("complex") << "" << "3-4j" << "Complex: 3-4i";
    QTest::newRow("imaginary unit") << "" << "-i" << "Complex: 0-1i";
    QTest::newRow("lone letter") << "" << "i" << text;
    QTest::newRow("boolean") << "" << "TRUE" << "Boolean: TRUE";
    // The apostrophe is dropped from the value and keeps the leading zeros, which a number would
    // lose.
    QTest::newRow("apostrophe keeps digits a text") << "" << "'00123" << "String: 00123";
    QTest::newRow("money") << "" << "$1,234.50" << "Float: 1234.5 money";
    // A dash behind the decimal sign stands for no cents and is not a minus; the row after next
    // has a real minus, behind the digits.
    QTest::newRow("round price") << "de" << QString::fromUtf8("7,- €") << "Float: 7 money";
    QTest::newRow("round price with two dashes") << "de" << QString::fromUtf8("€ 1.007,--") << "Float: 1007 money";
    QTest::newRow("sign behind the amount") << "de" << QString::fromUtf8("7,50- €") << "Float: -7.5 money";
    QTest::newRow("money that came in") << "de" << QString::fromUtf8("+2.450,00 €") << "Float: 2450 money";
    // A sign behind the currency symbol does not belong to the amount, so nothing of the text is
    // converted.
    QTest::newRow("more than an amount") << "de" << QString::fromUtf8("100 €+") << text;
    QTest::newRow("amount with two signs") << "" << "+-$5" << text;
    // With € as the symbol, the code EUR and the name Euro count as the same currency. Without the
    // German settings, "12.50 EUR" below stays a text.
    QTest::newRow("code behind the amount") << "de" << "12,50 EUR" << "Float: 12.5 money";
    QTest::newRow("name of the currency") << "de" << "Euro 12,50" << "Float: 12.5 money";
    QTest::newRow("another country's money") << "" << "12.50 EUR" << text;
    QTest::newRow("euros") << "de" << QString::fromUtf8("12,50 €") << "Float: 12.5 money";

    // ISO dates are read even though the German format has another order and other separators.
    QTest::newRow("ISO date") << "de" << "2012-03-04" << "Integer: " + day(2012, 3, 4) + " date";
    // Noon is half a day, so ".5" is put behind the day number.
    QTest::newRow("ISO date and time") << "de" << "2012-03-04T12:00:00" << "Float: " + day(2012, 3, 4) + ".5 date and time";
    QTest::newRow("ISO date without zeros") << "de" << "2012-3-4" << "Integer: " + day(2012, 3, 4) + " date";
    // With a four-digit year the missing day becomes the first of the month. In the next row, 20
    // is taken as a day, not as the year 2020.
    QTest::newRow("month and year") << "us" << "Feb 2020" << "Integer: " + day(2020, 2, 1) + " date";
    QTest::newRow("month and day") << "us" << "Feb-20" << "Integer: " + day(QDate::currentDate().year(), 2, 20) + " date";
    QTest::newRow("text after a date") << "de" << "2012-03-04 meeting" << text;
    // Two-digit years are placed in a span of a hundred years: by default 12 means 2012 but 45
    // means 1945. The row with the reference year 1950 moves the span, so that 30 means 2030.
    QTest::newRow("two-digit year") << "de" << "12.3.12" << "Integer: " + day(2012, 3, 12) + " date";
    QTest::newRow("two-digit year of the last century") << "de" << "1.2.45" << "Integer: " + day(1945, 2, 1) + " date";
    QTest::newRow("turn of the century") << "de" << "1.2.00" << "Integer: " + day(2000, 2, 1) + " date";
    QTest::newRow("full year") << "de" << "1.2.2045" << "Integer: " + day(2045, 2, 1) + " date";
    // No year is typed, so the current one is taken, and the expected number has to be computed
    // from today's date.
    QTest::newRow("day and month") << "us" << "12/24" << "Integer: " + day(QDate::currentDate().year(), 12, 24) + " date";
    QTest::newRow("day and month with points") << "de" << "24.12." << "Integer: " + day(QDate::currentDate().year(), 12, 24) + " date";
    // The format for "hr" has blanks and a final point; the next row leaves them out and must give
    // the same date.
    QTest::newRow("Croatian date") << "hr" << "04. 03. 2014." << "Integer: " + day(2014, 3, 4) + " date";
    QTest::newRow("Croatian date in short") << "hr" << "4.3.2014" << "Integer: " + day(2014, 3, 4) + " date";
    QTest::newRow("short month") << "de" << "5-Jan-20" << "Integer: " + day(2020, 1, 5) + " date";
    QTest::newRow("month first") << "" << "January 5, 2020" << "Integer: " + day(2020, 1, 5) + " date";
    QTest::newRow("day and name of the month") << "de" << "5. January" << "Integer: " + day(QDate::currentDate().year(), 1, 5) + " date";
    QTest::newRow("day and short name") << "" << "5 Jan" << "Integer: " + day(QDate::currentDate().year(), 1, 5) + " date";
    QTest::newRow("other hundred years") << "1950" << "30-01-02" << "Integer: " + day(2030, 1, 2) + " date";
    QTest::newRow("no month") << "" << "5 Janus 2020" << text;
    // Two numbers with a dash do not make a day and month here, so that house numbers stay as
    // typed.
    QTest::newRow("house number") << "de" << "12-14" << text;
    QTest::newRow("phone number") << "" << "555-123" << text;

    // A time is a fraction of a day: 13:05 is 785 minutes, and 785 / 1440 = 0.545138888888889.
    QTest::newRow("time") << "" << "13:05" << "Float: 0.545138888888889 time";
    QTest::newRow("time in a half-day locale") << "us" << "14:30" << "Float: 0.604166666666667 time";
    QTest::newRow("noon") << "us" << "12:30 PM" << "Float: 0.520833333333333 time";
    QTest::newRow("hour alone") << "us" << "3pm" << "Float: 0.625 time";
    // Twelve am counts as hour 0, so 30 / 1440 = 0.0208333333333333. This also shows that am is
    // understood without a half-day format.
    QTest::newRow("after midnight") << "de" << "12:30 am" << "Float: 0.0208333333333333 time";
    QTest::newRow("13 pm") << "us" << "13:30 pm" << text;
    // Half a second is 0.5 / 86400 of a day.
    QTest::newRow("tenths of a second") << "" << "0:00:00.5" << "Float: 5.78703703703704e-06 time";
    // Hours may pass 24, since a time can be a duration: 36 / 24 = 1.5.
    QTest::newRow("more than a day") << "" << "36:00" << "Float: 1.5 time";
    // 1575 hours are 65.625 days and 7:12 minutes are 0.005, together 65.63. The four digits must
    // not lead to a date.
    QTest::newRow("hours that look like a year") << "" << "1575:07:12" << "Float: 65.63 time";
    QTest::newRow("negative time") << "" << "-1:30" << "Float: -0.0625 time";
    QTest::newRow("61 minutes") << "" << "1:61" << text;
    QTest::newRow("endless digits") << "" << QString(1000, '9') + ":00" << text;
    // Day 40980 plus 870 / 1440 for 14:30. The next row has a no-break blank between the parts.
    QTest::newRow("date and time") << "de" << "12.3.2012 14:30" << "Float: 40980.6041666667 date and time";
    QTest::newRow("date and time from a web page") << "de" << QString::fromUtf8("12.3.2012\u00a014:30") << "Float: 40980.6041666667 date and time";
    // The format breaks off right behind a percent sign, so reading it must cope with a missing
    // letter.
    QTest::newRow("unfinished time format") << "broken" << "13:%" << text;
}

// Builds settings for the row's country, parses the text once and compares its description.
void ValueParserTest::parse()
{
    QFETCH(QString, country);
    QFETCH(QString, text);
    QFETCH(QString, value);

    CalculationSettings settings;
    // These three share the German signs. The changes for "hr" and "fr" must come afterwards, as
    // setGerman() would overwrite the date format and the separator.
    if (country == "de" || country == "fr" || country == "hr")
        setGerman(settings.locale());
    if (country == "hr")
        settings.locale()->setDateFormatShort("%d. %m. %Y.");
    if (country == "fr")
        settings.locale()->setThousandsSeparator(" ");
    if (country == "us")
        setAmerican(settings.locale());
    if (country == "1950")
        settings.setReferenceYear(1950);
    if (country == "broken")
        settings.locale()->setTimeFormat("%H:%");
    // For a null expectation the value must be a string equal to the typed text, blanks included.
    QCOMPARE(described(ValueParser(&settings).parse(text)), value.isNull() ? "String: " + text : value);
}

/// What people in ten countries mean by the same text.
void ValueParserTest::countries_data()
{
    // The order of these names is the order of the values in each row below. They differ in what a
    // point means: "1.5" is 1 May in de_DE but a number in en_US, and "14.30" is a time in fi_FI
    // but stays a text in de_DE, where there is no month 30.
    constexpr const char *countries[] = {"en_US", "en_GB", "de_DE", "de_CH", "fr_FR", "fr_CA", "sv_SE", "fi_FI", "pl_PL", "ar_EG"};
    struct Row {
        const char *text;
        const char *values[std::size(countries)]; // null: it stays a text
    };
    // Becomes a null QString further down, which equals the unset string that countries() keeps
    // for a text.
    constexpr const char *no = nullptr;
    // clang-format off
    constexpr Row rows[] = {
        //             US             GB             DE             CH             FR             CA             SE             FI             PL             EG
        {"1.5",        {"1.5",         "1.5",         "1 May",       "1.5",         no,            no,            no,            "1 May",       "1 May",       "1.5"}},
        {"1,5",        {no,            no,            "1.5",         no,            "1.5",         "1.5",         "1.5",         "1.5",         "1.5",         no}},
        {"10.000",     {"10",          "10",          "10000",       "10",          no,            no,            no,            no,            no,            "10"}},
        {"10,000",     {"10000",       "10000",       "10",          no,            "10",          "10",          "10",          "10",          "10",          no}},
        {"1 234,5",    {no,            no,            no,            no,            "1234.5",      "1234.5",      "1234.5",      "1234.5",      "1234.5",      no}},
        {"1'234.50",   {no,            no,            no,            "1234.5",      no,            no,            no,            no,            no,            no}},
        {"192.168",    {"192.168",     "192.168",     "192168",      "192.168",     no,            no,            no,            no,            no,            "192.168"}},
        {"24.12",      {"24.12",       "24.12",       "24 Dec",      "24.12",       no,            no,            no,            "24 Dec",      "24 Dec",      "24.12"}},
        {"24.12.",     {no,            no,            "24 Dec",      "24 Dec",      no,            no,            no,            "24 Dec",      "24 Dec",      no}},
        {"3/4/2024",   {"4 Mar 2024",  "3 Apr 2024",  no,            no,            "3 Apr 2024",  no,            no,            no,            no,            "3 Apr 2024"}},
        {"3.4.2024",   {no,            no,            "3 Apr 2024",  "3 Apr 2024",  no,            no,            no,            "3 Apr 2024",  "3 Apr 2024",  no}},
        {"2024-04-03", {"3 Apr 2024",  "3 Apr 2024",  "3 Apr 2024",  "3 Apr 2024",  "3 Apr 2024",  "3 Apr 2024",  "3 Apr 2024",  "3 Apr 2024",  "3 Apr 2024",  "3 Apr 2024"}},
        {"14:30",      {"14:30",       "14:30",       "14:30",       "14:30",       "14:30",       "14:30",       "14:30",       "14:30",       "14:30",       "14:30"}},
        {"14.30",      {"14.3",        "14.3",        no,            "14.3",        no,            no,            no,            "14:30",       no,            "14.3"}},
        {"5 $",        {"5 money",     no,            no,            no,            no,            "5 money",     no,            no,            no,            no}},
        {"5 €",        {no,            no,            "5 money",     no,            "5 money",     no,            no,            "5 money",     no,            no}},
        {"−5 kr",      {no,            no,            no,            no,            no,            no,            "-5 money",    no,            no,            no}},
        {"CHF 5",      {no,            no,            no,            "5 money",     no,            no,            no,            no,            no,            no}},
    };
    // clang-format on
    QTest::addColumn<QString>("country");
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("value");
    for (const Row &row : rows) {
        // Crosses the rows with the countries; both go into the row's name, so a failure tells
        // which pair it was.
        for (std::size_t i = 0; i < std::size(countries); ++i)
            QTest::addRow("%s in %s", row.text, countries[i]) << countries[i] << QString(row.text) << QString(row.values[i]);
    }
    // The symbol itself contains a blank, so the text can't simply be cut at the last one.
    QTest::newRow("symbol of several words") << "fr_SN" << "500 F CFA" << "500 money";
    // Hard blanks stand in the number, before the symbol and within it.
    QTest::newRow("symbol behind a hard blank") << "fr_CA" << QString::fromUtf8("1\u00a0234,50\u00a0$\u00a0CA") << "1234.5 money";
    QTest::newRow("country whose money has no symbol") << "it_CH" << "CHF 5.50" << "5.5 money";
    // The locale has its own decimal sign, yet a plain point must work for people whose keyboard
    // lacks it.
    QTest::newRow("point for those without their sign") << "fa_IR" << "1.5" << "1.5";
}

// Takes the whole localization from QLocale, unlike parse(), and reduces the value to a short text
// without its type.
void ValueParserTest::countries()
{
    QFETCH(QString, country);
    QFETCH(QString, text);
    QFETCH(QString, value);

    CalculationSettings settings;
    *settings.locale() = Localization(QLocale(country));
    const Value read = ValueParser(&settings).parse(text);
    // Stays null when the value is a string, which is what the table expects of a text left alone.
    QString shown;
    // A date of the current year is shown without its year, because texts such as "24.12" are
    // given the current year and the table can't name it.
    if (read.format() == Value::Format::Date)
        shown = read.asDate(&settings).toString(read.asDate(&settings).year() == QDate::currentDate().year() ? "d MMM" : "d MMM yyyy");
    else if (read.format() == Value::Format::Time)
        shown = QTime(0, 0).addSecs(qRound(read.asFloat() * 86400)).toString("H:mm");
    else if (!read.isString())
        shown = QString::number(double(read.asFloat())) + (read.format() == Value::Format::Money ? " money" : "");
    QCOMPARE(shown, value);
}

// Lists each text twice, once with the default signs and once with the German ones.
void ValueParserTest::shownTextIsReadAgain_data()
{
    QTest::addColumn<bool>("german");
    QTest::addColumn<QString>("text");
    for (const char *text : {"1,234.5", "5%", "1 1/2", "3-4i", "TRUE", "2012-03-04", "13:05", "'00123", "-0.07%"}) {
        QTest::newRow(text) << false << text;
        QString german = text;
        // The semicolon holds the place of the point while the signs are swapped: "1,234.5" turns
        // into "1,234;5", "1.234;5" and then "1.234,5". Without it the two signs would merge into
        // one.
        german.replace('.', ';').replace(',', '.').replace(';', ',');
        QTest::addRow("German %s", text) << true << german;
    }
}

// Compares two ways of writing a value, the formatter's text and the converter's text, by parsing
// both with the parser that made the value.
void ValueParserTest::shownTextIsReadAgain()
{
    QFETCH(bool, german);
    QFETCH(QString, text);

    CalculationSettings settings;
    if (german)
        setGerman(settings.locale());
    // The converter keeps to this parser and the formatter to that converter, so all share one set
    // of settings.
    const ValueParser parser(&settings);
    const ValueConverter converter(&parser);
    const Value value = parser.parse(text);

    const QString shown = ValueFormatter(&converter).formatText(value, Format::Generic).asString();
    const QString edited = converter.toString(value);
    // A text is shown without its apostrophe, so parsing "00123" again would give a number; only
    // the shown text is compared.
    if (value.isString()) {
        QCOMPARE(shown, value.asString());
    } else {
        QCOMPARE(described(parser.parse(shown)), described(value));
        QCOMPARE(described(parser.parse(edited)), described(value));
    }
}

// Needs no display, as it starts a core application without a GUI.
QTEST_GUILESS_MAIN(ValueParserTest)
#include "ValueParserTest.moc"
