// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalculationSettings.h"
#include "Cell.h"
#include "Condition.h"
#include "Currency.h"
#include "Localization.h"
#include "Map.h"
#include "Sheet.h"
#include "StyleManager.h"
#include "StyleStorage.h"

#include <VyGenStyle.h>
#include <VyGenStyles.h>
#include <VyOdfStylesReader.h>
#include <VyOdfWriteStore.h>
#include <VyXmlDocument.h>
#include <VyXmlWriter.h>

#include <QBrush>
#include <MarkupBuffer.h>
#include <QBuffer>
#include <QFont>
#include <QPen>
#include <QRegion>
#include <QTest>

#include <memory>

using namespace Orvanta::Abacon;

namespace
{
/// A workbook's named styles and the looks of cells in column A.
class StyledColumn
{
public:
    // The map is declared above the storage, so it is built first and destroyed last, and the
    // storage can hold a pointer to it for its whole life.
    StyledColumn()
        : storage(&map) { }

    /// Cell n wears the style names[n].
    void load(const QByteArray &styles, const QStringList &names)
    {
        // The styles handed in carry no namespace declarations of their own, so a root element
        // that declares the prefixes is wrapped around them. Without it the XML would not parse
        // with namespaces.
        QByteArray text = "<office:document-content";
        // The first word of an entry goes into the URN and the last one is the prefix. "drawing
        // draw" gives xmlns:draw with "drawing" in the URN, while "office" has one word that
        // serves as both.
        for (const char *ns : {"office", "style", "text", "table", "drawing draw", "xsl-fo-compatible fo", "datastyle number", "svg-compatible svg"}) {
            const QList<QByteArray> words = QByteArray(ns).split(' ');
            text += " xmlns:" + words.last() + "=\"urn:oasis:names:tc:opendocument:xmlns:" + words.first() + ":1.0\"";
        }
        // These two namespaces do not follow the pattern of the loop and are written out.
        // Attributes such as loext:min-decimal-places in the tests below depend on them.
        read(text + " xmlns:loext=\"urn:org:documentfoundation:names:experimental:office:xmlns:loext:1.0\" xmlns:orvanta=\"urn:orvanta:names:odf-extension:1.0\">" + styles + "</office:document-content>", names);
    }

    // Sends the column through a whole save and load. The result is a fresh column with its own
    // map, so a look can only reach it through the written XML and the list of style names. Row n
    // stays row n, because names are gathered from row 1 upwards and read() hands out rows in the
    // same order.
    std::unique_ptr<StyledColumn> savedAndLoaded() const
    {
        // The named styles go in before the cells, since the cells' own styles refer to them as
        // parents.
        VyGenStyles styles;
        map.styleManager()->saveOdf(styles);
        QStringList names;
        // Rows count from 1, so the style of row n ends up at names[n - 1].
        for (int row = 1; row <= count; ++row) {
            VyGenStyle target;
            // Returns the name under which the look is found in the collection. A new target is
            // used for each row so that properties of one cell do not leak into the next.
            names += look(row).saveOdf(target, styles, map.styleManager());
        }

        // The buffer is in memory and is read back through data(), so no file is involved.
        QBuffer buffer;
        buffer.open(QIODevice::ReadWrite);
        std::unique_ptr<VyXmlWriter> writer(VyOdfWriteStore::createOasisXmlWriter(&buffer, "office:document-content"));
        // Named and automatic styles are written below the same root element, which lets read()
        // find both kinds in one document, just as load() provides them.
        styles.saveOdfStyles(VyGenStyles::DocumentStyles, writer.get());
        styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, writer.get());
        // Closes the root element that the writer was created with. The text has to be complete
        // before it is parsed below.
        writer->endElement();
        writer->endDocument();

        auto result = std::make_unique<StyledColumn>();
        result->read(buffer.data(), names);
        return result;
    }

    // The point is column, then row, so look(2) asks for A2. A row without a style of its own
    // gives the look of a plain cell.
    Style look(int row) const { return storage.contains(QPoint(1, row)); }

    // Must stay in front of the storage, which is constructed with its address.
    Map map;
    StyleStorage storage;
    // Filled while automatic styles are loaded. Tests look here to see whether a data style was
    // mistaken for conditional formatting.
    QHash<QString, Conditions> conditions;
    // The number of rows that savedAndLoaded() writes, starting from row 1. read() raises it by
    // one per name; a test that fills the storage directly, or wants a plain cell, has to set it
    // by hand.
    int count = 0;

private:
    // Parses the document, loads named styles, then automatic ones, and gives one row to each
    // name. A name that appears twice gets two rows.
    void read(const QByteArray &text, const QStringList &names)
    {
        VyXmlDocument document;
        QString message;
        // On failure this macro returns from read() alone, not from the test. The failure is
        // recorded, and the test runs on with a column that got no rows.
        QVERIFY2(document.setContent(text, &message), qPrintable(message));
        VyOdfStylesReader reader;
        reader.createStyleMap(document, false);
        // Named styles come first, because the lookup of parents further down asks the style
        // manager for them.
        map.styleManager()->loadOdfStyleTemplate(reader, &map);
        const QHash<QString, Style> autoStyles = map.styleManager()->loadOdfAutoStyles(reader, conditions, map.parser());

        // The looks are collected and put into the storage in one go after the loop.
        QList<QPair<QRegion, Style>> styles;
        // Each name is looked up among the automatic styles first. If it is not there it is taken
        // as a named style, and the cell gets nothing but that style as its parent, as
        // "My_20_Head" does in the first test.
        for (const QString &name : names) {
            Style style;
            style.setDefault();
            if (autoStyles.contains(name))
                style.merge(autoStyles[name]);
            else
                style.setParentName(map.styleManager()->style(name)->name());
            // The count is raised before it is used, so the first name lands in row 1, and the
            // count is the last used row when the loop ends.
            styles.append({QRegion(1, ++count, 1, 1), style});
        }
        storage.load(styles);
        // Comes last, when the looks are in the storage and the automatic styles have been merged
        // into them.
        map.styleManager()->releaseUnusedAutoStyles();
    }
};

