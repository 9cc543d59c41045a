// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Currency.h"
#include "StyleManager.h"
#include "SubStyle.h"

#include <VyXml.h>
#include <VyXmlDocument.h>

#include <QBrush>
#include <QDomDocument>
#include <QFont>
#include <QPen>
#include <QTest>

using namespace Orvanta::Abacon;

// Sends styles through their XML form and back and compares the result with what went in. Two
// tests save a style or a whole StyleManager, turn the tree into text, parse that text and load it
// into fresh objects; the third feeds handwritten format elements to loadXML() and checks what
// becomes of them. Each test builds its own objects, so they don't depend on each other.
class StyleXmlTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void cellStyles();
    void namedStyles();
    void olderFiles_data();
    void olderFiles();
};

namespace
{
VyXmlElement parsed(const QByteArray &markup)
{
    VyXmlDocument document;
    document.setContent(markup);
    return document.documentElement();
}
}

void StyleXmlTest::cellStyles()
{
    StyleManager manager;
    auto *parent = new CustomStyle("Parent");
    parent->setNotProtected(true);
    parent->setFontBold(true);
    parent->setFontColor(Qt::green);
    parent->setWrapText(true);
    parent->setBackgroundColor(Qt::red);
    manager.insertStyle(parent);

    // The style starts out with the parent's attributes, so the off values below that contradict
    // them have to be written out. Otherwise the parent's red, bold and wrapping would come back
    // on merging.
    Style style = manager.inheritedStyle("Parent");
    style.setParentName("Parent");
    style.setVAlign(Style::Middle);
    style.setPrecision(0);
    style.setNotProtected(false);
    style.setHideFormula(true);
    style.setFont(QFont("Courier", 9)); // not bold
    style.setWrapText(false);
    style.setBackgroundColor(QColor());
    style.setThousandsSep(true);
    style.setFormatType(Format::Money);
    style.setCurrency(Currency("A$"));
    style.setTopBorderPen(QPen(Qt::blue, 0.74));
    style.setFontColor(QColor());
    style.setFormatSections("0.00;minus 0.00");
    style.setIndentation(7);
    Style waiting;
    waiting.setFormatType(Format::Percentage);
    waiting.setPrecision(1);
    style.setWaitingFormat(waiting);

    QDomDocument doc;
    QDomElement format = doc.createElement("format");
    style.saveXML(doc, format, &manager);
    Style loaded;
    QVERIFY(loaded.loadXML(parsed(VyXml::toXml(format))));
    // The loaded style need not repeat what the parent says, so the parent's look goes underneath
    // before comparing.
    Style look = manager.inheritedStyle("Parent");
    look.merge(loaded);
    QStringList changed;
    // Asked in both directions and compared as text, so that a failure names the attributes that
    // differ.
    for (const SharedSubStyle &subStyle : style.changesTo(look).subStyles() + look.changesTo(style).subStyles())
        changed += subStyle->debugData();
    QCOMPARE(changed.join('\n'), QString());
    QVERIFY(loaded.waitingFormat() == waiting);
}

void StyleXmlTest::namedStyles()
{
    StyleManager manager;
    manager.createBuiltinStyles();
    manager.defaultStyle()->setFontSize(13);
    auto *strange = new CustomStyle("Header");
    // No style has this name, so saving and loading must cope with a parent that doesn't exist.
    strange->setParentName("Nobody");
    strange->setAngle(45);
    strange->setFontItalic(true); // and not a word of the others
    manager.insertStyle(strange);
    QCOMPARE(manager.styleNames(), QStringList({"Default", "Header", "Header1", "Header2"}));

    QDomDocument doc;
    const QDomElement saved = manager.save(doc);
    StyleManager loaded;
    QVERIFY(loaded.loadXML(parsed(VyXml::toXml(saved))));
    QCOMPARE(loaded.styleNames(), manager.styleNames());
    QCOMPARE(loaded.defaultStyle()->fontSize(), 13.0);
    for (const char *name : {"Header", "Header1", "Header2"})
        QVERIFY(*loaded.style(name) == *manager.style(name));

    QVERIFY(!loaded.checkCircle("Header", "Header1"));
    // The test owns the style once the manager gives it up; Header1 must then have the default
    // style as its parent.
    std::unique_ptr<CustomStyle> taken(loaded.style("Header"));
    loaded.takeStyle(taken.get());
    QCOMPARE(loaded.style("Header1")->parentName(), QString("Default"));
}

void StyleXmlTest::olderFiles_data()
{
    QTest::addColumn<QByteArray>("format");
    QTest::addColumn<bool>("isRead");
    QTest::addColumn<int>("precision");
    // A negative count of decimals is read as 0, whereas -1 in the last column means that no
    // precision was set.
    QTest::newRow("no decimals") << QByteArray("<format precision='-11'/>") << true << 0;
    QTest::newRow("no number") << QByteArray("<format precision='many'/>") << false << -1;
    // With a style name present the precision beside it is left aside, so the 3 does not arrive.
    QTest::newRow("parent alone") << QByteArray("<format style-name='Header' precision='3'/>") << true << -1;
    QTest::newRow("unknown alignment and format") << QByteArray("<format align='77' alignY='-2' format='99999999' precision='2'/>") << true << 2;
}

void StyleXmlTest::olderFiles()
{
    QFETCH(QByteArray, format);
    Style style;
    QTEST(style.loadXML(parsed(format)), "isRead");
    QTEST(style.precision(), "precision");
    // Concerns the 77 above: a number beyond the last alignment must not get through.
    QVERIFY(style.halign() <= Style::Justified);
    QCOMPARE(style.valign(), Style::VAlignUndefined);
    QCOMPARE(style.formatType(), Format::Generic);
}

QTEST_MAIN(StyleXmlTest)
#include "StyleXmlTest.moc"
