// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Formula.h"
#include "FunctionDescription.h"
#include "FunctionModuleRegistry.h"
#include "FunctionRepository.h"
#include "OdfFormula.h"
#include "Value.h"

#include <VyComponentData.h>
#include <VyPluginLoader.h>

#include <KConfigGroup>

#include <QFile>
#include <QTemporaryDir>
#include <QTest>

using namespace Orvanta::Abacon;

class FunctionModuleRegistryTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase();
    void loadsOnlyFunctionModules();
    void names();
    void description();
    void disabling();
    void withoutDescriptions();

private:
    static Value result(const QString &expression)
    {
        Formula formula;
        formula.setExpression(expression);
        return formula.eval();
    }
    static void enable(bool enabled)
    {
        VyComponentData().config()->group("Plugins").writeEntry("testfunctionsEnabled", enabled);
        FunctionModuleRegistry::instance()->loadFunctionModules();
    }

    QTemporaryDir m_data;
};

void FunctionModuleRegistryTest::initTestCase()
{
    qputenv("XDG_DATA_HOME", m_data.path().toLocal8Bit());
    VyComponentData::addResourceType("functions", "abacon/functions/");
    QFile file(VyComponentData::saveLocation("functions") + "testfunctions.xml");
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write("<Functions><Group><GroupName>Tests</GroupName>"
               "<Function><Name>TESTSAME</Name><Type>Any</Type>"
               "<Parameter><Comment>What comes back</Comment><Type range=\"TRUE\">Int</Type></Parameter>"
               "<Help><Text>One</Text><Text>Two</Text><Related>SUM</Related></Help></Function>"
               "<Function><Name>NOTTHERE</Name></Function></Group></Functions>");
    file.close();
    VyPluginLoader::addFolder(QCoreApplication::applicationDirPath() + "/testplugins");
}

void FunctionModuleRegistryTest::loadsOnlyFunctionModules()
{
    QCOMPARE(result("=TESTSAME(5)"), Value(5));
    QVERIFY(FunctionModuleRegistry::instance()->contains("testfunctions"));
    for (const char *unusable : {"testnofactory", "testnofunctions", "testoldfunctions"})
        QVERIFY2(!FunctionModuleRegistry::instance()->contains(unusable), unusable);
}

void FunctionModuleRegistryTest::names()
{
    QCOMPARE(result("=testsame(5)"), Value(5));
    QCOMPARE(result("=TEST.SAME(5)"), Value(5));
    QCOMPARE(result("=_xlfn.TESTSAME(5)"), Value(5));
    QCOMPARE(result("=TESTSAME(5;6)"), Value::errorVALUE());
    QCOMPARE(Odf::encodeFormula("=TestSame(5)"), QString("=TEST.SAME(5)"));
    QCOMPARE(Odf::encodeFormula("=_xlfn.TESTSAME(5)"), QString("=_xlfn.TESTSAME(5)"));
}

void FunctionModuleRegistryTest::description()
{
    FunctionRepository *const repository = FunctionRepository::self();
    QVERIFY(repository->groups().contains("Tests"));
    QCOMPARE(repository->functionNames("Tests"), QStringList{"TESTSAME"});
    const FunctionDescription *const description = repository->functionInfo("testSame");
    QVERIFY(description);
    QCOMPARE(description->param(0).type(), Int);
    QVERIFY(description->param(0).hasRange());
    QCOMPARE(description->toQML(),
             QString("<qt><h1>TESTSAME</h1><p>One<p>Two<p></p><p><b>Return type:</b> Any kind of value</p>"
                     "<h2>Parameters</h2><ul><li><b>Comment:</b> What comes back"
                     "<br><b>Type:</b> A range of whole numbers (like 1, 132, 2344)</ul>"
                     "<h2>Related Functions</h2><ul><li><a href=\"SUM\">SUM</a></ul></qt>"));
}

void FunctionModuleRegistryTest::disabling()
{
    enable(false);
    QCOMPARE(result("=TESTSAME(5)"), Value::errorNAME());
    QVERIFY(!FunctionRepository::self()->functionInfo("TESTSAME"));
    enable(true);
    QCOMPARE(result("=TESTSAME(5)"), Value(5));
    QVERIFY(FunctionRepository::self()->functionInfo("TESTSAME"));
}

/// Functions work without their help texts.
void FunctionModuleRegistryTest::withoutDescriptions()
{
    QFile file(VyComponentData::saveLocation("functions") + "testfunctions.xml");
    enable(false);
    QVERIFY(file.resize(file.size() / 2));
    enable(true);
    QCOMPARE(result("=TESTSAME(5)"), Value(5));

    enable(false);
    QVERIFY(file.remove());
    enable(true);
    QCOMPARE(result("=TESTSAME(5)"), Value(5));
    QVERIFY(!FunctionRepository::self()->functionInfo("TESTSAME"));
}

QTEST_MAIN(FunctionModuleRegistryTest)
#include "FunctionModuleRegistryTest.moc"
