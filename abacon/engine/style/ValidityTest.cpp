// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Validity.h"

#include "CalculationSettings.h"
#include "Cell.h"
#include "GenValidationStyle.h"
#include "Map.h"
#include "NamedExpressions.h"
#include "OdfLoadingContext.h"
#include "Sheet.h"

#include <VyAsk.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfStylesReader.h>
#include <VyOdfWriteStore.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlWriter.h>

#include <QBuffer>
#include <QDomDocument>
#include <QTest>

#include <memory>

using namespace Orvanta::Abacon;

// Checks that cell rules written in ODF markup judge values as expected and come back equal after
// being saved. The tests feed markup to `read`, which returns the rule named "val1" as seen from
// cell A1, and `savedAndLoaded` writes a rule out and sends the result through `read` again. Map
// and sheet are set up once and shared, so a value put into A1 remains there for later tests. A
// handler that answers questions to the user is installed before each test and removed after it.
class ValidityTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void initTestCase();
    void init();
    void cleanup() { VyAsk::setHandler({}); }
    void foreignRules_data();
    void foreignRules();
    void unreadableNativeRules();
    void helpAlone();
    void noMessage_data();
    void noMessage();
    void errorMacro();
    void actions_data();
    void actions();

private:
    Validity read(const QByteArray &validation) const;
    Validity savedAndLoaded(const Validity &validity) const;

    Map map;
    Sheet *sheet = nullptr;
};

namespace
{
// Begins with a space because it is appended directly to "<body". Only the prefixes `table` and
// `text` are bound here; a fragment that uses another prefix has to declare it itself, as the one
// in `errorMacro` does.
const char ns[] = " xmlns:table='urn:oasis:names:tc:opendocument:xmlns:table:1.0' xmlns:text='urn:oasis:names:tc:opendocument:xmlns:text:1.0'";
}

void ValidityTest::initTestCase()
{
    // Comma and dot swap their English roles here, while conditions keep ODF's notation:
    // "between(0.5,2.5)" has to give the bounds 0.5 and 2.5 under this locale too.
    map.calculationSettings()->locale()->setDecimalSymbol(",");
    map.calculationSettings()->locale()->setThousandsSeparator(".");
    // The apostrophe makes the name one that needs quoting in an address, so saving rules with
    // references meets that case as well.
    sheet = map.addNewSheet("It's");
    const char *cities[] = {"Rome", "Oslo", "Bonn"};
    for (int row = 1; row <= 3; ++row)
        Cell(sheet, 5, row).setValue(Value(cities[row - 1]));
    // The name belongs to this sheet, not to the map, and covers the three cells filled above. The
    // rows with list entries from cells depend on both.
    sheet->names().insert("Cities", "$E$1:$E$3");
}

// Runs before every test and every data row. Answering Ok doesn't let content break a `Stop` rule,
// so refused values still give false in `foreignRules`.
void ValidityTest::init()
{
    VyAsk::setHandler([](const VyAsk::Question &) { return VyAsk::Answer{VyAsk::Ok, QString()}; });
}

// Wraps the fragment in a body element that binds the prefixes, collects the rules by name and
// then loads the one called "val1". The collection has to be in the context before
// `loadOdfValidation`, which gets just the name and the context to find the rule.
Validity ValidityTest::read(const QByteArray &validations) const
{
    VyXmlDocument document;
    document.setContent("<body" + QByteArray(ns) + ">" + validations + "</body>");
    VyOdfStylesReader styles;
    VyOdfLoadingContext odfContext(styles, nullptr);
    OdfLoadingContext context(odfContext);
    context.validationElements = Validity::preloadValidities(document.documentElement());

    const Cell cell(sheet, 1, 1);
    Validity validity;
    validity.loadOdfValidation(&cell, "val1", context);
    return validity;
}

