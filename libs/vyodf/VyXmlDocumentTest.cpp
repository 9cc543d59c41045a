// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyXml.h"
#include "VyXmlDocument.h"
#include "VyXmlNS.h"

#include <QDomDocument>
#include <QtTest>

namespace
{
const QByteArray table = "xmlns:t='urn:oasis:names:tc:opendocument:xmlns:table:1.0' ";
const QByteArray text = "xmlns:x='urn:oasis:names:tc:opendocument:xmlns:text:1.0' ";
}

class VyXmlDocumentTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void refused_data();
    void refused();
    void walk();
    void attributes();
    void tagsLongerThanBlocks();
    void longTables_data();
    void longTables();
    void prefixesFollowTheirScope();
    void namesAsWrittenWithoutNamespaces();
    void whiteSpace();
    void handleOutlivesTheDocument();
    void otherEncoding();
    void markupStandsOnItsOwn();
    void domAndBack();
};

void VyXmlDocumentTest::refused_data()
{
    QTest::addColumn<QByteArray>("text");
    QTest::addColumn<QString>("message");
    QTest::addColumn<int>("line");

    QTest::newRow("nothing") << QByteArray() << "no element found" << 1;
    QTest::newRow("cut off") << QByteArray("<a>\n<b>") << "no element found" << 2;
    QTest::newRow("wrong end") << QByteArray("<a>\n</b>") << "mismatched tag" << 2;
    QTest::newRow("nested 100000 deep") << QByteArray("<a>").repeated(100000) << "nested" << 1;
    QTest::newRow("entity declaration") << QByteArray("<!DOCTYPE a [\n<!ENTITY b 'bbbb'>]><a>&b;</a>") << "entities" << 2;
    QTest::newRow("external entity") << QByteArray("<!DOCTYPE a [<!ENTITY b SYSTEM '/etc/passwd'>]><a>&b;</a>") << "entities" << 1;
    QTest::newRow("entity of an external document type") << QByteArray("<!DOCTYPE a SYSTEM 'a.dtd'><a>&b;</a>") << "\"b\"" << 1;
    QTest::newRow("undeclared prefix") << QByteArray("<a>\n<b:c/></a>") << "\"b:c\"" << 2;
    QTest::newRow("undeclared prefix of an attribute") << QByteArray("<a b:c=''/>") << "\"b:c\"" << 1;
}

void VyXmlDocumentTest::refused()
{
    QFETCH(QByteArray, text);
    QFETCH(QString, message);
    QFETCH(int, line);
    VyXmlDocument document;
    QVERIFY(document.setContent("<a/>"));
    QString found;
    int foundLine = 0;
    int column = 0;
    QVERIFY(!document.setContent(text, &found, &foundLine, &column));
    QVERIFY2(found.contains(message), qPrintable(found));
    QCOMPARE(foundLine, line);
    QVERIFY(column > 0);
    QVERIFY(document.isNull());
    QVERIFY(document.documentElement().firstChild().toElement().attribute("x").isNull());
}

void VyXmlDocumentTest::walk()
{
    VyXmlDocument document;
    QVERIFY(document.setContent("<!DOCTYPE a SYSTEM 'a.dtd'><a>1<b>2<!-- no --><![CDATA[<3>]]></b><c/>4<b/></a>"));
    const VyXmlElement a = document.documentElement();
    QCOMPARE(a.text(), QString("12<3>4"));
    QCOMPARE(a.childNodesCount(), 5);
    const VyXmlElement b = a.firstChildElement("b");
    QCOMPARE(b.childNodesCount(), 1);
    QCOMPARE(b.text(), QString("2<3>"));
    QVERIFY(b.parentElement() == a);
    QVERIFY(a.parentElement().isNull());
    QCOMPARE(b.nextSiblingElement().tagName(), QString("c"));
    QVERIFY(!b.nextSiblingElement().hasChildNodes());
    QVERIFY(b.nextSiblingElement().nextSibling().isText());
    QVERIFY(b.nextSiblingElement("b") == a.lastChildElement());
    QVERIFY(a.lastChildElement().nextSibling().isNull());
}