// A chain of styles that override one another: ce1 builds on My_20_Head, that on Base, and that on
// Default. ce1 undoes what its parent sets, namely bold, the border and the missing protection.
// ce2 names a parent that does not exist. ce3 repeats the number format and margin that it would
// inherit from Base anyway. Two styles have a display name that differs from their name in the
// file.
const char foreignStyles[] = R"(
<office:styles>
 <style:default-style style:family="table-cell"><style:text-properties fo:font-size="11pt"/></style:default-style>
 <number:number-style style:name="N2"><number:number number:decimal-places="2" number:min-integer-digits="1"/></number:number-style>
 <style:style style:name="Default" style:family="table-cell"/>
 <style:style style:name="Base" style:family="table-cell" style:parent-style-name="Default" style:data-style-name="N2">
  <style:paragraph-properties fo:margin-left="10pt"/>
  <style:text-properties fo:color="#ff0000" fo:font-size="12pt"/></style:style>
 <style:style style:name="My_20_Head" style:display-name="My Head" style:family="table-cell" style:parent-style-name="Base">
  <style:table-cell-properties fo:border="1pt solid #000000" style:cell-protect="none"/>
  <style:text-properties fo:font-weight="bold" fo:font-size="14pt"/></style:style>
 <style:style style:name="Mine" style:display-name="custom-style1" style:family="table-cell" style:parent-style-name="Default">
  <style:text-properties fo:font-size="20pt"/></style:style>
</office:styles>
<office:automatic-styles>
 <number:number-style style:name="N3"><number:number number:decimal-places="3" number:min-integer-digits="1"/></number:number-style>
 <style:style style:name="ce1" style:family="table-cell" style:parent-style-name="My_20_Head" style:data-style-name="N3">
  <style:table-cell-properties fo:border="none" style:cell-protect="protected"/>
  <style:text-properties fo:font-weight="normal"/><style:paragraph-properties fo:margin-left="15pt"/></style:style>
 <style:style style:name="ce2" style:family="table-cell" style:parent-style-name="Gone"><style:text-properties fo:font-style="italic"/></style:style>
 <style:style style:name="ce3" style:family="table-cell" style:parent-style-name="My_20_Head" style:data-style-name="N2">
  <style:text-properties fo:font-style="oblique"/><style:paragraph-properties fo:margin-left="10pt"/></style:style>
</office:automatic-styles>)";
}

// Most tests set up a StyledColumn, look at a cell, send the column through savedAndLoaded() and
// look again. Qt Test calls the private slots by itself; a slot whose name ends in _data fills the
// table for the slot of the same name, which then runs once per row.
class StyleOdfTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void foreignStylesStayAsTheyAre();
    void styleMadeFromAPlainCell();
    void formatTypes_data();
    void formatTypes();
    void foreignNumberFormats_data();
    void foreignNumberFormats();
    void formatsShowAndComeBackWhole_data();
    void formatsShowAndComeBackWhole();
    void signsAndWordsAroundContents();
    void negativeNumbers();
    void namedStyleBesideAnUnusualDefault();
    void bordersThatPensCannotDraw();
    void framesOfTurnedTexts();
    void attributes();
    void fontsHoldForAllScripts();
    void fontsOfOtherScripts_data();
    void fontsOfOtherScripts();
    void usualFont();
    void conditionsLeaveFontsAlone();
    void damagedStyles();
};

// Loads styles with inheritance, overrides and a missing parent, and checks that neither the looks
// nor the list of named styles drift over repeated saving.
void StyleOdfTest::foreignStylesStayAsTheyAre()
{
    auto column = std::make_unique<StyledColumn>();
    // The order of the names fixes the rows used below: ce1 is row 1, My_20_Head row 2, ce2 row 3,
    // Default row 4, ce3 row 5 and Mine row 6.
    column->load(foreignStyles, {"ce1", "My_20_Head", "ce2", "Default", "ce3", "Mine"});

    // Round 0 checks what was loaded from the text above, rounds 1 to 3 what came back after one,
    // two and three savings. An error that adds up a little with each saving shows in the later
    // rounds.
    for (int round = 0; round < 4; ++round) {
        const Style cell = column->look(1);
        // The parent is known by its display name, not by the encoded name "My_20_Head" that the
        // file uses for reference.
        QCOMPARE(cell.parentName(), QString("My Head"));
        QCOMPARE(cell.precision(), 3);
        QCOMPARE(cell.indentation(), 15.0);
        QCOMPARE(cell.fontSize(), 14.0); // the nearest ancestor's
        // Set neither by ce1 nor by its parent; the colour comes from Base, two steps up.
        QCOMPARE(cell.fontColor(), QColor(Qt::red));
        // This line and the next two check values that ce1 sets back to the usual ones. If saving
        // dropped them for being usual, the parent's bold text, lifted protection and border would
        // return.
        QVERIFY(!cell.bold());
        QVERIFY(!cell.notProtected());
        QCOMPARE(cell.leftBorderPen().style(), Qt::NoPen);

        const Style named = column->look(2);
        QVERIFY(named.bold());
        QVERIFY(named.notProtected());
        // The named style has no data style of its own. Two decimals and the indentation of 10
        // reach it from Base.
        QCOMPARE(named.precision(), 2);
        QCOMPARE(named.indentation(), 10.0);

        QVERIFY(column->look(3).italic());
        // The parent "Gone" cannot be found, so the size falls back to the 11pt of the default
        // style for table cells, while the cell's own italics stay.
        QCOMPARE(column->look(3).fontSize(), 11.0);
        QVERIFY(column->look(4).isDefault());

        QCOMPARE(column->look(6).fontSize(), 20.0); // called like a style in saved files

        // Precision and indentation of this cell equal those inherited from Base. They have to
        // read the same whether saving writes them again or leaves them to the parent.
        const Style sameAsParent = column->look(5);
        QVERIFY(sameAsParent.italic());
        QCOMPARE(sameAsParent.precision(), 2);
        QCOMPARE(sameAsParent.indentation(), 10.0);
        // Checks the order as well as the names. No automatic style may turn into a named one, and
        // "Mine" goes by its display name.
        QCOMPARE(column->map.styleManager()->styleNames(), QStringList({"Default", "Base", "My Head", "custom-style1"}));
        column = column->savedAndLoaded();
    }
}

