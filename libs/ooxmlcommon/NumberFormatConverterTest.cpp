// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NumberFormatConverter.h"

#include <QtTest>
#include <VyGenStyles.h>
#include <VyXmlWriter.h>

// Checks how number-format codes are turned into ODF data styles, by comparing the XML that a
// style writes with short expected strings. Each `_data` slot fills a table, and Qt Test runs the
// slot of the same name once for each of its rows. `written` brings a style to the short form that
// the tables use, so a change there touches the expectations of `codes`, `sections` and
// `usualDate` alike. `dates` and `colors` test the two smaller functions without writing a style.
// The default locale is the one state that slots could pass on to each other, so `usualDate` sets
// it to C before it compares.
class NumberFormatConverterTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void codes_data();
    void codes();
    void sections_data();
    void sections();
    void dates_data();
    void dates();
    void usualDate();
    void colors();
};

namespace
{
/// The style as it is written, without its names: "number-style <number:number …/>".
QString written(const VyGenStyle &style)
{
    // A fresh collection holds this style alone. Styles that it maps to stay in the caller's
    // collection and don't show up in the text.
    VyGenStyles styles;
    styles.insert(style, "N");
    QBuffer buffer;
    {
        // The inner scope ends the writer's life before the buffer is read.
        VyXmlWriter writer(&buffer);
        writer.startElement("x");
        styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, &writer);
        writer.endElement();
    }
    QString text = QString::fromUtf8(buffer.data());
    // These patterns are tied to the start and end of the text, so the wrapper element "x" has to
    // stay the outermost one.
    text.remove(QRegularExpression("^<x><office:automatic-styles>|</office:automatic-styles></x>$"));
    text.remove(QRegularExpression(" style:name=\"[^\"]*\""));
    text.remove(QRegularExpression("</number:[a-z]+-style>$"));
    // The type of the style and its attributes move in front of the content: `<number:date-style
    // number:country="FR">` becomes `date number:country="FR" `.
    text.replace(QRegularExpression("^<number:([a-z]+)-style([^>]*)>"), "\\1\\2 ");
    // The prefix goes last, since the two patterns above still look for it. Double quotes become
    // single ones so that the tables need no escapes.
    return text.replace("number:", QString()).replace('"', '\'');
}
}

