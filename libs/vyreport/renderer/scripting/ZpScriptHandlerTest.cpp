// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OROPage.h"
#include "OROPrimitives.h"
#include "TestRecords.h"
#include "VyReportItemBase.h"
#include "VyReportReportData.h"
#include "ZpScriptHandler.h"

#include <QDomDocument>
#include <QtTest>

// Checks the script handler from outside, on a small report built from XML for each case. Most
// tests go the same way: make the definition, give it to a handler, allow scripts or not, trigger,
// then look at the evaluated text and the error message. One test leaves scripts forbidden, one
// also draws on a page, and the last sends only groups and reads the resulting condition. The
// definition is created before its handler, so that it outlives it.
class ZpScriptHandlerTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void evaluates_data();
    void evaluates();
    void scriptsReachTheReport();
    void runsNothingUnasked_data();
    void runsNothingUnasked();
    void reachesNothingElse_data();
    void reachesNothingElse();
    void stopsAtTheFirstError_data();
    void stopsAtTheFirstError();
    void conditionsHoldOnlyFields();

private:
    static std::unique_ptr<VyReportReportData> report(const QString &script, const QString &language = {});
    // The only columns that may appear in a condition.
    TestRecords m_fields{{"name", "parent"}, {}};
};

// Makes a definition with one detail section, which holds a label "title" and a line "line" for
// the scripts to find.
std::unique_ptr<VyReportReportData> ZpScriptHandlerTest::report(const QString &script, const QString &language)
{
    QDomDocument document;
    // The script stands in a CDATA section, so it may contain "<" and "&". Without namespace
    // processing the tags keep their "report:" prefix as part of the name.
    document.setContent("<report:content><report:script report:script-interpreter='" + language + "'><![CDATA[" + script
                            + "]]></report:script><report:body><report:detail><report:section report:section-type='detail'>"
                              "<report:label report:name='title'/><report:line report:name='line'/>"
                              "</report:section></report:detail></report:body></report:content>",
                        false);
    auto report = std::make_unique<VyReportReportData>(document.documentElement(), nullptr);
    // Must be done before a handler is made, which registers the report under this name.
    report->setName("report");
    return report;
}

void ZpScriptHandlerTest::evaluates_data()
{
    QTest::addColumn<QString>("code");
    QTest::addColumn<QString>("result");

    QTest::newRow("a number") << "1 + 1" << "2";
    QTest::newRow("letters of all kinds") << "'Grün ' + 'λ'" << "Grün λ";
    QTest::newRow("the page") << "constants.PageNumber() + '/' + constants.PageTotal()" << "3/7";
    QTest::newRow("an item") << "report.objectByName('line').lineWeight()" << "1";
    // The place is taken out, changed and set again, then read anew from the line: 7 must have
    // survived the way in both directions.
    QTest::newRow("a place") << "var line = report.objectByName('line'); var end = line.endPosition(); end.x = 7; line.setEndPosition(end); line.endPosition().x"
                             << "7";
    QTest::newRow("a color") << "var line = report.objectByName('line'); line.setLineColor('#ff0000'); line.lineColor()" << "#ff0000";
    // Becomes an empty text, not the word "undefined".
    QTest::newRow("nothing") << "undefined" << "";
    // A missing item is null, which JavaScript turns into "null" when it is joined to a text.
    QTest::newRow("no such item") << "'' + report.objectByName('nothing')" << "null";
}

void ZpScriptHandlerTest::evaluates()
{
    QFETCH(QString, code);
    const auto definition = report({});
    ZpScriptHandler script(&m_fields, definition.get());
    script.allowScripts();
    // These two numbers give the "3/7" of the row about the page.
    script.setPageNumber(3);
    script.setPageTotal(7);
    script.trigger();
    QTEST(script.evaluate(code).toString(), "result");
}

void ZpScriptHandlerTest::scriptsReachTheReport()
{
    // The script gives the section an object with a handler and changes a caption at once. The
    // color and the line come only when the section is entered.
    const auto definition = report("function Detail() { this.OnRender = function() {"
                                   "    report.section_detail.setBackgroundColor('#ffff00'); draw.line(0, 0, 72, 0, '#ff0000'); } }\n"
                                   "report.section_detail.initialize(new Detail());\n"
                                   "report.objectByName('title').setCaption('from the script');");
    ZpScriptHandler script(&m_fields, definition.get());
    script.allowScripts();
    script.trigger();
    // Looked at first, so that a failure of the script shows itself and not merely its
    // consequences.
    QCOMPARE(script.errorMessage(), "");
    OROPage page;
    // Sets page and offset, then calls OnRender. The line drawn from (0, 0) must therefore start
    // at (10, 20).
    script.slotEnteredSection(definition->sections().first(), &page, QPointF(10, 20));
    QCOMPARE(definition->sections().first()->backgroundColor(), QColor(Qt::yellow));
    QCOMPARE(page.primitives(), 1);
    QCOMPARE(static_cast<OROLine *>(page.primitive(0))->startPoint(), QPointF(10, 20));

    // Adds the second primitive, after the line, hence the index 1 below.
    definition->object("title")->render(&page, nullptr, QPointF(), QVariant(), &script);
    QCOMPARE(static_cast<OROTextBox *>(page.primitive(1))->text(), "from the script");
}

