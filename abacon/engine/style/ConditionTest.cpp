// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Condition.h"

#include "CalculationSettings.h"
#include "Cell.h"
#include "CellStorage.h"
#include "ConditionReaders.h"
#include "Map.h"
#include "Sheet.h"
#include "StyleManager.h"
#include "ValueConverter.h"

#include <VyGenStyle.h>
#include <VyGenStyles.h>
#include <VyOdfWriteStore.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

#include <QBuffer>
#include <QDomDocument>
#include <QTest>

#include <memory>

using namespace Orvanta::Abacon;

class ConditionTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void initTestCase();
    void foreignConditions_data();
    void foreignConditions();
    void firstThatHoldsWins();
    void formulasFollowTheirCell();
    void readers_data();
    void readers();
    void equality();

private:
    Conditions read(const QString &text) const;
    Conditions savedAndLoaded(const Conditions &conditions, const Cell &cell) const;
    bool holds(const Conditions &conditions, const Cell &cell) const { return conditions.testConditions(cell).italic(); }

    Map map;
    Sheet *sheet = nullptr;
};

void ConditionTest::initTestCase()
{
    // Nothing in a file may depend on how the user writes numbers.
    map.calculationSettings()->locale()->setDecimalSymbol(",");
    map.calculationSettings()->locale()->setThousandsSeparator(".");
    sheet = map.addNewSheet("My Sheet");
    map.addNewSheet("Other");

    auto *plain = new CustomStyle("Plain");
    plain->setFontItalic(true);
    map.styleManager()->insertStyle(plain);
    auto *alert = new CustomStyle("Alert", plain);
    alert->setFontBold(true);
    map.styleManager()->insertStyle(alert);

    Cell(sheet, 6, 1).setValue(Value(3)); // F1
}

Conditions ConditionTest::read(const QString &text) const
{
    Conditions conditions;
    conditions.loadOdfCondition(text, "Alert", "$Elsewhere.$A$1", map.parser());
    return conditions;
}

Conditions ConditionTest::savedAndLoaded(const Conditions &conditions, const Cell &cell) const
{
    VyGenStyles styles;
    map.styleManager()->saveOdf(styles);
    VyGenStyle style(VyGenStyle::TableCellAutoStyle, "table-cell");
    conditions.saveOdfConditions(style, map.converter(), cell);
    styles.insert(style, "ce");

    QBuffer buffer;
    buffer.open(QIODevice::ReadWrite);
    std::unique_ptr<VyXmlWriter> writer(VyOdfWriteStore::createOasisXmlWriter(&buffer, "office:document-content"));
    styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, writer.get());
    writer->endElement();
    writer->endDocument();

    VyXmlDocument document;
    document.setContent(buffer.data());
    const VyXmlElement saved = VyXml::namedItemNS(document.documentElement().firstChildElement(), VyXmlNS::style, "style");
    Conditions result;
    for (VyXmlElement child = saved.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        result.loadOdfCondition(child.attributeNS(VyXmlNS::style, "condition"), "Alert", child.attributeNS(VyXmlNS::style, "base-cell-address"), map.parser());
    return result;
}

void ConditionTest::foreignConditions_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<Value>("meets");
    QTest::addColumn<Value>("fails");

    QTest::newRow("number") << "cell-content()>=5" << Value(5) << Value(4);
    QTest::newRow("decimals") << "cell-content-is-between(1.5,2.5)" << Value(2.5) << Value(3);
    QTest::newRow("larger bound first") << "cell-content-is-between(10,1)" << Value(5) << Value(11);
    QTest::newRow("outside") << "cell-content-is-not-between(1,5)" << Value(6) << Value(5);
    QTest::newRow("text that looks like a number") << "cell-content()=\"10\"" << Value("10") << Value(10);
    QTest::newRow("text with quotes, comma and parenthesis") << "cell-content-is-between(\"a\"\",)\",\"b\")" << Value("az") << Value("c");
    QTest::newRow("with prefix and blanks") << "of:cell-content() != 3" << Value(4) << Value(3);
    QTest::newRow("of a number style") << "value()<0" << Value(-1) << Value(0);
    QTest::newRow("compared with a cell") << "cell-content()>[.$F$1]" << Value(4) << Value(3);
    QTest::newRow("a text is not greater than a number in a cell") << "cell-content()>[.$F$1]" << Value(4) << Value("Price");
    QTest::newRow("nor outside of numbers") << "cell-content-is-not-between(1,5)" << Value(6) << Value("Price");
    QTest::newRow("but different from one") << "cell-content()!=[.$F$1]" << Value("Price") << Value(3);
    QTest::newRow("an empty cell is no text") << "cell-content()>=\"a\"" << Value("b") << Value();
    QTest::newRow("an empty operand is 0") << "cell-content()>=[.$F$9]" << Value(0) << Value("Price");
    QTest::newRow("between cells") << "cell-content-is-between([.$F$1],[.$F$1]*1.5)" << Value(4) << Value(5);
    QTest::newRow("formula") << "is-true-formula([.A1]>2.5)" << Value(3) << Value(2);
    QTest::newRow("errors meet nothing") << "is-true-formula(1=1)" << Value(1) << Value::errorNA();
}

