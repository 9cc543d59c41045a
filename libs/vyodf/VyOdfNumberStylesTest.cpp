// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyGenStyles.h"
#include "VyOdfNumberStyles.h"
#include "VyOdfStylesReader.h"
#include "VyOdfWriteStore.h"
#include "VyXmlDocument.h"
#include "VyXmlWriter.h"

#include <QBuffer>
#include <QtTest>

#include <functional>
#include <memory>

using Format = VyOdfNumberStyles::NumericStyleFormat;
using Saving = std::function<QString(VyGenStyles &)>;
Q_DECLARE_METATYPE(Saving)
Q_DECLARE_METATYPE(VyOdfNumberStyles::Format)

namespace
{
/// The formats of a content.xml with these data styles.
QHash<QString, QPair<Format, VyXmlElement>> read(const std::function<void(VyXmlWriter &)> &write)
{
    // The buffer holds a whole document: the writer begins the root element, `write` fills it, and
    // `endElement()` closes it before the parser sees the bytes.
    QBuffer buffer;
    const std::unique_ptr<VyXmlWriter> writer(VyOdfWriteStore::createOasisXmlWriter(&buffer, "office:document-content"));
    write(*writer);
    writer->endElement();
    VyXmlDocument document;
    QString message;
    // A parse error only warns here. The tests notice it later, because looking up a name that
    // isn't in the result yields a default `Format`, with type `Text`, an empty pattern and
    // precision -1.
    if (!document.setContent(buffer.data(), &message))
        qWarning("%s", qPrintable(message));
    VyOdfStylesReader reader;
    // The flag is false, as `VyOdfReadStore` passes it for content.xml; styles.xml gets true.
    reader.createStyleMap(document, false);
    return reader.dataFormats();
}

// Sends a format through the XML and back. The name that `save` returns is the key for finding it
// again, so `save` has to return the name under which the style was really stored.
Format saveAndLoad(const Saving &save)
{
    VyGenStyles styles;
    const QString name = save(styles);
    return read([&](VyXmlWriter &writer) { styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, &writer); }).value(name).first;
}

// Reads styles written by hand, so the loader also meets markup that the save functions need not
// produce. The markup declares no namespaces and relies on the root element from `read()`.
QHash<QString, QPair<Format, VyXmlElement>> readMarkup(const QByteArray &markup)
{
    return read([&](VyXmlWriter &writer) { writer.addCompleteElement("<office:automatic-styles>" + markup + "</office:automatic-styles>"); });
}
}

// Tests the number styles in two ways: patterns that are saved, read and compared, and handwritten
// markup that is read and in some tests saved once more. Qt Test runs a slot once for each row of
// the `_data` slot of the same name; the last two slots have no rows and run once.
class VyOdfNumberStylesTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void numbers_data();
    void numbers();
    void datesAndTimes_data();
    void datesAndTimes();
    void localeFormats_data();
    void localeFormats();
    void fractions_data();
    void fractions();
    void foreignNumbers_data();
    void foreignNumbers();
    void foreignTimes_data();
    void foreignTimes();
    void textInPlaceOfTheNumber();
    void signOfNegatives();
};

// The dot separates decimals left open from none at all: "0" gives -1, "0." gives 0. Zeros before
// the dot don't count as decimals, so "00000" stays at -1 too.
void VyOdfNumberStylesTest::numbers_data()
{
    QTest::addColumn<QString>("pattern");
    QTest::addColumn<int>("precision");
    QTest::addColumn<bool>("isScientific");
    QTest::newRow("decimals left open") << "0" << -1 << false;
    QTest::newRow("no decimals") << "0." << 0 << false;
    QTest::newRow("two decimals") << "0.00" << 2 << false;
    QTest::newRow("leading zeros") << "00000" << -1 << false;
    QTest::newRow("exponent") << "0E+00" << -1 << true;
    QTest::newRow("exponent, no decimals") << "0.E+00" << 0 << true;
    QTest::newRow("exponent, two decimals") << "0.00E+00" << 2 << true;
}