// Since `read` asks for "val1", the round trip works only if a single rule inserted into fresh
// styles is saved under that name.
Validity ValidityTest::savedAndLoaded(const Validity &validity) const
{
    GenValidationStyles styles;
    styles.insert(GenValidationStyle(&validity, map.converter(), sheet));
    QBuffer buffer;
    buffer.open(QIODevice::ReadWrite);
    {
        // The inner block ends the writer's life before the buffer is read, so whatever it still
        // writes on destruction is in the data.
        VyXmlWriter writer(&buffer);
        styles.writeStyle(writer);
    }
    return read(buffer.data());
}

// The type of the accepted or refused value decides what kind of cell value the test makes of it.
// An empty `QVariant()` under "refused" means that the row has no value to refuse.
void ValidityTest::foreignRules_data()
{
    QTest::addColumn<QString>("condition");
    QTest::addColumn<QVariant>("accepted");
    QTest::addColumn<QVariant>("refused");

    // 2.5 lies between the bounds and is refused only because it isn't whole.
    QTest::newRow("whole number") << "of:cell-content-is-whole-number() and cell-content-is-between(1,1234567)" << QVariant(1234567) << QVariant(2.5);
    QTest::newRow("decimal number") << "of:cell-content-is-decimal-number() and cell-content-is-between(0.5,2.5)" << QVariant(1.5) << QVariant(2.6);
    QTest::newRow("older prefix") << "oooc:cell-content-is-decimal-number() and cell-content()>=5" << QVariant(5) << QVariant(4);
    QTest::newRow("kind alone") << "of:cell-content-is-whole-number()" << QVariant(3) << QVariant("three");
    // Dates compare by their day number: counted from 1899-12-30, 2024-01-01 is 45292 and the day
    // before is 45291.
    QTest::newRow("date as number") << "of:cell-content-is-date() and cell-content()>=45292" << QVariant(QDate(2024, 1, 1)) << QVariant(QDate(2023, 12, 31));
    QTest::newRow("text") << "of:cell-content-is-text()" << QVariant("a") << QVariant(1);
    QTest::newRow("text length") << "of:cell-content-text-length-is-between(2,8)" << QVariant("abc") << QVariant("a");
    // The entries are `a;b` and `say "x")`: a semicolon or bracket inside quotes separates
    // nothing, and a doubled quote stands for one. So "a" alone is no entry.
    QTest::newRow("list") << "of:cell-content-is-in-list(\"a;b\";\"say \"\"x\"\")\")" << QVariant("say \"x\")") << QVariant("a");
    QTest::newRow("typed number of a list") << "of:cell-content-is-in-list(\"1\";\"2\")" << QVariant(2) << QVariant(3);
    QTest::newRow("list from cells") << "of:cell-content-is-in-list([.$E$1:.$E$3])" << QVariant("Oslo") << QVariant("Paris");
    QTest::newRow("list under a name of the sheet") << "of:cell-content-is-in-list(Cities)" << QVariant("Oslo") << QVariant("Paris");
    // No test fills F1. If the empty cell counted as the bound 0, 1000 would be refused.
    QTest::newRow("bound from a cell") << "of:cell-content-is-whole-number() and cell-content()<=[.$F$1]" << QVariant(1000) << QVariant();
    QTest::newRow("formula") << "of:is-true-formula([.A1]>1.5)" << QVariant(2) << QVariant(1);
    QTest::newRow("formula over an empty cell") << "of:is-true-formula(NOT([.$F$9]))" << QVariant(1) << QVariant();
    // A rule that can't be worked out has to let content in. The same goes for the next row, where
    // 1 is accepted although the one bound given is 5.
    QTest::newRow("formula that nobody can read") << "of:is-true-formula(NOSUCH([.A1]))" << QVariant(1) << QVariant();
    QTest::newRow("half a range") << "of:cell-content-is-whole-number() and cell-content-is-between(5)" << QVariant(1) << QVariant();
}

