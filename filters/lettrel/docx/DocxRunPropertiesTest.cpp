// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TestDocument.h"

#include <QTest>

using namespace TestDocument;

/// How text looks.
class DocxRunPropertiesTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void switchedOff_data();
    void switchedOff();
    void shades_data();
    void shades();
};

void DocxRunPropertiesTest::switchedOff_data()
{
    QTest::addColumn<QByteArray>("on");
    QTest::addColumn<QByteArray>("off");
    QTest::addColumn<QString>("property");
    QTest::addColumn<QString>("value");

    const auto element = [](const QByteArray &name, const QByteArray &value) { return "<w:" + name + " w:val=\"" + value + "\"/>"; };
    QTest::newRow("capitals") << element("caps", "1") << element("caps", "0") << "fo:text-transform" << "none";
    QTest::newRow("small capitals") << element("smallCaps", "1") << element("smallCaps", "0") << "fo:font-variant" << "normal";
    QTest::newRow("struck through") << element("strike", "1") << element("strike", "false") << "style:text-line-through-style" << "none";
    QTest::newRow("raised") << element("vertAlign", "superscript") << element("vertAlign", "baseline") << "style:text-position" << "0% 100%";
    QTest::newRow("marked") << element("highlight", "yellow") << element("highlight", "none") << "fo:background-color" << "transparent";
}

/// What a style switches on stays on in ODF, unless the text says otherwise.
void DocxRunPropertiesTest::switchedOff()
{
    QFETCH(QByteArray, on);
    QFETCH(QByteArray, off);
    Document document;
    document.parts["styles.xml"] = element("w:styles", "<w:style w:type=\"character\" w:styleId=\"Loud\"><w:rPr>" + on + "</w:rPr></w:style>");
    const auto text = [&](const QByteArray &style) { return "<w:p><w:r><w:rPr>" + style + off + "</w:rPr><w:t>x</w:t></w:r></w:p>"; };
    document.body = text("<w:rStyle w:val=\"Loud\"/>") + text("");
    const Result result = convert(document);
    QCOMPARE(result.all("text:span").size(), 1); // nothing to say in the other paragraph
    QFETCH(QString, property);
    QTEST(result.property(result.all("text:span").first(), property), "value");

    // clang-format off
    document.parts["styles.xml"] =
        element("w:styles", "<w:style w:type=\"paragraph\" w:default=\"1\" w:styleId=\"Usual\"><w:rPr>" + on + "</w:rPr></w:style>");
    // clang-format on
    document.body = text("");
    const Result usual = convert(document);
    QTEST(usual.property(usual.all("text:span").value(0), property), "value");
}

void DocxRunPropertiesTest::shades_data()
{
    QTest::addColumn<QByteArray>("shade");
    QTest::addColumn<QString>("color");

    QTest::newRow("fill") << QByteArray("w:val=\"clear\" w:color=\"000000\" w:fill=\"FFEE00\"") << "#ffee00";
    QTest::newRow("solid") << QByteArray("w:val=\"solid\" w:color=\"FF0000\" w:fill=\"FFFFFF\"") << "#ff0000";
    QTest::newRow("dots") << QByteArray("w:val=\"pct20\" w:color=\"auto\" w:fill=\"auto\"") << "#cccccc";
    QTest::newRow("none") << QByteArray("w:val=\"clear\" w:color=\"auto\" w:fill=\"auto\"") << "";
}

void DocxRunPropertiesTest::shades()
{
    QFETCH(QByteArray, shade);
    const Result result = convert(paragraph("a", "<w:shd " + shade + "/>") + "<w:p><w:r><w:rPr><w:i/><w:shd " + shade + "/></w:rPr><w:t>b</w:t></w:r></w:p>");
    QTEST(result.property(result.all("text:p").first(), "fo:background-color"), "color");
    QTEST(result.property(result.all("text:span").first(), "fo:background-color"), "color");
}

QTEST_GUILESS_MAIN(DocxRunPropertiesTest)
#include "DocxRunPropertiesTest.moc"
