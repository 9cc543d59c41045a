// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyXmlDocument.h"
#include "VyXmlWriter.h"

#include <QBuffer>
#include <QtTest>

#include <functional>
#include <limits>

using Writing = std::function<void(VyXmlWriter &)>;
Q_DECLARE_METATYPE(Writing)

class VyXmlWriterTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void markup_data();
    void markup();
    void charactersSurvive_data();
    void charactersSurvive();
    void deviceIsCompleteBetweenElements();
    void fullDiskIsAnError();
    void misuseIsAnError();
};

void VyXmlWriterTest::markup_data()
{
    QTest::addColumn<Writing>("write");
    QTest::addColumn<QByteArray>("markup");

    const auto row = [](const char *name, const Writing &write, const char *markup) {
        QTest::newRow(name) << write << QByteArray(markup);
    };
    row("no content closes itself", [](VyXmlWriter &) { }, "<a/>");
    row("empty text keeps the end tag", [](VyXmlWriter &w) { w.addTextNode(""); }, "<a></a>");
    row("no white space between elements", [](VyXmlWriter &w) {
        w.startElement("b");
        w.endElement();
        w.startElement("b");
        w.endElement(); }, "<a><b/><b/></a>");
    row("quotes stay in text", [](VyXmlWriter &w) { w.addTextNode("\"a\" & 'b' < c > d\r"); }, "<a>\"a\" &amp; 'b' &lt; c &gt; d&#13;</a>");
    // clang-format off
    row("quotes are escaped in attributes", [](VyXmlWriter &w) { w.addAttribute("x", "\"a\" & 'b' <>\t\n\r"); },
        "<a x=\"&quot;a&quot; &amp; &apos;b&apos; &lt;&gt;&#9;&#10;&#13;\"/>");
    // clang-format on
    row("a literal is no bool", [](VyXmlWriter &w) { w.addAttribute("x", "false"); w.addAttribute("y", true); }, "<a x=\"false\" y=\"true\"/>");
    row("empty attributes are written", [](VyXmlWriter &w) { w.addAttribute("x", QString()); }, "<a x=\"\"/>");
    row("numbers have no exponent", [](VyXmlWriter &w) {
        w.addAttribute("x", 1e-7);
        w.addAttribute("y", 1e21);
        w.addAttribute("z", std::numeric_limits<qint64>::min());
        // clang-format off
        w.addAttribute("u", std::numeric_limits<quint64>::max());
    }, "<a x=\"0.0000001\" y=\"1000000000000000000000\" z=\"-9223372036854775808\" u=\"18446744073709551615\"/>");
    row("no number is 0", [](VyXmlWriter &w) { w.addAttribute("x", std::nan("")); w.addAttributePt("y", -INFINITY); }, "<a x=\"0\" y=\"0pt\"/>");
    row("every digit of a length", [](VyXmlWriter &w) { w.addAttributePt("x", 27.37503937007874); }, "<a x=\"27.37503937007874pt\"/>");
    row("blanks of a text span", [](VyXmlWriter &w) { w.addTextSpan(" a b   c\td\ne  "); },
        "<a><text:s/>a b <text:s text:c=\"2\"/>c<text:tab/>d<text:line-break/>e <text:s/></a>");
    // clang-format on
    row("unbalanced pieces", [](VyXmlWriter &w) {
        w.addCompleteElement("<b>");
        w.addTextNode("t");
        w.addCompleteElement(QByteArray("</b>")); }, "<a><b>t</b></a>");
    row("bytes that are no UTF-8", [](VyXmlWriter &w) { w.addTextNode(QByteArray("\xc3\xa4\xff&")); }, "<a>\xc3\xa4\xef\xbf\xbd&amp;</a>");
    // clang-format off
    row("a path once in the manifest", [](VyXmlWriter &w) { w.addManifestEntry("a.png", "image/png"); w.addManifestEntry("a.png", ""); },
        "<a><manifest:file-entry manifest:media-type=\"image/png\" manifest:full-path=\"a.png\"/></a>");
    row("settings carry their type", [](VyXmlWriter &w) { w.addConfigItem("n", "true"); w.addConfigItem("b", true); w.addConfigItem("i", 1); w.addConfigItem("d", 0.5); },
        "<a><config:config-item config:name=\"n\" config:type=\"string\">true</config:config-item>"
        "<config:config-item config:name=\"b\" config:type=\"boolean\">true</config:config-item>"
        "<config:config-item config:name=\"i\" config:type=\"int\">1</config:config-item>"
        "<config:config-item config:name=\"d\" config:type=\"double\">0.5</config:config-item></a>");
    // clang-format on
}