void VyOdfNumberStylesTest::numbers()
{
    QFETCH(QString, pattern);
    QFETCH(int, precision);
    QFETCH(bool, isScientific);

    // Compares against the pattern and precision of the current row. A failing `QCOMPARE` returns
    // from the lambda only, so the checks that follow still run.
    const auto check = [&](const Saving &save, VyOdfNumberStyles::Format type, bool grouping, const QString &symbol, const QString &prefix, const QString &suffix) {
        const Format format = saveAndLoad(save);
        QCOMPARE(format.formatStr, pattern);
        QCOMPARE(format.precision, precision);
        QCOMPARE(format.type, type);
        QCOMPARE(format.thousandsSep, grouping);
        QCOMPARE(format.currencySymbol, symbol);
        QCOMPARE(format.prefix, prefix);
        QCOMPARE(format.suffix, suffix);
    };
    // Patterns with an exponent also go through `saveOdfNumberStyle()`, which has to see from the
    // pattern that the style is scientific.
    const auto type = isScientific ? VyOdfNumberStyles::Scientific : VyOdfNumberStyles::Number;
    check([&](VyGenStyles &s) { return VyOdfNumberStyles::saveOdfNumberStyle(s, pattern, "", "", false); }, type, false, "", "", "");
    // Blanks at the edges and the double blank must survive the XML, and without a style map the
    // leading minus stays part of the prefix.
    check([&](VyGenStyles &s) { return VyOdfNumberStyles::saveOdfNumberStyle(s, pattern, "- about", "  km ", true); }, type, true, "", "- about", "  km ");
    if (isScientific)
        return;
    // There is no parameter for grouping here, so "#,##" in the pattern asks for it. "#,##0.00"
    // must come back as "0.00" with `thousandsSep` set. The percent signs in prefix and suffix are
    // the caller's text and must not be mixed up with the one that belongs to the format.
    check([&](VyGenStyles &s) { return VyOdfNumberStyles::saveOdfPercentageStyle(s, "#,##" + pattern, "a%", "%"); }, VyOdfNumberStyles::Percentage, true, "", "a%", "%");
    check([&](VyGenStyles &s) { return VyOdfNumberStyles::saveOdfPercentageStyle(s, pattern, "", ""); }, VyOdfNumberStyles::Percentage, false, "", "", "");
    // The patterns don't say where the symbol stands, so the locale decides: behind the number in
    // German, before it in American English. The symbol has to be told from the prefix and suffix
    // on either side.
    for (const char *locale : {"de_DE", "en_US"}) {
        QLocale::setDefault(QLocale(locale));
        check([&](VyGenStyles &s) { return VyOdfNumberStyles::saveOdfCurrencyStyle(s, "#,##" + pattern, "CHF", "", ""); }, VyOdfNumberStyles::Currency, true, "CHF", "", "");
        check([&](VyGenStyles &s) { return VyOdfNumberStyles::saveOdfCurrencyStyle(s, pattern, "$", "p", "s"); }, VyOdfNumberStyles::Currency, false, "$", "p", "s");
    }
    // The default locale holds for the whole process and would otherwise carry over into later
    // rows and tests. Failed checks leave only the lambda, so this line is still reached.
    QLocale::setDefault(QLocale::c());
}

