// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Paragraph.h"

#include <QtTest>

using namespace WordBin::Word97;

Q_DECLARE_METATYPE(PAP)

/// What the properties of Word say in ODF.
class ParagraphTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void indents_data();
    void indents();
};

void ParagraphTest::indents_data()
{
    QTest::addColumn<PAP>("paragraph");
    QTest::addColumn<PAP>("style");
    QTest::addColumn<QString>("margin");
    PAP plain, numbered;
    plain.dxaLeft = numbered.dxaLeft = 720;
    numbered.ilfo = 1;

    QTest::newRow("as its style") << plain << plain << QString();
    QTest::newRow("in a list, which has its own indents") << numbered << PAP() << QString();
    QTest::newRow("taken out of the list of its style") << plain << numbered << "36pt";
}

void ParagraphTest::indents()
{
    QFETCH(PAP, paragraph);
    QFETCH(PAP, style);
    VyGenStyle result(VyGenStyle::ParagraphAutoStyle, "paragraph");
    Paragraph::applyParagraphProperties(paragraph, result, &style, QString());
    QTEST(result.property("fo:margin-left", VyGenStyle::ParagraphType), "margin");
}

QTEST_GUILESS_MAIN(ParagraphTest)
#include "ParagraphTest.moc"