void VyXmlWriterTest::markup()
{
    QFETCH(Writing, write);
    QFETCH(QByteArray, markup);
    QBuffer buffer;
    VyXmlWriter writer(&buffer);
    writer.startElement("a");
    write(writer);
    writer.endElement();
    QCOMPARE(buffer.data(), markup);
    QVERIFY(!writer.hasError());
}

void VyXmlWriterTest::charactersSurvive_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("read");

    const auto same = [](const char *name, const QString &text) { QTest::newRow(name) << text << text; };
    same("blanks around", "  a  ");
    same("tabs and line breaks", "\t\ta\r\nb\n");
    same("beyond the basic plane", QString::fromUtf8("a\xf0\x9f\x98\x80"
                                                     "b"));
    same("longer than the buffer", QString(100000, QChar(0x20ac)) + "&");
    QTest::newRow("control character") << QString("a\x01") + "b" << QString("ab");
    QTest::newRow("half a pair") << QString("a") + QChar(0xd83d) + "b" + QChar(0xde00) << QString("ab");
    QTest::newRow("no character") << QString("a") + QChar(0xffff) + QChar(0xfffe) << QString("a");
}

void VyXmlWriterTest::charactersSurvive()
{
    QFETCH(QString, text);
    QFETCH(QString, read);
    QBuffer buffer;
    VyXmlWriter writer(&buffer);
    writer.startDocument("a");
    writer.startElement("a");
    writer.addAttribute("string", text);
    writer.addTextNode(text);
    writer.endElement();
    writer.endDocument();

    VyXmlDocument document;
    QString message;
    QVERIFY2(document.setContent(buffer.data(), &message), qPrintable(message));
    QCOMPARE(document.documentElement().text(), read);
    QCOMPARE(document.documentElement().attribute("string"), read);
}

void VyXmlWriterTest::deviceIsCompleteBetweenElements()
{
    QBuffer buffer;
    VyXmlWriter writer(&buffer);
    writer.startElement("a");
    QCOMPARE(writer.device()->pos(), 2);
    writer.endElement();
    QCOMPARE(buffer.data(), QByteArray("<a/>"));

    QBuffer copy;
    VyXmlWriter outer(&copy);
    outer.startElement("b");
    outer.addCompleteElement(&buffer); // open for writing only
    outer.endElement();
    QCOMPARE(copy.data(), QByteArray("<b><a/></b>"));
}

void VyXmlWriterTest::fullDiskIsAnError()
{
    QFile full("/dev/full");
    if (!full.open(QIODevice::WriteOnly | QIODevice::Unbuffered))
        QSKIP("no /dev/full here");
    VyXmlWriter writer(&full);
    writer.startElement("a");
    writer.endElement();
    QVERIFY(writer.hasError());
}

void VyXmlWriterTest::misuseIsAnError()
{
    QBuffer buffer;
    VyXmlWriter writer(&buffer);
    writer.startElement("a");
    writer.addTextNode("t");
    QTest::ignoreMessage(QtWarningMsg, "VyXmlWriter: attribute x outside of a start tag");
    writer.addAttribute("x", 1);
    writer.endElement();
    QVERIFY(writer.hasError());
    QTest::ignoreMessage(QtWarningMsg, "VyXmlWriter: an element ends, but none is open");
    writer.endElement();
    QCOMPARE(buffer.data(), QByteArray("<a>t</a>"));
}

QTEST_GUILESS_MAIN(VyXmlWriterTest)
#include "VyXmlWriterTest.moc"