void VyXmlDocumentTest::attributes()
{
    VyXmlDocument document;
    QVERIFY(document.setContent("<t:a " + table + "t:name='n' name='plain' t:empty=''/>"));
    const VyXmlElement a = document.documentElement();
    QVERIFY(a.is(VyXmlNS::table, "a"));
    QCOMPARE(a.nodeName(), QString("t:a"));
    QCOMPARE(a.attributeNS(VyXmlNS::table, "name"), QString("n"));
    QCOMPARE(a.attributeNS(QString(), "name"), QString("plain"));
    QCOMPARE(a.attribute("name"), QString("plain"));
    QCOMPARE(a.attributeAnyNS("name"), QString("n"));
    QVERIFY(!a.attributeNS(VyXmlNS::table, "empty", "default").isNull());
    QVERIFY(a.attributeNS(VyXmlNS::table, "empty", "default").isEmpty());
    QVERIFY(a.attributeNS(VyXmlNS::text, "name").isNull());
    QCOMPARE(a.attribute("absent", "default"), QString("default"));
    QVERIFY(!a.rawAttributeNS(VyXmlNS::table, "absent"));
}

void VyXmlDocumentTest::tagsLongerThanBlocks()
{
    QByteArray value;
    for (int i = 0; i < 500000; ++i)
        value += QByteArray::number(i);
    VyXmlDocument document;
    QVERIFY(document.setContent("<a><b c='" + value + "'/><d c='" + value + "'/></a>"));
    const VyXmlElement first = document.documentElement().firstChildElement();
    QVERIFY(first.attribute("c") == QString::fromLatin1(value));
    QVERIFY(first.nextSiblingElement().attribute("c") == QString::fromLatin1(value));
}

void VyXmlDocumentTest::longTables_data()
{
    QTest::addColumn<QByteArray>("rareRow");
    QTest::newRow("all alike") << QByteArray("<table:table-row/>");
    QTest::newRow("names of its own") << QByteArray("<table:table-row a='1' xmlns:b='urn:b'><b:c b:d='2'/></table:table-row>");
    QTest::newRow("another table") << QByteArray("</table:table>text<table:table><table:table-row/>");
    QTest::newRow("a group") << QByteArray("<table:table-row-group><table:table-row/></table:table-row-group>");
    QTest::newRow("a table in a cell") << QByteArray("<table:table-row><table:table-cell><table:table><table:table-row/></table:table></table:table-cell></table:table-row>");
    QTest::newRow("the end of a row as text") << "<table:table-row><![CDATA[" + QByteArray("</table:table-row>\n").repeated(50000) + "]]></table:table-row>";
    QTest::newRow("a comment") << "<!--" + QByteArray("<table:table-row></table:table-row>").repeated(30000) + "-->";
    QTest::newRow("a fault") << QByteArray("<table:table-row>&nothing;</table:table-row>");
}

/// Parsed on several threads they are the same as on one, where a document type keeps them.
void VyXmlDocumentTest::longTables()
{
    QFETCH(QByteArray, rareRow);
    const char *const start = "<table:table xmlns:table='urn:oasis:names:tc:opendocument:xmlns:table:1.0'>";
    const QByteArray row = "<table:table-row><table:table-cell>\xc3\xa4</table:table-cell></table:table-row>\n ";
    const QByteArray rows = row.repeated(20000) + rareRow + row.repeated(20000) + rareRow + row.repeated(5);
    const QByteArray text = QByteArray(start).replace("<table:table ", "<a ") + "<table:table>" + rows + "</table:table></a>";

    const auto parsed = [](const QByteArray &text) {
        VyXmlDocument document;
        QString message;
        int line = 0, column = 0;
        if (document.setContent(text, true, &message, &line, &column))
            return VyXml::toXml(document.documentElement());
        return QStringLiteral("%1 %2 %3").arg(line).arg(column).arg(message).toUtf8();
    };
    const QByteArray alone = parsed("<!DOCTYPE a>\n" + text);
    QVERIFY(parsed("<!-- -->\n" + text) == alone);
}

void VyXmlDocumentTest::prefixesFollowTheirScope()
{
    VyXmlDocument document;
    QVERIFY(document.setContent("<a xmlns='urn:1'><b xmlns='urn:2' xmlns:p='urn:3' p:x='1'/><b/><b xmlns='' xmlns:p='urn:4' p:x='2'/></a>"));
    VyXmlElement b = document.documentElement().firstChildElement();
    QCOMPARE(b.namespaceURI(), QString("urn:2"));
    QCOMPARE(b.attributeNS("urn:3", "x"), QString("1"));
    b = b.nextSiblingElement();
    QCOMPARE(b.namespaceURI(), QString("urn:1"));
    b = b.nextSiblingElement();
    QCOMPARE(b.namespaceURI(), QString());
    QCOMPARE(b.attributeNS("urn:4", "x"), QString("2"));
}

void VyXmlDocumentTest::namesAsWrittenWithoutNamespaces()
{
    VyXmlDocument document;
    QVERIFY(document.setContent("<p:a xmlns='urn:1' p:x='1'> <b/></p:a>", false));
    const VyXmlElement a = document.documentElement();
    QCOMPARE(a.tagName(), QString("p:a"));
    QCOMPARE(a.attribute("p:x"), QString("1"));
    QCOMPARE(a.attribute("xmlns"), QString("urn:1"));
    QVERIFY(a.firstChild().isText());
}