// A style made by merging the look of a plain cell, and one that sets nothing at all, must both
// survive saving.
void StyleOdfTest::styleMadeFromAPlainCell()
{
    StyledColumn column;
    // Nothing is loaded, so the storage is empty and row 1 is a plain cell. The count makes
    // savedAndLoaded() write it nevertheless.
    column.count = 1;
    auto *const alert = new CustomStyle("Alert");
    alert->merge(column.look(1));
    alert->setFontColor(Qt::red);
    column.map.styleManager()->insertStyle(alert);
    column.map.styleManager()->insertStyle(new CustomStyle("Empty"));

    const auto loaded = column.savedAndLoaded();
    QCOMPARE(loaded->map.styleManager()->styleNames(), QStringList({"Default", "Alert", "Empty"}));
    QCOMPARE(loaded->map.styleManager()->style("Alert")->fontColor(), QColor(Qt::red));
    // The plain cell must not pick up the red of the style that was made from it.
    QVERIFY(!loaded->look(1).fontColor().isValid());
}

// Lists built-in format types, each with the type expected after loading.
void StyleOdfTest::formatTypes_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<int>("expected");

    // Types that look the same come back as one of them.
    // clang-format off
    const QHash<int, int> twins{{Format::ShortDate, Format::Date16}, {Format::Time, Format::Time5}, {Format::Time1, Format::Time6},
                                {Format::Date26, Format::Date14}, {Format::Date31, Format::Date4}};
    // clang-format on
    QList<int> types{Format::Generic, Format::Number, Format::Text, Format::Money, Format::Percentage, Format::Scientific, Format::ShortDate, Format::LongDate, Format::DateTime};
    // The three loops walk through ranges of the enumeration, so a type added between the bounds
    // is tested without a change here, and one added outside them is not.
    for (int type = Format::Time; type <= Format::Time9; ++type)
        types += type;
    for (int type = Format::Fraction2; type <= Format::FractionThreeDigits; ++type)
        types += type;
    for (int type = Format::Date1; type <= Format::Date35; ++type)
        types += type;
    // A type without a twin expects itself. ShortDate, for example, has to come back as Date16,
    // whereas Date16 comes back as Date16.
    for (int type : qAsConst(types))
        QTest::addRow("%d", type) << type << twins.value(type, type);
}

// Saves a cell that has nothing set but its format type and looks at what the data style brings
// back.
void StyleOdfTest::formatTypes()
{
    QFETCH(int, type);
    QFETCH(int, expected);
    StyledColumn column;
    column.count = 1;
    Style style;
    style.setFormatType(Format::Type(type));
    column.storage.insert(Region(1, 1), style);

    const Style loaded = column.savedAndLoaded()->look(1);
    QCOMPARE(int(loaded.formatType()), expected);
    // For money the value is compared with itself, so whatever pattern was loaded passes. The
    // other types must come back as built-in ones, without a pattern.
    QCOMPARE(loaded.customFormat(), type == Format::Money ? loaded.customFormat() : QString()); // where the symbol stands
    // -1 means that no precision is set. The number of decimals that a built-in format writes must
    // not come back as a choice made by the user.
    QCOMPARE(loaded.precision(), -1);
    // Money comes back with separators although the style never asked for them; the other types
    // must not gain any.
    QCOMPARE(loaded.thousandsSep(), type == Format::Money);
}

// Data styles as other programs write them, with the format type, pattern and precision that they
// should turn into. The data style that the cell refers to is called N.
void StyleOdfTest::foreignNumberFormats_data()
{
    QTest::addColumn<QByteArray>("dataStyle");
    QTest::addColumn<int>("type");
    QTest::addColumn<QString>("custom");
    QTest::addColumn<int>("precision");

    // Without a number of decimals this is the generic format, with precision -1. The next row
    // differs by decimal-places='0' and becomes a number with precision 0.
    QTest::newRow("general") << QByteArray("<number:number-style style:name='N'><number:number number:min-integer-digits='1'/></number:number-style>")
                             << int(Format::Generic) << QString() << -1;
    QTest::newRow("no decimals") << QByteArray(
        "<number:number-style style:name='N'><number:number number:decimal-places='0' number:min-integer-digits='1'/></number:number-style>")
                                 << int(Format::Number) << QString() << 0;
    // Five digits at least, so leading zeros have to be kept: 1234 would be 01234. The type alone
    // cannot tell that, hence the pattern.
    QTest::newRow("postal code") << QByteArray(
        "<number:number-style style:name='N'><number:number number:decimal-places='0' number:min-integer-digits='5'/></number:number-style>")
                                 << int(Format::Number) << QString("00000.") << 0;
    // Parts of a date and of a time mixed in one date style have no built-in type here, so the
    // pattern carries them. The long style gives two digits, such as dd for the day.
    QTest::newRow("date and time") << QByteArray("<number:date-style style:name='N'><number:day number:style='long'/><number:text>.</number:text>"
                                                 "<number:month number:style='long'/><number:text> </number:text><number:hours number:style='long'/>"
                                                 "<number:text>:</number:text><number:minutes number:style='long'/></number:date-style>")
                                   << int(Format::ShortDate) << QString("dd.MM hh:mm") << -1;
    // N describes negative numbers in red and hands values from 0 upwards to P. The pair has to be
    // recognised as one money format with red negative numbers, not as two formats with a
    // condition.
    QTest::newRow("negative numbers in red")
        << QByteArray("<number:currency-style style:name='P'><number:number number:decimal-places='2' number:min-integer-digits='1' number:grouping='true'/>"
                      "<number:text> </number:text><number:currency-symbol>A$</number:currency-symbol></number:currency-style>"
                      "<number:currency-style style:name='N'><style:text-properties fo:color='#ff0000'/><number:text>-</number:text>"
                      "<number:number number:decimal-places='2' number:min-integer-digits='1' number:grouping='true'/><number:text> </number:text>"
                      "<number:currency-symbol>A$</number:currency-symbol><style:map style:condition='value()&gt;=0' style:apply-style-name='P'/>"
                      "</number:currency-style>")
        << int(Format::Money) << QString::fromUtf8("0 ¤") << 2;
    QTest::newRow("symbol in front") << QByteArray("<number:currency-style style:name='N'><number:currency-symbol>A$</number:currency-symbol>"
                                                   "<number:number number:decimal-places='0' number:min-integer-digits='1' number:grouping='true'/>"
                                                   "</number:currency-style>")
                                     << int(Format::Money) << QString::fromUtf8("¤0") << 0;
}