// Sends each rule through three rounds of judging, saving and loading, so a change that creeps in
// with a repeated save shows up too. The last result then goes through the native XML and must
// still be equal.
void ValidityTest::foreignRules()
{
    QFETCH(QString, condition);
    QFETCH(QVariant, accepted);
    QFETCH(QVariant, refused);
    const auto test = [this](const Validity &validity, const QVariant &content) {
        Cell cell(sheet, 1, 1);
        switch (int(content.type())) {
        case QVariant::Int: cell.setValue(Value(content.toInt())); break;
        case QVariant::Double: cell.setValue(Value(content.toDouble())); break;
        // A date becomes a day number with the help of the map's settings, which hold the
        // reference date.
        case QVariant::Date: cell.setValue(Value(content.toDate(), map.calculationSettings())); break;
        default: cell.setValue(Value(content.toString()));
        }
        return validity.testValidity(&cell);
    };

    // The condition stands in an attribute with single quotes, and `toHtmlEscaped` leaves
    // apostrophes alone, so a new row's condition must not contain one. The base cell names a
    // sheet this test never adds.
    Validity validity = read("<table:content-validations><table:content-validation table:name='val1' table:allow-empty-cell='false' table:condition='"
                             + condition.toHtmlEscaped().toUtf8()
                             + "' table:base-cell-address=\"'Other sheet'.A1\"><table:error-message table:display='true' table:message-type='stop'>"
                               "<text:p>first<text:tab/>line. <text:s/>Here</text:p><text:p/><text:p>third</text:p></table:error-message>"
                               "</table:content-validation></table:content-validations>");
    QVERIFY(!validity.isEmpty());
    // The tab element becomes "\t", the space element adds a second space to the typed one, and
    // the empty paragraph leaves a blank line.
    QCOMPARE(validity.message(), QString("first\tline.  Here\n\nthird"));
    for (int round = 0; round < 3; ++round) {
        QVERIFY(test(validity, accepted));
        QVERIFY(refused.isNull() || !test(validity, refused));
        const Validity loaded = savedAndLoaded(validity);
        QVERIFY(loaded == validity);
        validity = loaded;
    }

    QDomDocument doc;
    doc.appendChild(validity.saveXML(doc));
    VyXmlDocument native;
    QVERIFY(native.setContent(VyXml::toXml(doc.documentElement())));
    Validity pasted;
    const Cell cell(sheet, 1, 1);
    QVERIFY(pasted.loadXML(&cell, native.documentElement()));
    QVERIFY(pasted == validity);
}

/// None of them may end up as a rule that refuses everything.
void ValidityTest::unreadableNativeRules()
{
    // The attributes below cover numbers outside `Restriction` (9 and -1), one too large for an
    // int, and text that isn't a number or a value.
    const Cell cell(sheet, 1, 1);
    for (const char *attribute : {"allow='9'", "allow='-1'", "cond='99999999999'", "action='x'", "valmin='x'"}) {
        VyXmlDocument native;
        QVERIFY(native.setContent("<validity><param " + QByteArray(attribute) + "/></validity>"));
        QVERIFY2(!Validity().loadXML(&cell, native.documentElement()), attribute);
    }
}

// A rule without a condition still counts as not empty because it explains something, and it
// accepts whatever an earlier test left in A1.
void ValidityTest::helpAlone()
{
    Validity validity = read("<table:content-validations><table:content-validation table:name='val1'><table:help-message table:title='Size' table:display='true'>"
                             "<text:p>in cm</text:p></table:help-message></table:content-validation></table:content-validations>");
    QVERIFY(!validity.isEmpty());
    QVERIFY(savedAndLoaded(validity) == validity);
    const Cell cell(sheet, 1, 1);
    QVERIFY(validity.testValidity(&cell));
}