// Each row gives a code and the style expected for it, first numbers and texts, then dates and
// times.
void NumberFormatConverterTest::codes_data()
{
    QTest::addColumn<QString>("code");
    QTest::addColumn<QString>("style");

    const QString plain = "<number decimal-places='0' min-integer-digits='1'/>";
    const QString cents = "<number decimal-places='2' min-integer-digits='1' grouping='true'/>";
    QTest::newRow("decimals") << "0.00" << "number <number decimal-places='2' min-integer-digits='1'/>";
    QTest::newRow("grouping") << "#,##0" << "number <number decimal-places='0' min-integer-digits='1' grouping='true'/>";
    // Three places at most, of which only the one written as 0 is always shown.
    QTest::newRow("decimals when needed") << "0.0##" << "number <number decimal-places='3' loext:min-decimal-places='1' min-integer-digits='1'/>";
    // The 0 at the end forces the place before it to be shown too, so both are fixed and no
    // smaller minimum is written.
    QTest::newRow("decimals before one that is always shown") << "0.#0" << "number <number decimal-places='2' min-integer-digits='1'/>";
    // Each comma behind the digits divides by 1000, and two of them make 1000 * 1000 = 1000000.
    QTest::newRow("in millions") << "#,##0.0,,\"M\"" << "number <number decimal-places='1' display-factor='1000000' min-integer-digits='1' grouping='true'/><text>M</text>";
    // Three places before the point make the exponent move in steps of 3, while the single 0 among
    // them asks for one digit.
    QTest::newRow("exponents of 3, 6, 9") << "##0.0E+0" << "number <scientific-number decimal-places='1' min-integer-digits='1' min-exponent-digits='1' exponent-interval='3'/>";
    QTest::newRow("exponent") << "0.00E+00" << "number <scientific-number decimal-places='2' min-integer-digits='1' min-exponent-digits='2'/>";
    QTest::newRow("fraction") << "# ?/?" << "number <fraction min-integer-digits='0' min-numerator-digits='1' min-denominator-digits='1'/>";
    QTest::newRow("fraction above one") << "?\?/?\?" << "number <fraction min-numerator-digits='2' min-denominator-digits='2'/>";
    QTest::newRow("eighths") << "# ?/8" << "number <fraction min-integer-digits='0' min-numerator-digits='1' denominator-value='8'/>";
    QTest::newRow("percent") << "0%" << "percentage " + plain + "<text>%</text>";
    // A semicolon in quotes doesn't begin a new section, and the quoted text joins the space
    // behind it into one text.
    QTest::newRow("text around") << "\"a;b\" 0\\m" << "number <text>a;b </text>" + plain + "<text>m</text>";
    QTest::newRow("parentheses stay") << "(0)" << "number <text>(</text>" + plain + "<text>)</text>";
    QTest::newRow("sign at the left edge") << "-* 0" << "number <text>-</text><loext:fill-character> </loext:fill-character>" + plain;
    // The space before the fill character moves behind it and joins the "x". In the row above, the
    // minus stays in front.
    QTest::newRow("texts stay together at the right edge") << " * \"x\"0" << "number <loext:fill-character> </loext:fill-character><text> x</text>" + plain;
    // The position counts the digits to the right of the text: two of the five follow the hyphen.
    QTest::newRow("text inside a number") << "000-00" << "number <number decimal-places='0' min-integer-digits='5'><embedded-text position='2'>-</embedded-text></number>";
    // Seven digits follow the ") " and four the "-". The first parenthesis comes before all digits
    // and so stays an ordinary text.
    QTest::newRow("phone number") << "(###) ###-####" << "number <text>(</text><number decimal-places='0' min-integer-digits='0'><embedded-text position='7'>) </embedded-text><embedded-text position='4'>-</embedded-text></number>";
    QTest::newRow("colour") << "[Red]0" << "number <style:text-properties fo:color='#ff0000'/>" + plain;
    QTest::newRow("currency behind") << "#,##0.00 [$\u20ac-407]" << "currency " + cents + "<text> </text><currency-symbol language='de' country='DE'>\u20ac</currency-symbol>";
    QTest::newRow("currency in front") << "[$\u20ac-407] #,##0.00" << "currency <currency-symbol language='de' country='DE'>\u20ac</currency-symbol><text> </text>" + cents;
    // Brackets with a language but no symbol make no currency, and a plain number doesn't keep the
    // language. The month in French below does keep it.
    QTest::newRow("language alone") << "[$-409]0" << "number " + plain;
    QTest::newRow("cell's text") << "@" << "text <text-content/>";

    QTest::newRow("date") << "dd/mm/yyyy" << "date <day style='long'/><text>/</text><month style='long'/><text>/</text><year style='long'/>";
    QTest::newRow("date with points") << "d.m.yy" << "date <day/><text>.</text><month/><text>.</text><year/>";
    QTest::newRow("month name") << "mmm d, yyyy" << "date <month textual='true'/><text> </text><day/><text>, </text><year style='long'/>";
    QTest::newRow("month in French") << "[$-40C]mmmm" << "date country='FR' language='fr' <month style='long' textual='true'/>";
    QTest::newRow("first letter of the month") << "mmmmm" << "date <month orvanta:number-length='extra-short' textual='true'/>";
    // The letter m means a month here, but minutes next to hours or seconds, as the rows for times
    // show.
    QTest::newRow("month alone") << "mm" << "date <month style='long'/>";
    QTest::newRow("month after a day") << "d/m" << "date <day/><text>/</text><month/>";
    QTest::newRow("weekday as Japanese has it") << "d(aaa)" << "date <day/><text>(</text><day-of-week/><text>)</text>";
    QTest::newRow("weekday") << "dddd" << "date <day-of-week style='long'/>";
    QTest::newRow("time") << "h:mm:ss AM/PM" << "time <hours/><text>:</text><minutes style='long'/><text>:</text><seconds style='long'/><text> </text><am-pm/>";
    QTest::newRow("halves of the day in English") << "[$-409]h AM/PM" << "time country='US' language='en' <hours/><text> </text><am-pm/>";
    QTest::newRow("minutes behind seconds") << "ss:mm" << "time <seconds style='long'/><text>:</text><minutes style='long'/>";
    QTest::newRow("minutes before seconds") << "mm:ss.0" << "time <minutes style='long'/><text>:</text><seconds style='long' decimal-places='1'/>";
    // Brackets around the hours let them count on past 24, which ODF expresses by not truncating.
    QTest::newRow("hours beyond a day") << "[h]:mm" << "time truncate-on-overflow='false' <hours/><text>:</text><minutes style='long'/>";
}

void NumberFormatConverterTest::codes()
{
    QFETCH(QString, code);
    QTEST(written(NumberFormatConverter::convert(code, nullptr)), "style");
}