// Loads one cell with the data style N and expects the same reading at first and after two further
// savings.
void StyleOdfTest::foreignNumberFormats()
{
    QFETCH(QByteArray, dataStyle);
    auto column = std::make_unique<StyledColumn>();
    column->load("<office:automatic-styles>" + dataStyle
                     + "<style:style style:name='ce1' style:family='table-cell' style:data-style-name='N'/></office:automatic-styles>",
                 {"ce1"});
    for (int round = 0; round < 3; ++round) {
        const Style look = column->look(1);
        QTEST(int(look.formatType()), "type");
        QTEST(look.customFormat(), "custom");
        QTEST(look.precision(), "precision");
        // The style:map elements of a data style choose between number formats. They must not end
        // up as conditional formatting of the cell.
        QVERIFY(column->conditions.isEmpty());
        if (look.formatType() == Format::Money) {
            QCOMPARE(look.currency().code(), QString("A$"));
            // Of the two money rows in the table, the one with red negative numbers has precision
            // 2 and the other has 0, so the precision tells which colour to expect.
            QCOMPARE(look.floatColor(), look.precision() == 2 ? Style::NegativeRed : Style::AllBlack);
            // The currency symbol belongs to the currency. It must not be kept as a prefix too, or
            // it would be shown twice.
            QCOMPARE(look.prefix(), QString());
            QVERIFY(look.thousandsSep());
        }
        column = column->savedAndLoaded();
    }
}