void ValidityTest::noMessage_data()
{
    QTest::addColumn<QByteArray>("message");
    QTest::newRow("not switched on") << QByteArray("<table:error-message/>");
    QTest::newRow("switched off") << QByteArray("<table:error-message table:display='false'><text:p>Fives only</text:p></table:error-message>");
    QTest::newRow("none") << QByteArray();
}

/// Other entries are welcome there.
void ValidityTest::noMessage()
{
    QFETCH(QByteArray, message);
    const Validity validity = read("<table:content-validations><table:content-validation table:name='val1' table:condition='of:cell-content-is-in-list(&quot;a&quot;)'>"
                                   + message + "</table:content-validation></table:content-validations>");
    QVERIFY(!validity.displayMessage());
    QVERIFY(savedAndLoaded(validity) == validity);
    Cell cell(sheet, 1, 1);
    cell.setValue(Value("b"));
    // "b" isn't in the list, so a true result has to come from `mayStay`.
    QVERIFY(validity.testValidity(&cell));
}

/// Other programs call it; here the entry stays.
void ValidityTest::errorMacro()
{
    // Declares `office` and `script` itself, as the surrounding body doesn't bind them.
    const QByteArray macro = "<table:error-macro table:execute='true'/>"
                             "<office:event-listeners xmlns:office='urn:oasis:names:tc:opendocument:xmlns:office:1.0' xmlns:script='urn:oasis:names:tc:opendocument:xmlns:script:1.0'>"
                             "<script:event-listener script:event-name='dom:error' script:macro-name='Standard.Check.Size'/></office:event-listeners>";
    Validity validity = read("<table:content-validations><table:content-validation table:name='val1' table:condition='of:cell-content-is-text()'>" + macro
                             + "</table:content-validation></table:content-validations>");
    QVERIFY(validity.errorMacro().contains("Standard.Check.Size"));
    QVERIFY(savedAndLoaded(validity) == validity);
    Cell cell(sheet, 1, 1);
    cell.setValue(Value(1));
    QVERIFY(validity.testValidity(&cell));

    validity.setDisplayMessage(true); // somebody wants a message instead
    // Once a message is switched on, the saved rule no longer carries the macro.
    QVERIFY(savedAndLoaded(validity).errorMacro().isEmpty());
    QVERIFY(savedAndLoaded(validity).displayMessage());
}

// The enums travel through the table as ints and are cast back in `actions`. Only for a warning
// does the answer decide: Yes keeps the content, No doesn't.
void ValidityTest::actions_data()
{
    QTest::addColumn<int>("action");
    QTest::addColumn<int>("answer");
    QTest::addColumn<bool>("stays");
    QTest::newRow("stop") << int(Validity::Stop) << int(VyAsk::Ok) << false;
    QTest::newRow("warning, yes") << int(Validity::Warning) << int(VyAsk::Yes) << true;
    QTest::newRow("warning, no") << int(Validity::Warning) << int(VyAsk::No) << false;
    QTest::newRow("information") << int(Validity::Information) << int(VyAsk::Ok) << true;
}

void ValidityTest::actions()
{
    QFETCH(int, action);
    QFETCH(int, answer);
    // `setDisplayMessage` isn't called, so the test also relies on a new rule showing its message.
    Validity validity;
    validity.setRestriction(Validity::Text);
    validity.setAction(Validity::Action(action));
    validity.setMessage("Letters only");
    QString shown;
    // Replaces the handler from `init`. It refers to local variables of this test, so it must not
    // be called after the test returns; `cleanup` removes it.
    VyAsk::setHandler([&](const VyAsk::Question &question) {
        shown = question.text;
        return VyAsk::Answer{VyAsk::Button(answer), QString()};
    });

    Cell cell(sheet, 1, 1);
    cell.setValue(Value(1));
    QTEST(validity.testValidity(&cell), "stays");
    // Would still be empty if the user had not been asked at all.
    QCOMPARE(shown, QString("Letters only"));
}

QTEST_MAIN(ValidityTest)
#include "ValidityTest.moc"