void ConditionTest::foreignConditions()
{
    QFETCH(QString, text);
    QFETCH(Value, meets);
    QFETCH(Value, fails);
    const Cell cell(sheet, 1, 1);

    Conditions conditions = read(text);
    for (int round = 0; round < 3; ++round) {
        Cell(cell).setValue(meets);
        QVERIFY(holds(conditions, cell));
        QVERIFY(conditions.testConditions(cell).bold()); // also what the style inherits
        Cell(cell).setValue(fails);
        QVERIFY(!holds(conditions, cell));
        const Conditions loaded = savedAndLoaded(conditions, cell);
        QVERIFY(round == 0 || loaded.isIdentical(conditions));
        conditions = loaded;
    }

    QDomDocument doc;
    doc.appendChild(conditions.saveConditions(doc));
    VyXmlDocument native;
    QVERIFY(native.setContent(VyXml::toXml(doc.documentElement())));
    Conditions pasted;
    pasted.loadConditions(native.documentElement(), map.parser());
    QVERIFY(pasted.isIdentical(conditions));
}

void ConditionTest::firstThatHoldsWins()
{
    const Cell cell(sheet, 2, 2);
    Cell(cell).setValue(Value(7));
    Conditions conditions;
    conditions.loadOdfCondition("cell-content()>9", "Alert", QString(), map.parser());
    conditions.loadOdfCondition("something new", "Alert", QString(), map.parser());
    conditions.loadOdfCondition("cell-content()>5", "Plain", QString(), map.parser());
    conditions.loadOdfCondition("cell-content()>6", "Alert", QString(), map.parser());
    QVERIFY(!conditions.testConditions(cell).bold());
    QVERIFY(conditions.testConditions(cell).italic());
    QCOMPARE(savedAndLoaded(conditions, cell).conditionList().at(1).value1.asString(), QString("something new"));
}

void ConditionTest::formulasFollowTheirCell()
{
    Conditions conditions = read("is-true-formula([.A1]>[.$F$1])");
    Cell(sheet, 1, 1).setValue(Value(1));
    Cell(sheet, 3, 4).setValue(Value(9));
    QVERIFY(!holds(conditions, Cell(sheet, 1, 1)));
    QVERIFY(holds(conditions, Cell(sheet, 3, 4)));
}

/// Which of the cells C1:D9 look different when F2 changes
void ConditionTest::readers_data()
{
    QTest::addColumn<QString>("condition");
    QTest::addColumn<QString>("cells");

    QTest::newRow("the cell itself") << "[.C1]>1" << "";
    QTest::newRow("always the same cell") << "[.C1]>[.$F$2]" << "C1:D9";
    QTest::newRow("another cell") << "[.C1]>[.$F$3]" << "";
    QTest::newRow("column of the row") << "[.$F1]=1" << "C2:D2";
    QTest::newRow("row of the column") << "[.F$2]=1" << "C1:C9";
    QTest::newRow("further right") << "[.E1]=1" << "D2";
    QTest::newRow("down to the own row") << "SUM([.$F$1:.$F1])>1" << "C2:D9";
    QTest::newRow("other sheet") << "[$Other.$F$2]=1" << "";
    QTest::newRow("name") << "Limit>1" << "C1:D9";
}

void ConditionTest::readers()
{
    QFETCH(QString, condition);
    Conditions conditions;
    conditions.loadOdfCondition("is-true-formula(" + condition + ')', "Alert", "$Elsewhere.$C$1", map.parser());
    Sheet *const coloured = map.addNewSheet();
    coloured->cellStorage()->setConditions(Region("C1:D9", &map, coloured), conditions);
    QTEST(cellsWithConditionsOn(Region("F2", &map, coloured), coloured).name(coloured), "cells");
    map.removeSheet(coloured);
}

void ConditionTest::equality()
{
    Conditions a = read("cell-content()=1");
    Conditions b;
    b.loadOdfCondition("cell-content()=1", "Alert", "B2", map.parser());
    QVERIFY(a == b);
    QVERIFY(!a.isIdentical(b)); // one must not stand for the other in a storage
}

QTEST_MAIN(ConditionTest)
#include "ConditionTest.moc"