// Formats that a type and a few attributes cannot express. Each row gives the expected texts for
// the four values, joined by bars.
void StyleOdfTest::formatsShowAndComeBackWhole_data()
{
    QTest::addColumn<QByteArray>("format"); // N; the others are what it leads to
    QTest::addColumn<QString>("shown"); // 1234.5, -5, 0, "text"

    const QByteArray twoDecimals = "<number:number number:decimal-places='2' number:min-integer-digits='1'/>";
    const QByteArray minus = "<number:text>-</number:text>";
    const auto text = [](const char *words) { return QByteArray("<number:text>") + words + "</number:text>"; };
    const auto style = [](const char *name, const QByteArray &parts) {
        return QByteArray("<number:number-style style:name='") + name + "'>" + parts + "</number:number-style>";
    };
    // The condition is pasted into XML as it stands, so callers have to write a less-than sign as
    // &lt; while a greater-than sign may stay.
    const auto map = [](const char *condition, const char *name) {
        return QByteArray("<style:map style:condition='value()") + condition + "' style:apply-style-name='" + name + "'/>";
    };

    // 1234.5 and 0 meet the condition >=0 and use P. -5 stays with N, whose parentheses replace
    // the sign, so (5.00) has no minus.
    QTest::newRow("parentheses stand for the minus sign")
        << style("P", twoDecimals) + style("N", text("(") + twoDecimals + text(")") + map(">=0", "P")) << "1234.50|(5.00)|0.00|text";
    // The text falls to N as no condition applies to it, yet it must not turn blue like the -5
    // that N is meant for.
    QTest::newRow("colour of negative numbers is not for texts")
        << style("P", twoDecimals + text(" h")) + style("N", "<style:text-properties fo:color='#0000ff'/>" + minus + twoDecimals + text(" h") + map(">=0", "P"))
        << "1234.50 h|-5.00 h in blue|0.00 h|text";
    // Here N is a text style and the numbers are spread over three maps: 1234.5 goes to P, -5 to M
    // and 0 to Z, which has words but no digits.
    QTest::newRow("own looks for zero and texts")
        << style("P", twoDecimals) + style("M", "<style:text-properties fo:color='#0000ff'/>" + minus + twoDecimals) + style("Z", text("- "))
            + "<number:text-style style:name='N'>" + text("ok ") + "<number:text-content/>" + map(">0", "P") + map("&lt;0", "M") + map("=0", "Z")
            + "</number:text-style>"
        << "1234.50|-5.00 in blue|- |ok text";
    // Both -5 and 0 are below 100 and use P. As P serves either sign, the minus is added, and it
    // stands in front of the words: -few: 5.00.
    QTest::newRow("a condition that numbers of both signs meet")
        << style("P", text("few: ") + twoDecimals) + style("N", twoDecimals + map("&lt;100", "P")) << "1234.50|-few: 5.00|few: 0.00|text";
    QTest::newRow("words close to the number") << style("N", text("c") + twoDecimals + text("m")) << "c1234.50m|-c5.00m|c0.00m|text";
    // At most three decimals and at least none, so 1234.5 does not become 1234.500 and -5 gets no
    // decimal point.
    QTest::newRow("decimals only when needed")
        << style("N", "<number:number number:decimal-places='3' loext:min-decimal-places='0' number:min-integer-digits='1'/>") << "1234.5|-5|0|text";
    // With no digit required in front of the point, 0 is shown as .0, while -5 keeps its digit.
    QTest::newRow("no digit before the point")
        << style("N", "<number:number number:decimal-places='1' number:min-integer-digits='0'/>") << "1234.5|-5.0|.0|text";
    // Half a day is 12 hours, so 1234.5 shows 12:00:00.0. -5 and 0 are whole days and show
    // midnight.
    QTest::newRow("parts of seconds")
        << QByteArray("<number:time-style style:name='N'><number:hours/><number:text>:</number:text><number:minutes number:style='long'/>"
                      "<number:text>:</number:text><number:seconds number:style='long' number:decimal-places='1'/></number:time-style>")
        << "12:00:00.0|0:00:00.0|0:00:00.0|text";
    // With truncate-on-overflow='false' the first unit goes on counting instead of starting again
    // after a day or an hour.
    const auto duration = [](const QByteArray &parts) {
        return "<number:time-style style:name='N' number:truncate-on-overflow='false'>" + parts + "</number:time-style>";
    };
    const QByteArray minutes = "<number:minutes number:style='long'/>";
    // 1234.5 days times 24 are 29628 hours, and -5 days are -120 hours.
    QTest::newRow("hours past the day, with a word") << duration("<number:hours/><number:text>:</number:text>" + minutes + text(" h")) << "29628:00 h|-120:00 h|0:00 h|text";
    // 1234.5 days times 1440 are 1777680 minutes.
    QTest::newRow("minutes past the hour, with a word") << duration("<number:minutes/>" + text(" min")) << "1777680 min|-7200 min|0 min|text";
    // The long style asks for two digits, so 0 shows 00:00.0, whereas larger counts of minutes
    // take the room they need.
    QTest::newRow("minutes past the hour, with parts of seconds")
        << duration(minutes + "<number:text>:</number:text><number:seconds number:style='long' number:decimal-places='1'/>") << "1777680:00.0|-7200:00.0|00:00.0|text";
    // Without min-integer-digits no whole part is split off: 1234.5 is 2469/2 and -5 is -5/1. The
    // fraction helper below sets the attribute to 0, which brings the whole part back.
    QTest::newRow("ratio without a whole") << style("N", "<number:fraction number:min-numerator-digits='2' number:min-denominator-digits='2'/>") << "2469/2|-5/1|0/1|text";
    const auto fraction = [&](const char *attributes) { return style("N", QByteArray("<number:fraction number:min-integer-digits='0' ") + attributes + "/>"); };
    QTest::newRow("denominators of four digits") << fraction("number:min-numerator-digits='4' number:min-denominator-digits='4'") << "1234 1/2|-5|0|text";
    // The denominator is fixed, so one half stays 16/32 and is not reduced. Whole numbers show no
    // fraction.
    QTest::newRow("thirty-seconds") << fraction("number:min-numerator-digits='2' number:denominator-value='32'") << "1234 16/32|-5|0|text";
    // Day 0 is 30 December 1899. 1234 days later it is 18 May 1903, and five days earlier 25
    // December 1899.
    QTest::newRow("months in another language")
        << QByteArray("<number:date-style style:name='N' number:language='de' number:country='DE'><number:day/><number:text>. </number:text>"
                      "<number:month number:textual='true' number:style='long'/></number:date-style>")
        << "18. Mai|25. Dezember|30. Dezember|text";
    // The short German month may already end in a full stop, as "Dez." does, and the format adds
    // another behind it. Just one of them may be shown.
    QTest::newRow("one full stop behind a short month")
        << QByteArray("<number:date-style style:name='N' number:language='de' number:country='DE'><number:day/><number:text>. </number:text>"
                      "<number:month number:textual='true'/><number:text>. </number:text><number:year/></number:date-style>")
        << "18. Mai. 03|25. Dez. 99|30. Dez. 99|text";
    // The file puts the month first, but automatic-order leaves order and separators to the
    // reader's locale, which here gives year, month and day with dashes.
    QTest::newRow("in the reader's order")
        << QByteArray("<number:date-style style:name='N' number:automatic-order='true'><number:month number:style='long'/><number:text>/</number:text>"
                      "<number:day number:style='long'/><number:text>/</number:text><number:year/></number:date-style>")
        << "03-05-18|99-12-25|99-12-30|text";
    // The language of the data style decides: a comma for decimals and full stops between
    // thousands, although the test sets the decimal symbol of the map to a full stop.
    QTest::newRow("separators of another language")
        << QByteArray("<number:number-style style:name='N' number:language='de' number:country='DE'><number:number number:decimal-places='2'"
                      " number:min-integer-digits='1' number:grouping='true'/></number:number-style>")
        << "1.234,50|-5,00|0,00|text";
    // Ends behind the symbol and leaves the element open; the rows that use it add the number and
    // the closing tag. The empty symbol is filled in from the country.
    const QByteArray pounds = "<number:currency-style style:name='N' number:language='en' number:country='GB'><number:currency-symbol/>";
    QTest::newRow("money of another country") << pounds + "<number:number number:min-decimal-places='2' number:grouping='true'/></number:currency-style>" << "£1,234.50|-£5.00|£0.00|text";
    // Neither a symbol nor a country is given, so both the symbol and its place come from the
    // reader's locale. It stands in front although the file has it behind.
    QTest::newRow("the reader's own money")
        << QByteArray("<number:currency-style style:name='N'><number:number number:decimal-places='2' number:grouping='true'/><number:text> </number:text>"
                      "<number:currency-symbol/></number:currency-style>")
        << "$ 1,234.50|-$ 5.00|$ 0.00|text";
    // The dashes replace the decimals of whole amounts, as in £5.--, while 1234.5 keeps its two
    // decimals.
    QTest::newRow("dashes for no cents")
        << pounds + "<number:number number:min-decimal-places='0' number:decimal-replacement='--'/></number:currency-style>"
        << "£1234.50|-£5.--|£0.--|text";
    // 18 May 1903 lies in the second quarter and in week 21. The short year has two digits.
    QTest::newRow("quarters and weeks")
        << QByteArray("<number:date-style style:name='N'><number:quarter/><number:text>/</number:text><number:year/><number:text> w</number:text>"
                      "<number:week-of-year/></number:date-style>")
        << "Q2/03 w21|Q4/99 w52|Q4/99 w52|text";
    // Numbers other than 0 count as true, so -5 is TRUE.
    QTest::newRow("truth") << QByteArray("<number:boolean-style style:name='N'><number:boolean/></number:boolean-style>") << "TRUE|TRUE|FALSE|text";
    // Positions count digits from the right. 1234.5 is rounded to 1235 and filled up to 001235;
    // the slash goes before the last four digits and the dash before the last two, which gives
    // 00/12-35.
    QTest::newRow("signs between the digits")
        << style("N", "<number:number number:decimal-places='0' number:min-integer-digits='6'><number:embedded-text number:position='4'>/</number:embedded-text>"
                      "<number:embedded-text number:position='2'>-</number:embedded-text></number:number>")
        << "00/12-35|-00/00-05|00/00-00|text";
}

