// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Cell.h"
#include "DocBase.h"
#include "Map.h"
#include "RecalcManager.h"
#include "Sheet.h"

#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>

#include <algorithm>
#include <numeric>

using namespace Orvanta::Abacon;

/**
 * Formulas that read each other, and themselves, where they may or may not choose it.
 *
 * Whatever they come to, it is the same in whichever order they are calculated, and however often.
 */
class ChoicesTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void sameInAnyOrder();

private:
    QString expression(int depth);
    QString results(Map *map) const;

    static constexpr int cells = 4;
    QRandomGenerator m_random{6};
};

QString ChoicesTest::expression(int depth)
{
    const QString patterns[] = {"IF(%1;%2;%3)", "IFS(%1;%2;%3;%4)", "SWITCH(%1;%2;%3;%4)", "SWITCH(%1;%2;%3;%4;%2;%1)", "CHOOSE(%1;%2;%3)", "IFERROR(%1;%2)", "IFNA(%1;%2)", "%1+%2"};
    if (depth == 0 || m_random.bounded(4) == 0)
        return m_random.bounded(2) ? QString("A%1").arg(m_random.bounded(cells) + 1) : QStringList{"0", "1", "2", "3", "1/0", "NA()"}.at(m_random.bounded(6));
    QString text = patterns[m_random.bounded(int(std::size(patterns)))];
    for (const char *part : {"%1", "%2", "%3", "%4"})
        text.replace(part, expression(depth - 1));
    return text;
}

QString ChoicesTest::results(Map *map) const
{
    map->flushDamages();
    QStringList results;
    for (int row = 1; row <= cells; ++row)
        results.append(Cell(map->sheet(0), 1, row).displayText());
    return results.join(' ');
}

void ChoicesTest::sameInAnyOrder()
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("choices.ods");
    for (int round = 0; round < 300; ++round) {
        QStringList formulas;
        for (int row = 1; row <= cells; ++row)
            formulas.append('=' + expression(2));
        const QByteArray all = formulas.join("  ").toUtf8();
        DocBase document, other, opened;
        const auto enter = [&](Map *map, int row) { Cell(map->sheet(0), 1, row).parseUserInput(formulas.at(row - 1)); };

        Map *const map = document.map();
        map->addNewSheet();
        for (int row = 1; row <= cells; ++row)
            enter(map, row);
        const QString expected = results(map);
        map->recalcManager()->recalcMap();
        QVERIFY2(results(map) == expected, all + "\n  calculated again: " + results(map).toUtf8() + "\n  instead of " + expected.toUtf8());
        Cell(map->sheet(0), 3, 1).parseUserInput("7");
        QVERIFY2(results(map) == expected, all);

        other.map()->addNewSheet();
        for (int row = cells; row > 0; --row) {
            enter(other.map(), row);
            results(other.map());
        }
        QVERIFY2(results(other.map()) == expected, all + "\n  entered one by one: " + results(other.map()).toUtf8() + "\n  instead of " + expected.toUtf8());

        if (round % 20 > 0)
            continue;
        QVERIFY(document.saveNativeFormat(file) && opened.openFile(file));
        QCOMPARE(results(opened.map()), expected);
        opened.map()->recalcManager()->recalcMap();
        QVERIFY2(results(opened.map()) == expected, all + "\n  opened: " + results(opened.map()).toUtf8() + "\n  instead of " + expected.toUtf8());
    }
}

QTEST_MAIN(ChoicesTest)
#include "ChoicesTest.moc"