void ZpScriptHandlerTest::runsNothingUnasked_data()
{
    QTest::addColumn<QString>("script");
    QTest::addColumn<QString>("expression");
    QTest::addColumn<QString>("result");
    QTest::addColumn<bool>("isLeftOut");

    // Both numbers are 0 until somebody sets them. The blank in front must not matter.
    QTest::newRow("page numbers are no danger") << "" << " constants.PageNumber() + ' of ' + constants.PageTotal()" << "0 of 0" << false;
    QTest::newRow("a loop") << "" << "(function() { while (true) {} })()" << "" << true;
    // The parentheses are not empty, so this is refused although it would only look up an item.
    QTest::newRow("arguments") << "" << "report.objectByName('title')" << "" << true;
    QTest::newRow("a second statement") << "" << "1; debug.print()" << "" << true;
    // The script is left out, yet the harmless expression is still evaluated.
    QTest::newRow("a script") << "while (true) {}" << "1" << "1" << true;
    // The call has a harmless form and is tried. Its function is missing, and the resulting error
    // is swallowed, which leaves an empty text.
    QTest::newRow("what the script would define") << "function total() { return 3; }" << "total()" << "" << true;
}

void ZpScriptHandlerTest::runsNothingUnasked()
{
    QFETCH(QString, script);
    QFETCH(QString, expression);
    const auto definition = report(script);
    ZpScriptHandler handler(&m_fields, definition.get());
    handler.trigger();
    QTEST(handler.evaluate(expression).toString(), "result");
    QTEST(handler.hasLeftOutScripts(), "isLeftOut");
    // Leaving something out is no error.
    QCOMPARE(handler.errorMessage(), "");
}

void ZpScriptHandlerTest::reachesNothingElse_data()
{
    QTest::addColumn<QString>("name");
    for (const char *name : {"Kross", "Qt", "QTextBrowser", "XMLHttpRequest", "forms", "Tarvo", "report.deleteLater", "report.parent"})
        QTest::newRow(name) << name;
}

void ZpScriptHandlerTest::reachesNothingElse()
{
    QFETCH(QString, name);
    const auto definition = report({});
    ZpScriptHandler script(&m_fields, definition.get());
    script.allowScripts();
    script.trigger();
    // "typeof" answers "undefined" for an unknown name instead of throwing, so the script does not
    // fail here.
    QCOMPARE(script.evaluate("typeof " + name).toString(), "undefined");
}

void ZpScriptHandlerTest::stopsAtTheFirstError_data()
{
    QTest::addColumn<QString>("script");
    QTest::addColumn<QString>("language");
    QTest::addColumn<QString>("error");

    QTest::newRow("no script") << "this is no script" << "" << "The report's script failed at \"this is no script\": SyntaxError";
    // The script itself only sets the handler; the error arises in the opening event that the
    // trigger sends afterwards. The line is counted within the script.
    QTest::newRow("in an event") << "report.initialize({OnOpen: function() {\n nothing.at(all); }})" << "JavaScript" << "The report's script failed in line 2: ReferenceError: nothing";
    // Ends only because the engine stops what has been busy for too long.
    QTest::newRow("without end") << "while (true) {}" << "" << "The report's script took too long";
    QTest::newRow("another language") << "puts 'hello'" << "ruby" << "The report's script is written in ruby";
}

void ZpScriptHandlerTest::stopsAtTheFirstError()
{
    QFETCH(QString, script);
    QFETCH(QString, language);
    QFETCH(QString, error);
    const auto definition = report(script, language);
    ZpScriptHandler handler(&m_fields, definition.get());
    handler.allowScripts();
    handler.trigger();
    // Only the beginning is compared, as more may follow it.
    QVERIFY2(handler.errorMessage().startsWith(error), qPrintable(handler.errorMessage()));
    // After an error nothing is evaluated any more. A script in another language never reached the
    // engine, so there "1" still has a value.
    QVERIFY(!handler.evaluate("1").isValid() || !language.isEmpty());
}

void ZpScriptHandlerTest::conditionsHoldOnlyFields()
{
    const auto definition = report({});
    ZpScriptHandler script(&m_fields, definition.get());
    QString condition;
    // Each change of a group overwrites this, so the last condition is compared.
    connect(&script, &ZpScriptHandler::groupChanged, [&](const QString &where) { condition = where; });
    script.slotEnteredGroup("parent", "O'Neil");
    script.slotEnteredGroup("name", 1);
    // Neither this nor the empty column is a field, so both are missing below.
    script.slotEnteredGroup("1 = 1; --", 1);
    script.slotEnteredGroup("", 1);
    // In the order of the columns, although "parent" was entered first; the quote in the name is
    // doubled.
    QCOMPARE(condition, "(name = '1') AND (parent = 'O''Neil') ");
    script.slotExitedGroup("name", 1);
    QCOMPARE(condition, "(parent = 'O''Neil') ");
}

QTEST_MAIN(ZpScriptHandlerTest)
#include "ZpScriptHandlerTest.moc"