// Shows four values in a real cell, before saving and after one and two savings, and compares the
// texts.
void StyleOdfTest::formatsShowAndComeBackWhole()
{
    QFETCH(QByteArray, format);
    QFETCH(QString, shown);
    auto column = std::make_unique<StyledColumn>();
    column->load("<office:automatic-styles>" + format
                     + "<style:style style:name='ce1' style:family='table-cell' style:data-style-name='N'/></office:automatic-styles>",
                 {"ce1"});
    for (int round = 0; round < 3; ++round) {
        // Each round works on a new map, so the decimal symbol has to be set again for the
        // expected texts to hold whatever the locale of the machine.
        column->map.calculationSettings()->locale()->setDecimalSymbol(".");
        Cell cell(column->map.addNewSheet(), 1, 1);
        cell.setStyle(column->look(1));
        QStringList texts;
        // The same cell takes the four values in turn, so a part of the format chosen for one
        // value must not stick to the next.
        for (const Value &value : {Value(1234.5), Value(-5), Value(0), Value("text")}) {
            cell.setValue(value);
            // The colour is taken from the effective style, because it depends on the value and is
            // not part of the style set on the cell.
            texts += cell.displayText() + (cell.effectiveStyle().fontColor() == QColor(Qt::blue) ? " in blue" : "");
        }
        QCOMPARE(texts.join('|'), shown);
        // The helper styles P, M and Z are number formats and must not show up among the cell
        // styles.
        QCOMPARE(column->map.styleManager()->styleNames(), QStringList("Default"));
        column = column->savedAndLoaded();
    }

    // Choosing another format type has to drop the loaded sections, or the cell would go on
    // showing the old format.
    Style changed = column->look(1);
    changed.setFormatType(Format::Percentage);
    QVERIFY(changed.formatSections().isEmpty());
}

/// What no attribute of a data style tells
void StyleOdfTest::signsAndWordsAroundContents()
{
    Style always, words;
    always.setFormatType(Format::Number);
    always.setPrecision(1);
    always.setFloatFormat(FloatFormat::AlwaysSigned);
    words.setFormatType(Format::Text);
    words.setPrefix("No.");
    words.setPostfix("a");
    StyledColumn column;
    column.count = 2;
    column.storage.load({{QRegion(1, 1, 1, 1), always}, {QRegion(1, 2, 1, 1), words}});
    const auto loaded = column.savedAndLoaded();
    // The plus sign is written for positive numbers and has to be read back as the sign setting,
    // not as a prefix, which the next line checks.
    QCOMPARE(loaded->look(1).floatFormat(), FloatFormat::AlwaysSigned);
    QCOMPARE(loaded->look(1).prefix(), QString());
    // The sum is compared, so the test does not care how the words are divided between prefix and
    // postfix.
    QCOMPARE(loaded->look(2).prefix() + loaded->look(2).postfix(), QString("No.a"));
}

// Goes through the 30 combinations of five types, three ways of showing signs and two prefixes,
// with negative numbers in red in each of them.
void StyleOdfTest::negativeNumbers()
{
    for (const Format::Type type : {Format::Number, Format::Money, Format::Percentage, Format::Scientific, Format::FractionTwoDigits}) {
        for (const FloatFormat sign : {FloatFormat::NegativeSigned, FloatFormat::NeverSigned, FloatFormat::AlwaysSigned}) {
            for (const char *prefix : {"", "Sum"}) {
                Style style;
                style.setFormatType(type);
                style.setFloatFormat(sign);
                style.setFloatColor(Style::NegativeRed);
                style.setPrefix(prefix);
                auto column = std::make_unique<StyledColumn>();
                column->count = 1;
                column->storage.load({{QRegion(1, 1, 1, 1), style}});
                // Saving comes before the check here, as the first column was set up in code. The
                // second round shows that the loaded style can be saved again without loss.
                for (int round = 0; round < 2; ++round) {
                    column = column->savedAndLoaded();
                    const Style look = column->look(1);
                    // Names the combination in the failure message, which the nested loops would
                    // otherwise not reveal.
                    const QByteArray what = QByteArray::number(type) + ' ' + QByteArray::number(int(sign)) + ' ' + prefix;
                    // Empty sections show that the format was recognised as a plain type with a
                    // sign setting and not kept as a bundle of conditional formats.
                    QVERIFY2(look.formatSections().isEmpty() && look.formatType() == type && look.floatFormat() == sign, what);
                    QVERIFY2(look.floatColor() == Style::NegativeRed && look.prefix() == prefix, what + " has " + look.prefix().toUtf8());
                }
            }
        }
    }
}

// The default style shows percentages with two decimals, and a named style goes back to the
// generic format. Saving must write that generic format although it is usual elsewhere, or "Count"
// would inherit the percentage.
void StyleOdfTest::namedStyleBesideAnUnusualDefault()
{
    auto column = std::make_unique<StyledColumn>();
    column->load("<office:styles><number:percentage-style style:name='P'><number:number number:decimal-places='2' number:min-integer-digits='1'/>"
                 "<number:text>%</number:text></number:percentage-style><number:number-style style:name='N'><number:number number:min-integer-digits='1'/>"
                 "</number:number-style><style:style style:name='Default' style:family='table-cell' style:data-style-name='P'/>"
                 "<style:style style:name='Count' style:family='table-cell' style:parent-style-name='Default' style:data-style-name='N'/></office:styles>",
                 {"Count", "Default"});
    for (int round = 0; round < 3; ++round) {
        QCOMPARE(int(column->look(1).formatType()), int(Format::Generic));
        QCOMPARE(column->look(1).precision(), -1);
        QCOMPARE(int(column->look(2).formatType()), int(Format::Percentage));
        column = column->savedAndLoaded();
    }
}