// A backslash makes the next character literal: "d \d\e MMMM" has the word "de" in it, and "d\\M"
// a single backslash. The blanks of " d " belong to the pattern and must not move to prefix or
// suffix.
void VyOdfNumberStylesTest::datesAndTimes_data()
{
    QTest::addColumn<QString>("pattern");
    QTest::addColumn<QString>("read");
    QTest::addColumn<bool>("isTime");
    for (const char *pattern : {"dd-MMM-yy", "dd-MMM-yyyy", "dd-M", "dd-MM", "dd/MM/yy", "dd/MM/yyyy", "MMM-yy", "MMMM-yy", "MMMM-yyyy", "dd/MMM", "dd/MM",
                                "dd/MMM/yyyy", "yyyy/MMM/dd", "yyyy-MMM-dd", "yyyy/MM/dd", "d MMMM yyyy", "MM/dd/yyyy", "MM/dd/yy", "MMM/dd/yy",
                                "MMM/dd/yyyy", "MMM-yyyy", "yyyy", "yy", "MMM/yy", "MMM/yyyy", "MMMM/yy", "MMMM/yyyy", "MM/yy", "MM-yy", "ddd d MMM yyyy",
                                "dddd d MMM yyyy", "X-yy", "dd.MM.yyyy hh:mm", "d \\d\\e MMMM", "d\\\\M", " d "})
        QTest::newRow(pattern) << pattern << pattern << false;
    // The one pattern that comes back in another spelling: five M are read as "X". "X-yy" itself
    // is in the list above and stays as it is.
    QTest::newRow("MMMMM-yy") << "MMMMM-yy" << "X-yy" << false;
    for (const char *pattern : {"hh:mm:ss", "hh:mm", "h:mm AP", "h:mm:ss AP", "hh \\h mm \\m\\i\\n ss \\s", "m:ss", "h:mm:ss", "h:mm", "H:mm"})
        QTest::newRow(pattern) << pattern << pattern << true;
}

void VyOdfNumberStylesTest::datesAndTimes()
{
    QFETCH(QString, pattern);
    QFETCH(QString, read);
    QFETCH(bool, isTime);
    const auto save = isTime ? &VyOdfNumberStyles::saveOdfTimeStyle : &VyOdfNumberStyles::saveOdfDateStyle;
    // The texts touch the pattern directly, so the border between them has to survive: with " d "
    // and "at 1 " two blanks meet, one from each. The lone backslash must not act as an escape for
    // what follows it.
    for (const QString &text : {QString(), QString("at 1 "), QString("\\")}) {
        const Format format = saveAndLoad([&](VyGenStyles &styles) { return save(styles, pattern, false, text, text); });
        QCOMPARE(format.formatStr, read);
        QCOMPARE(format.prefix, text);
        QCOMPARE(format.suffix, text);
        QCOMPARE(format.type, isTime ? VyOdfNumberStyles::Time : VyOdfNumberStyles::Date);
        // The spelling alone decides here. "h:mm" counts on past the day, while "H:mm", "hh:mm"
        // and "h:mm AP" don't.
        QCOMPARE(format.elapsed, QStringList({"m:ss", "h:mm:ss", "h:mm"}).contains(pattern));
    }
}

// The codes come back as an ordinary pattern: "%d" becomes "dd" and "%e" becomes "d". Letters
// between the codes are escaped one by one, since a bare "d" in "de" would be read as a day; comma
// and blank need no escape.
void VyOdfNumberStylesTest::localeFormats_data()
{
    QTest::addColumn<QString>("codes");
    QTest::addColumn<QString>("pattern");
    QTest::newRow("short") << "%d.%m.%Y" << "dd.MM.yyyy";
    QTest::newRow("without zeros") << "%e/%n/%y" << "d/M/yy";
    QTest::newRow("with words") << "%A %d de %B" << "dddd dd \\d\\e MMMM";
    QTest::newRow("short names") << "%a, %b" << "ddd, MMM";
}

void VyOdfNumberStylesTest::localeFormats()
{
    QFETCH(QString, codes);
    QFETCH(QString, pattern);
    QCOMPARE(saveAndLoad([&](VyGenStyles &s) { return VyOdfNumberStyles::saveOdfDateStyle(s, codes, true, "", ""); }).formatStr, pattern);
}

