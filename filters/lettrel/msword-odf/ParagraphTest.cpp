// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Paragraph.h"

#include <QtTest>

using namespace WordBin::Word97;

// Compares PAP and CHP values with those of a parent style and checks which ODF property comes
// out. Both tests are driven by tables: a data slot fills named rows, and the slot of the same
// name without "_data" runs once for each row. One result property is looked at per row, where an
// empty expected value means that it must not be written. QVariant carries the columns, which is
// why PAP and CHP are declared as metatypes.
Q_DECLARE_METATYPE(PAP)
Q_DECLARE_METATYPE(CHP)

/// What the properties of Word say in ODF.
class ParagraphTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void indents_data();
    void indents();
    void text_data();
    void text();
};

void ParagraphTest::indents_data()
{
    QTest::addColumn<PAP>("paragraph");
    QTest::addColumn<PAP>("style");
    QTest::addColumn<QString>("margin");
    PAP plain, numbered;
    // Indents are in twips, 20 to a point, so 720 has to come out as 36pt.
    plain.dxaLeft = numbered.dxaLeft = 720;
    numbered.ilfo = 1;
    PAP narrow = plain, narrowInList = numbered;
    narrow.dxaRight = narrowInList.dxaRight = 720;

    QTest::newRow("as its style") << plain << plain << QString();
    QTest::newRow("in a list, which has its own indents") << numbered << PAP() << QString();
    // Left indents are equal here, yet the left margin is expected: a difference on the right
    // brings out both.
    QTest::newRow("with another indent on the right") << narrow << plain << "36pt";
    QTest::newRow("that in a list") << narrowInList << plain << "36pt";
    // The indents are equal again; just ilfo differs, so the paragraph has to state the indent
    // that its style leaves to the list.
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

void ParagraphTest::text_data()
{
    QTest::addColumn<CHP>("run");
    QTest::addColumn<QByteArray>("property");
    QTest::addColumn<QString>("value");
    CHP large, hebrew, raised, embossed, capitals, german, unchecked;
    german.lid = 0x0807;
    unchecked.lid = 0x0400;
    capitals.fCaps = true;
    embossed.fEmboss = true;
    // Sizes count half-points: 48 is 24pt.
    large.hps = 48;
    large.fBold = true;
    hebrew.hpsBi = 48;
    // Also half-points: 6 is 3pt, which is 30% of 10pt.
    raised.hpsPos = 6;

    QTest::newRow("Japanese is as large as Latin text") << large << QByteArray("style:font-size-asian") << "24pt";
    QTest::newRow("and as bold") << large << QByteArray("style:font-weight-asian") << "bold";
    QTest::newRow("Hebrew isn't") << large << QByteArray("style:font-size-complex") << "";
    QTest::newRow("Hebrew has a size of its own") << hebrew << QByteArray("style:font-size-complex") << "24pt";
    QTest::newRow("German") << german << QByteArray("fo:language") << "de";
    QTest::newRow("of Switzerland") << german << QByteArray("fo:country") << "CH";
    QTest::newRow("in no language") << unchecked << QByteArray("fo:language") << "zxx";
    QTest::newRow("capitals") << capitals << QByteArray("fo:text-transform") << "uppercase";
    QTest::newRow("small ones, which would undo them, aren't mentioned") << capitals << QByteArray("fo:font-variant") << "";
    QTest::newRow("white text that only its edges show") << embossed << QByteArray("style:font-relief") << "embossed";
    QTest::newRow("raised without getting smaller") << raised << QByteArray("style:text-position") << "30% 100%";
}

void ParagraphTest::text()
{
    QFETCH(CHP, run);
    QFETCH(QByteArray, property);
    VyGenStyle result(VyGenStyle::TextAutoStyle, "text");
    // The parent is a default CHP, so just what a row's run changes can appear.
    const CHP plain;
    Paragraph::applyCharacterProperties(run, result, &plain, QString());
    QTEST(result.property(property.constData(), VyGenStyle::TextType), "value");
}

QTEST_GUILESS_MAIN(ParagraphTest)
#include "ParagraphTest.moc"
