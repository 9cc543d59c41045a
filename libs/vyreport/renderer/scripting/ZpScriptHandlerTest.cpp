// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OROPage.h"
#include "OROPrimitives.h"
#include "RecordList.h"
#include "VyAsk.h"
#include "VyReportItemBase.h"
#include "VyReportReportData.h"
#include "ZpScriptHandler.h"

#include <QDomDocument>
#include <QtTest>

class ZpScriptHandlerTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void evaluates_data();
    void evaluates();
    void scriptsReachTheReport();
    void tellsErrorsOnce();
    void conditionsHoldOnlyFields();

private:
    static std::unique_ptr<VyReportReportData> report(const QString &script);
    RecordList m_fields{{"name", "parent"}, {}};
};

std::unique_ptr<VyReportReportData> ZpScriptHandlerTest::report(const QString &script)
{
    QDomDocument document;
    document.setContent("<report:content><report:script><![CDATA[" + script
                            + "]]></report:script><report:body><report:detail><report:section report:section-type='detail'>"
                              "<report:label report:name='title'/><report:line report:name='line'/>"
                              "</report:section></report:detail></report:body></report:content>",
                        false);
    auto report = std::make_unique<VyReportReportData>(document.documentElement(), nullptr);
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
    QTest::newRow("no such item") << "'' + report.objectByName('nothing')" << "null";
}

void ZpScriptHandlerTest::evaluates()
{
    QFETCH(QString, code);
    const auto definition = report({});
    ZpScriptHandler script(&m_fields, definition.get());
    script.setPageNumber(3);
    script.setPageTotal(7);
    script.trigger();
    QTEST(script.evaluate(code).toString(), "result");
}

void ZpScriptHandlerTest::scriptsReachTheReport()
{
    const auto definition = report("function Detail() { this.OnRender = function() {"
                                   "    report.section_detail.setBackgroundColor('#ffff00'); draw.line(0, 0, 72, 0, '#ff0000'); } }\n"
                                   "report.section_detail.initialize(new Detail());\n"
                                   "report.objectByName('title').setCaption('from the script');");
    ZpScriptHandler script(&m_fields, definition.get());
    script.trigger();
    OROPage page;
    script.slotEnteredSection(definition->sections().first(), &page, QPointF(10, 20));
    QCOMPARE(definition->sections().first()->backgroundColor(), QColor(Qt::yellow));
    QCOMPARE(page.primitives(), 1);
    QCOMPARE(static_cast<OROLine *>(page.primitive(0))->startPoint(), QPointF(10, 20));

    definition->object("title")->render(&page, nullptr, QPointF(), QVariant(), &script);
    QCOMPARE(static_cast<OROTextBox *>(page.primitive(1))->text(), "from the script");
}

void ZpScriptHandlerTest::tellsErrorsOnce()
{
    QStringList errors;
    VyAsk::setHandler([&](const VyAsk::Question &question) {
        errors << question.text;
        return VyAsk::Answer{VyAsk::Ok, {}};
    });
    const auto definition = report("this is no script");
    ZpScriptHandler script(&m_fields, definition.get());
    script.trigger();
    script.displayErrors(); // as at the end of a report
    VyAsk::setHandler({});
    QCOMPARE(errors.size(), 1);
    QVERIFY(!errors.first().isEmpty());
    QVERIFY(!script.evaluate("1").isValid());
}

void ZpScriptHandlerTest::conditionsHoldOnlyFields()
{
    const auto definition = report({});
    ZpScriptHandler script(&m_fields, definition.get());
    QString condition;
    connect(&script, &ZpScriptHandler::groupChanged, [&](const QString &where) { condition = where; });
    script.slotEnteredGroup("parent", "O'Neil");
    script.slotEnteredGroup("name", 1);
    script.slotEnteredGroup("1 = 1; --", 1);
    script.slotEnteredGroup("", 1);
    QCOMPARE(condition, "(name = '1') AND (parent = 'O''Neil') ");
    script.slotExitedGroup("name", 1);
    QCOMPARE(condition, "(parent = 'O''Neil') ");
}

QTEST_MAIN(ZpScriptHandlerTest)
#include "ZpScriptHandlerTest.moc"