void VyOdfNumberStylesTest::fractions_data()
{
    QTest::addColumn<QString>("pattern");
    for (const char *pattern : {"# ?/2", "# ?/4", "# ?/8", "# ?/16", "# ?/10", "# ?/100", "# ?/?", "# \?\?/\?\?", "# \?\?\?/\?\?\?"})
        QTest::newRow(pattern) << pattern;
}

void VyOdfNumberStylesTest::fractions()
{
    QFETCH(QString, pattern);
    const Format format = saveAndLoad([&](VyGenStyles &s) { return VyOdfNumberStyles::saveOdfFractionStyle(s, pattern, "p", "s"); });
    QCOMPARE(format.formatStr, pattern);
    QCOMPARE(format.type, VyOdfNumberStyles::Fraction);
    QCOMPARE(format.prefix, QString("p"));
    QCOMPARE(format.suffix, QString("s"));
}

void VyOdfNumberStylesTest::foreignNumbers_data()
{
    QTest::addColumn<QByteArray>("markup");
    QTest::addColumn<QString>("prefix");
    QTest::addColumn<QString>("suffix");
    const auto row = [](const char *name, const QByteArray &markup, const char *prefix, const char *suffix) {
        QTest::newRow(name) << markup << prefix << suffix;
    };
    // Each row needs two decimals and a style named "N", because `foreignNumbers()` expects these
    // without a column for them.
    const QByteArray number = "<number:number number:decimal-places='2'/>";
    // A blank next to the number is not part of the suffix, so " km" is read as "km".
    row("text behind", "<number:number-style style:name='N'>" + number + "<number:text> km</number:text></number:number-style>", "", "km");
    row("brackets", "<number:number-style style:name='N'><number:text>(</number:text>" + number + "<number:text>)</number:text></number:number-style>", "(", ")");
    // The percent sign and its blank belong to the format, so nothing is left for the suffix; the
    // next row has the sign in front.
    row("percent sign", "<number:percentage-style style:name='N'>" + number + "<number:text> %</number:text></number:percentage-style>", "", "");
    row("percent sign in front", "<number:percentage-style style:name='N'><number:text>%</number:text>" + number + "</number:percentage-style>", "", "");
    row("blank before the symbol", "<number:currency-style style:name='N'>" + number + "<number:text> </number:text><number:currency-symbol>x</number:currency-symbol></number:currency-style>", "", "");
    // With one zero for each digit, the pattern would take about 4 GB at two bytes per character.
    // The size check in `foreignNumbers()` requires the loader to stop long before that.
    row("hostile digits", "<number:number-style style:name='N'><number:number number:decimal-places='2' number:min-integer-digits='2000000000'/></number:number-style>", "", "");
}

void VyOdfNumberStylesTest::foreignNumbers()
{
    QFETCH(QByteArray, markup);
    QFETCH(QString, prefix);
    QFETCH(QString, suffix);
    const Format format = readMarkup(markup).value("N").first;
    QCOMPARE(format.precision, 2);
    QVERIFY(format.formatStr.endsWith("0.00"));
    QVERIFY(format.formatStr.size() < 40);
    QCOMPARE(format.prefix, prefix);
    QCOMPARE(format.suffix, suffix);
}

// The markup starts inside the opening tag of the time style, so that a row can add an attribute
// before the ">" or close the tag at once.
void VyOdfNumberStylesTest::foreignTimes_data()
{
    QTest::addColumn<QByteArray>("markup");
    QTest::addColumn<QString>("pattern");
    QTest::addColumn<bool>("elapsed");
    const auto row = [](const char *name, const QByteArray &markup, const char *pattern, bool elapsed) {
        QTest::newRow(name) << markup << pattern << elapsed;
    };
    const QByteArray minutes = "<number:text>:</number:text><number:minutes number:style='long'/>";
    // The first two would be counted past the day once they are saved.
    row("hour of the day", "><number:hours/>" + minutes, "H:mm", false);
    // The escaped colon keeps this apart from "m:ss", which stands for minutes that count on past
    // the hour.
    row("minute of the hour", "><number:minutes/><number:text>:</number:text><number:seconds number:style='long'/>", "m\\:ss", false);
    row("sum of minutes with zero", " number:truncate-on-overflow='false'><number:minutes number:style='long'/><number:text>:</number:text><number:seconds number:style='long'/>", "mm:ss", true);
    // Here the attribute says that the hours count on. The pattern can't, as "hh:mm" alone means
    // the hour of the day.
    row("sum of hours with zero", " number:truncate-on-overflow='false'><number:hours number:style='long'/>" + minutes, "hh:mm", true);
}