// The conditions are those of the maps in the last section's style, in order. "-" stands for a
// number style without maps.
void NumberFormatConverterTest::sections_data()
{
    QTest::addColumn<QString>("code");
    QTest::addColumn<QStringList>("conditions"); // none: no number style at all

    QTest::newRow("general") << "General" << QStringList();
    QTest::newRow("general in some language") << "[$-409]General" << QStringList();
    QTest::newRow("mixed up") << "0 d" << QStringList();
    QTest::newRow("a fraction of decimals") << "0.0/4" << QStringList();
    QTest::newRow("empty") << "" << QStringList();
    QTest::newRow("one") << "0" << QStringList("-");
    // The section for texts is dropped, so the date is the only one left and needs no condition.
    QTest::newRow("section for texts") << "yyyy\\-mm\\-dd;@" << QStringList("-");
    // The last section is the style itself, so two sections give one map, from the first.
    QTest::newRow("two") << "0;-0" << QStringList("value()>=0");
    QTest::newRow("three, the last for zero") << "0;-0;\"none\"" << QStringList({"value()>0", "value()<0"});
    QTest::newRow("conditions of their own") << "[>=1000]0,;[<>5]0;\"five\"" << QStringList({"value()>=1000", "value()!=5"});
    QTest::newRow("nothing for some") << "0;;" << QStringList({"value()>0", "value()<0", "value()=0"});
    // Sections beyond the usual ones add no conditions.
    QTest::newRow("too many") << "0;0;0;0;0;0;0" << QStringList({"value()>0", "value()<0", "value()=0"});
}

void NumberFormatConverterTest::sections()
{
    QFETCH(QString, code);
    QFETCH(QStringList, conditions);
    VyGenStyles styles;
    const VyGenStyle style = NumberFormatConverter::convert(code, &styles);
    // A style must be missing exactly where the row lists no conditions.
    QCOMPARE(style.type() == NumberFormatConverter::noNumberStyle, conditions.isEmpty());
    if (conditions.isEmpty())
        return;
    QStringList found;
    // The XML has > and < escaped, so they are turned back before they are compared. The single
    // quotes in the pattern are those that `written` puts in.
    auto maps = QRegularExpression("condition='([^']*)'").globalMatch(written(style).replace("&gt;", ">").replace("&lt;", "<"));
    while (maps.hasNext())
        found << maps.next().captured(1);
    QCOMPARE(found.isEmpty() ? QStringList("-") : found, conditions);
}

// Only letters that stand for parts of a date count: the d in "days" is quoted text and the d in
// [Red] belongs to a colour name, while a time alone is no date.
void NumberFormatConverterTest::dates_data()
{
    QTest::addColumn<QString>("code");
    QTest::addColumn<bool>("isDate");

    QTest::newRow("date") << "m/d/yy" << true;
    QTest::newRow("month alone") << "mmm" << true;
    QTest::newRow("time") << "h:mm" << false;
    QTest::newRow("letters in quotes") << "0 \"days\"" << false;
    QTest::newRow("letters in brackets") << "[Red]0" << false;
}

void NumberFormatConverterTest::dates()
{
    QFETCH(QString, code);
    QTEST(NumberFormatConverter::isDateFormat(code), "isDate");
}

void NumberFormatConverterTest::usualDate()
{
    QLocale::setDefault(QLocale("de_DE"));
    const QString style = written(NumberFormatConverter::convert("M/D/YYYY", nullptr));
    QLocale::setDefault(QLocale("bg_BG")); // which writes "г." behind it
    const QString withText = written(NumberFormatConverter::convert("M/D/YYYY", nullptr));
    // A failing check leaves the function at once, so the locale is put back before the checks;
    // otherwise later slots would run with the Bulgarian one.
    QLocale::setDefault(QLocale::c());
    QVERIFY2(withText.endsWith(QString::fromUtf8("<text> г.</text>")), qPrintable(withText));
    // Order, points and long forms come from the German locale, not from the code, which has the
    // month first and slashes.
    QCOMPARE(style, QString("date automatic-order='true' <day style='long'/><text>.</text><month style='long'/><text>.</text><year style='long'/>"));
}

void NumberFormatConverterTest::colors()
{
    // Numbered colours come from a palette: number 10 is a darker green than the one named "Green"
    // below.
    QCOMPARE(NumberFormatConverter::colorFromName("Color10"), QColor(0x00, 0x80, 0x00));
    QCOMPARE(NumberFormatConverter::colorFromName("blue"), QColor(Qt::blue));
    QCOMPARE(NumberFormatConverter::colorFromName("Green"), QColor(Qt::green));
    QVERIFY(!NumberFormatConverter::colorFromName("Color4711").isValid());
    // Brackets can also hold hours, as in [h]:mm, so such letters must not pass for a colour.
    QVERIFY(!NumberFormatConverter::colorFromName("hh").isValid());
}

QTEST_GUILESS_MAIN(NumberFormatConverterTest)
#include "NumberFormatConverterTest.moc"
