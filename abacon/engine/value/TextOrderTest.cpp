// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TextOrder.h"

#include <QTest>

using namespace Orvanta::Abacon;

/**
 * The order of texts on a German computer.
 */
class TextOrderTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void letters();
};

void TextOrderTest::letters()
{
    QVERIFY(compareTexts("ärger", "Birne") < 0);
    QVERIFY(compareTexts("Zoo", "Ärger") > 0);
    QCOMPARE(compareTexts("ÄRGER", "ärger"), 0);
    QVERIFY(compareTexts("ÄRGER", "ärger", Qt::CaseSensitive) != 0);
    QVERIFY(compareTexts("a", "B", Qt::CaseSensitive) < 0);
}

int main(int argc, char **argv)
{
    qputenv("LC_ALL", "de_DE.UTF-8"); // before anything asks for the system's language
    QCoreApplication application(argc, argv);
    TextOrderTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "TextOrderTest.moc"