// Line styles and widths that a QPen cannot hold, such as groove, the word "thin" and the three
// widths of a double line, have to be written back as they were read.
void StyleOdfTest::bordersThatPensCannotDraw()
{
    const QByteArray borders = "fo:border-left=\"3pt groove #3366ff\" fo:border-right=\"thin solid #000000\" fo:border-top=\"3pt double #3366ff\" style:border-line-width-top=\"0.2pt 0.8pt 2pt\"";
    StyledColumn column;
    column.load("<office:automatic-styles><style:style style:name='ce1' style:family='table-cell'><style:table-cell-properties " + borders
                    + "/></style:style></office:automatic-styles>",
                {"ce1"});
    // Saves a look into an empty collection and returns the four border properties joined by bars.
    // A property that was not written leaves an empty place.
    const auto saved = [&](const Style &look) {
        VyGenStyles styles;
        VyGenStyle target;
        const VyGenStyle *const style = styles.style(look.saveOdf(target, styles, column.map.styleManager()));
        return QStringList{style->property("fo:border-left"), style->property("fo:border-right"), style->property("fo:border-top"), style->property("style:border-line-width-top")}.join('|');
    };
    Style look = column.look(1);
    QCOMPARE(saved(look), QString("3pt groove #3366ff|thin solid #000000|3pt double #3366ff|0.2pt 0.8pt 2pt"));
    // A new pen replaces the kept description of that border alone. The top border gets the pen's
    // values and its line widths vanish, hence the empty end of the expected text, while left and
    // right stay as they were.
    look.setTopBorderPen(QPen(Qt::red, 1));
    QCOMPARE(saved(look), QString("3pt groove #3366ff|thin solid #000000|1pt solid #ff0000|"));
}

/// They lean, unless the file says otherwise.
void StyleOdfTest::framesOfTurnedTexts()
{
    auto column = std::make_unique<StyledColumn>();
    column->load(R"(<office:styles>
 <style:style style:name="Centred" style:family="table-cell"><style:table-cell-properties style:rotation-align="center"/></style:style>
</office:styles>
<office:automatic-styles>
 <style:style style:name="ce1" style:family="table-cell"><style:table-cell-properties style:rotation-angle="45"/></style:style>
 <style:style style:name="ce2" style:family="table-cell"><style:table-cell-properties style:rotation-angle="45" style:rotation-align="none"/></style:style>
 <style:style style:name="ce3" style:family="table-cell" style:parent-style-name="Centred"><style:table-cell-properties style:rotation-angle="45"/></style:style>
</office:automatic-styles>)",
                 {"ce1", "ce2", "ce3"});
    for (int round = 0; round < 2; ++round) {
        // ce1 states no alignment, and its frame leans around the hinge at 1. ce2 says "none" and
        // has no hinge. ce3 inherits "center" from its parent, which puts the hinge at 0.5.
        QCOMPARE(column->look(1).frameHinge(), std::optional<double>(1));
        QVERIFY(!column->look(2).frameHinge());
        QCOMPARE(column->look(3).frameHinge(), std::optional<double>(0.5));
        column = column->savedAndLoaded();
    }
}

// Sets many attributes at once and compares the look before saving with the one after loading, so
// that properties written side by side are seen not to disturb each other.
void StyleOdfTest::attributes()
{
    Style style;
    style.setHAlign(Style::Justified);
    style.setVAlign(Style::VJustified);
    style.setWrapText(true);
    style.setShrinkToFit(true);
    style.setAngle(30);
    style.setHideFormula(true);
    style.setDontPrintText(true);
    style.setFallDiagonalPen(QPen(Qt::blue, 2));
    style.setBackgroundColor(Qt::yellow);
    style.setBackgroundBrush(QBrush(Qt::green, Qt::Dense4Pattern));
    style.setFont(QFont("Courier", 9, QFont::Bold, true));
    // The QFont constructor takes whole points, so the half point is set afterwards.
    style.setFontSize(9.5);
    // Lines of a property name and its value, for properties without a setter in use here. The
    // double underline goes together with the underline that is switched on next.
    style.setKeptLook("fo:padding 2pt\nstyle:glyph-orientation-vertical auto\nstyle:writing-mode rl-tb\nstyle:text-underline-type double");
    style.setFontUnderline(true);
    style.setFontStrikeOut(true);
    style.setFormatType(Format::Percentage);
    style.setPrecision(1);
    style.setThousandsSep(true);
    style.setPrefix("about");
    style.setPostfix("or so");
    style.setFloatFormat(FloatFormat::NeverSigned);

    StyledColumn column;
    column.count = 1;
    column.storage.load({{QRegion(1, 1, 1, 1), style}});
    const Style look = column.look(1);
    // Makes sure that the storage itself returns the style unchanged; differences found further
    // down then stem from saving or loading.
    QCOMPARE(look.changesTo(style).subStyles().size(), 0);

    const Style loaded = column.savedAndLoaded()->look(1);
    QStringList changed;
    // Differences are gathered in both directions, so that an attribute that was lost and one that
    // was added both show. Their debug data is compared with an empty text to make a failure name
    // them.
    for (const SharedSubStyle &subStyle : look.changesTo(loaded).subStyles())
        changed += subStyle->debugData();
    for (const SharedSubStyle &subStyle : loaded.changesTo(look).subStyles())
        changed += subStyle->debugData();
    QCOMPARE(changed.join('\n'), QString());
}

// OpenDocument has separate font properties for western, Asian and complex scripts. Size and
// weight set once have to be written for the others too.
void StyleOdfTest::fontsHoldForAllScripts()
{
    const Map map;
    Style style;
    style.setFontSize(14);
    style.setFontBold(true);
    VyGenStyles styles;
    VyGenStyle saved;
    style.saveOdf(saved, styles, map.styleManager());
    QCOMPARE(saved.property("style:font-size-asian", VyGenStyle::TextType), QString("14pt"));
    QCOMPARE(saved.property("style:font-weight-complex", VyGenStyle::TextType), QString("bold"));
}

// The first column is what a style sets itself, the rest are the fonts it should end up with. Its
// parent has Arial, SimSun and Mangal.
void StyleOdfTest::fontsOfOtherScripts_data()
{
    QTest::addColumn<QByteArray>("own");
    QTest::addColumn<QString>("ours");
    QTest::addColumn<QString>("asian");
    QTest::addColumn<QString>("complex");
    QTest::newRow("inherited") << QByteArray("fo:font-family='Courier'") << "Courier" << "SimSun" << "Mangal";
    // The complex font equals the style's own western font but differs from the inherited Mangal,
    // so it still has to be written.
    QTest::newRow("the same") << QByteArray("fo:font-family='Courier' style:font-family-complex='Courier'") << "Courier" << "SimSun" << "Courier";
    // Arial is inherited for western text but not for Asian text, where it replaces SimSun.
    // Comparing it with the wrong parent font would lose it.
    QTest::newRow("the inherited one of ours") << QByteArray("fo:font-family='Arial' style:font-family-asian='Arial'") << "Arial" << "Arial" << "Mangal";
}