void VyXmlDocumentTest::whiteSpace()
{
    const QByteArray content = "<t:a " + table + text + ">\n <x:p> <x:span/> </x:p>\n</t:a>";
    VyXmlDocument document;
    QVERIFY(document.setContent(content));
    QCOMPARE(document.documentElement().childNodesCount(), 1);
    QCOMPARE(document.documentElement().firstChildElement().childNodesCount(), 3);
    VyXmlDocument stripped(true);
    QVERIFY(stripped.setContent(content));
    QCOMPARE(stripped.documentElement().firstChildElement().childNodesCount(), 1);
}

void VyXmlDocumentTest::handleOutlivesTheDocument()
{
    VyXmlElement b;
    {
        VyXmlDocument document;
        QVERIFY(document.setContent("<a><b x='1'/></a>"));
        b = document.documentElement().firstChildElement();
    }
    QCOMPARE(b.attribute("x"), QString("1"));
    QCOMPARE(b.parentElement().tagName(), QString("a"));
}

void VyXmlDocumentTest::otherEncoding()
{
    VyXmlDocument document;
    QVERIFY(document.setContent(QByteArray("<?xml version='1.0' encoding='windows-1252'?><a>\x80</a>")));
    QCOMPARE(document.documentElement().text(), QString(QChar(0x20ac)));
    QVERIFY(document.setContent(QString("<?xml version='1.0' encoding='windows-1252'?><a>") + QChar(0x20ac) + "</a>"));
    QCOMPARE(document.documentElement().text(), QString(QChar(0x20ac)));
    QVERIFY(!document.setContent(QByteArray("<?xml version='1.0' encoding='none'?><a/>")));
}

void VyXmlDocumentTest::markupStandsOnItsOwn()
{
    VyXmlDocument document;
    // The prefixes "text" and "table" mean something else here than the suite's own.
    QVERIFY(document.setContent("<r xmlns:text='urn:other' " + table + text + "><t:a t:n='&lt;' text:n='2' xml:id='i'><x:p> b<x:s/></x:p><text:q/></t:a><t:b/></r>"));
    const QByteArray markup = VyXml::toXml(document.documentElement().firstChildElement());
    QVERIFY2(markup.startsWith("<table:a "), markup);

    VyXmlDocument copy;
    QString message;
    QVERIFY2(copy.setContent(markup, &message), qPrintable(message));
    const VyXmlElement a = copy.documentElement();
    QCOMPARE(a.attributeNS(VyXmlNS::table, "n"), QString("<"));
    QCOMPARE(a.attributeNS("urn:other", "n"), QString("2"));
    QCOMPARE(a.attribute("xml:id"), QString("i"));
    QVERIFY(a.firstChildElement().is(VyXmlNS::text, "p"));
    QCOMPARE(a.text(), QString(" b"));
    QVERIFY(a.lastChildElement().is("urn:other", "q"));
    QCOMPARE(VyXml::toXml(a), markup);
}

void VyXmlDocumentTest::domAndBack()
{
    VyXmlDocument document;
    QVERIFY(document.setContent("<t:a " + table + text + "t:b='1' t:a='2'><x:p>b<x:s/>c</x:p><x:p/></t:a>"));
    const QDomDocument dom = VyXml::toDom(document.documentElement());
    QCOMPARE(dom.documentElement().text(), QString("bc"));
    QCOMPARE(dom.documentElement().attributeNS(VyXmlNS::table, "b"), QString("1"));
    const QByteArray markup = VyXml::toXml(dom.documentElement());
    QVERIFY2(markup.endsWith(" table:a=\"2\" table:b=\"1\"><text:p>b<text:s/>c</text:p><text:p/></table:a>"), markup);

    VyXmlDocument snapshot;
    QVERIFY(snapshot.setContent(dom));
    QVERIFY(snapshot.documentElement().is(VyXmlNS::table, "a"));

    QDomDocument plain;
    QDomElement root = plain.createElement("x:a");
    root.setAttribute("t", QString("1") + QChar(1));
    plain.appendChild(root);
    QVERIFY(snapshot.setContent(plain));
    QCOMPARE(snapshot.documentElement().tagName(), QString("x:a"));
    QCOMPARE(snapshot.documentElement().attribute("t"), QString("1"));
}

QTEST_GUILESS_MAIN(VyXmlDocumentTest)
#include "VyXmlDocumentTest.moc"