void VyOdfNumberStylesTest::foreignTimes()
{
    QFETCH(QByteArray, markup);
    QFETCH(QString, pattern);
    QFETCH(bool, elapsed);
    const Format format = readMarkup("<number:time-style style:name='N'" + markup + "</number:time-style>").value("N").first;
    QCOMPARE(format.formatStr, pattern);
    QCOMPARE(format.elapsed, elapsed);
    // The second trip has to keep `elapsed` as well. "hh:mm" would lose it in
    // `saveOdfTimeStyle()`, so sums are saved as durations.
    const Format again = saveAndLoad([&](VyGenStyles &s) {
        return elapsed ? VyOdfNumberStyles::saveOdfDurationStyle(s, format.formatStr, "", "")
                       : VyOdfNumberStyles::saveOdfTimeStyle(s, format.formatStr, false, "", "");
    });
    QCOMPARE(again.formatStr, pattern);
    QCOMPARE(again.elapsed, elapsed);
}

void VyOdfNumberStylesTest::textInPlaceOfTheNumber()
{
    const Format format = readMarkup("<number:number-style style:name='N'><number:text>Off</number:text></number:number-style>").value("N").first;
    QCOMPARE(format.formatStr, QString());
    // An empty pattern must not gain a number when it is saved, or "Off" would be followed by
    // digits after the next loading.
    const Format again = saveAndLoad([&](VyGenStyles &s) { return VyOdfNumberStyles::saveOdfNumberStyle(s, format.formatStr, format.prefix, format.suffix, false); });
    QCOMPARE(again.formatStr, QString());
    QCOMPARE(again.prefix, QString("Off"));
}

void VyOdfNumberStylesTest::signOfNegatives()
{
    // This piece also closes the style element, so "P" and "N" only open theirs. "two" and "three"
    // have a map behind the number and close the element themselves.
    const QByteArray number = "<number:number/></number:number-style>";
    // clang-format off
    const auto formats = readMarkup("<number:number-style style:name='P'>" + number
        + "<number:number-style style:name='N'><number:text>-</number:text>" + number
        + "<number:number-style style:name='two'><number:text>- a </number:text><number:number/><style:map style:condition='value()&gt;=0' style:apply-style-name='P'/></number:number-style>"
        + "<number:number-style style:name='three'><number:text>-</number:text><number:number/><style:map style:condition='value()&lt;0' style:apply-style-name='N'/></number:number-style>");
    // clang-format on
    QCOMPARE(formats.value("two").first.prefix, QString(" a"));
    // With non-negative values mapped to "P", style "two" itself is left with the negatives. Its
    // minus is therefore taken as the sign, and "- a " loses that and the blank next to the
    // number, leaving " a".
    QCOMPARE(formats.value("two").first.styleMaps, (QList<QPair<QString, QString>>{{"value()>=0", "P"}}));
    // "N" has no map of its own. It counts as a style for negatives because "three", which comes
    // later in the markup, names it for values below zero.
    QCOMPARE(formats.value("N").first.prefix, QString());
    // "three" hands the negatives to "N" and keeps the other values, so its minus is plain text
    // and stays.
    QCOMPARE(formats.value("three").first.prefix, QString("-"));
}

// Runs with a `QCoreApplication`, so no display is needed.
QTEST_GUILESS_MAIN(VyOdfNumberStylesTest)
#include "VyOdfNumberStylesTest.moc"