void StyleOdfTest::fontsOfOtherScripts()
{
    QFETCH(QByteArray, own);
    // Contains the end tag of the style, as it is put behind the start tag of both the named and
    // the automatic style below.
    const QByteArray text = "<style:text-properties " + own + "/></style:style>";
    StyledColumn column;
    column.load("<office:styles><style:style style:name='Default' style:family='table-cell'><style:text-properties fo:font-family='Arial'"
                " style:font-family-asian='SimSun' style:font-family-complex='Mangal'/></style:style>"
                "<style:style style:name='Named' style:family='table-cell' style:parent-style-name='Default'>"
                    + text
                    + "</office:styles><office:automatic-styles><style:style style:name='ce1' style:family='table-cell' style:parent-style-name='Default'>" + text
                    + "</office:automatic-styles>",
                {"ce1"});
    VyGenStyles styles;
    column.map.styleManager()->saveOdf(styles);
    VyGenStyle automatic;
    // The same fonts are checked on both ways of saving: for the cell's automatic style and for
    // the named style, which is looked up by its name in the file.
    const QString names[] = {column.look(1).saveOdf(automatic, styles, column.map.styleManager()), column.map.styleManager()->openDocumentName("Named")};
    for (const QString &name : names) {
        const VyGenStyle *const saved = styles.style(name);
        // A property that was not written is inherited, so the parent's font is taken in its
        // place. The test thus accepts a font that is repeated as well as one that is left out.
        const auto font = [&](const char *property, const char *usual) {
            const QString family = saved->property(property, VyGenStyle::TextType);
            return family.isEmpty() ? QString(usual) : family;
        };
        QTEST(font("fo:font-family", "Arial"), "ours");
        QTEST(font("style:font-family-asian", "SimSun"), "asian");
        QTEST(font("style:font-family-complex", "Mangal"), "complex");
    }
}

void StyleOdfTest::usualFont()
{
    StyledColumn other; // made by a program that says no size
    other.load("<office:styles><style:default-style style:family='table-cell'><style:text-properties fo:font-family='Courier'/></style:default-style></office:styles>", {});
    // With a font family but no size in the file, the size falls back to 10.
    QCOMPARE(other.map.styleManager()->defaultStyle()->fontSize(), 10.0);

    const Map map;
    VyGenStyles styles;
    map.styleManager()->saveOdf(styles);
    MarkupBuffer markup;
    styles.saveOdfStyles(VyGenStyles::DocumentStyles, markup.writer());
    // Cuts out what lies between the start and the end tag of the default style, so that a font
    // written in some other style cannot satisfy the check.
    const QString usual = markup.text().section("<style:default-style", 1).section("</style:default-style>", 0, 0);
    QVERIFY2(usual.contains("fo:font-family=") && usual.contains("fo:font-size="), qPrintable(markup.text()));
}

/// Other programs take over from a condition's style all that it or its parents set.
void StyleOdfTest::conditionsLeaveFontsAlone()
{
    const Map map;
    // Any size will do that would be noticed if it were written into the named style.
    map.styleManager()->defaultStyle()->setFontSize(14);
    VyGenStyles styles;
    map.styleManager()->saveOdf(styles);
    const VyGenStyle *const parent = styles.style("Default");
    // The style called "Default" has to be a named style here and not the default style of the
    // file, which may carry the font.
    QVERIFY(parent && !parent->isDefaultStyle());
    QCOMPARE(parent->property("fo:font-size", VyGenStyle::TextType), QString());
    QCOMPARE(parent->property("style:font-size-asian", VyGenStyle::TextType), QString());
}

// Input with circles and impossible values has to be loaded without endless recursion, and the
// sound parts must still arrive.
void StyleOdfTest::damagedStyles()
{
    StyledColumn column;
    // A and B are each other's parent, N1 and N2 lead to each other, and N3 leads to itself. The
    // angle does not fit into 32 bits, the font size is huge, and border and colour are not valid
    // values.
    column.load(R"(
<office:styles>
 <style:style style:name="A" style:family="table-cell" style:parent-style-name="B"><style:text-properties fo:font-weight="bold"/></style:style>
 <style:style style:name="B" style:family="table-cell" style:parent-style-name="A"><style:text-properties fo:font-style="italic"/></style:style>
</office:styles>
<office:automatic-styles>
 <number:number-style style:name="N1"><number:number/><style:map style:condition="value()&lt;1" style:apply-style-name="N2"/></number:number-style>
 <number:number-style style:name="N2"><number:number/><style:map style:condition="value()&lt;1" style:apply-style-name="N1"/></number:number-style>
 <number:number-style style:name="N3"><number:number/><style:map style:condition="value()>=0" style:apply-style-name="N3"/></number:number-style>
 <style:style style:name="ce1" style:family="table-cell" style:parent-style-name="A" style:data-style-name="N1">
  <style:table-cell-properties fo:border="x y z" style:rotation-angle="9999999999" fo:background-color="no colour"/>
  <style:text-properties fo:font-size="1e300pt"/></style:style>
 <style:style style:name="ce2" style:family="table-cell" style:data-style-name="N3"/>
</office:automatic-styles>)",
                {"ce1", "B", "ce2"});

    // Bold comes from A and italic from its parent B, so inheritance works once around the circle
    // before it stops.
    QVERIFY(column.look(1).bold());
    QVERIFY(column.look(1).italic());
    // The 1e300pt of the file must be limited or ignored and not reach the font as it is.
    QVERIFY(column.look(1).fontSize() <= 1000);
    // Saving has to cope with the circle of parents as well.
    QVERIFY(column.savedAndLoaded()->look(1).bold());
}

// Provides the main function and the application object. The class with Q_OBJECT is declared in a
// source file, so the generated .moc file has to be included after it.
QTEST_MAIN(StyleOdfTest)
#include "StyleOdfTest.moc"
