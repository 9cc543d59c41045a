// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOdfLoadingContext.h"
#include "VyOdfReadStore.h"
#include "VyOdfStylesReader.h"
#include "VyStore.h"
#include "VyStyleStack.h"
#include "VyXmlDocument.h"
#include "VyXmlNS.h"

#include <QBuffer>
#include <QtTest>

#include <memory>

namespace
{
const QByteArray namespaces = "xmlns:office='urn:oasis:names:tc:opendocument:xmlns:office:1.0' xmlns:style='urn:oasis:names:tc:opendocument:xmlns:style:1.0' "
                              "xmlns:draw='urn:oasis:names:tc:opendocument:xmlns:drawing:1.0' xmlns:manifest='urn:oasis:names:tc:opendocument:xmlns:manifest:1.0' "
                              "xmlns:fo='urn:oasis:names:tc:opendocument:xmlns:xsl-fo-compatible:1.0' xmlns:svg='urn:oasis:names:tc:opendocument:xmlns:svg-compatible:1.0'";

QByteArray root(const QByteArray &content)
{
    return "<office:document " + namespaces + ">" + content + "</office:document>";
}

QByteArray style(const char *name, const char *color, const char *parent = "")
{
    return QByteArray("<style:style style:family='graphic' style:name='") + name + "' style:parent-style-name='" + parent
        + "'><style:graphic-properties fo:color='" + color + "'/></style:style>";
}
}

/// A document is read from a package with these entries.
class VyOdfReadStoreTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void readsAll();
    void missingOrBroken_data();
    void missingOrBroken();
    void encryptedOrDamaged();
    void fillsTheStack();

private:
    std::unique_ptr<VyStore> package(const QMap<QString, QByteArray> &entries)
    {
        m_buffer.close();
        m_buffer.setData(QByteArray());
        const std::unique_ptr<VyStore> store(VyStore::createStore(&m_buffer, VyStore::Write));
        for (auto entry = entries.cbegin(); entry != entries.cend(); ++entry)
            store->addDataToFile(entry.value(), entry.key());
        store->finalize();
        return std::unique_ptr<VyStore>(VyStore::createStore(&m_buffer, VyStore::Read));
    }

    QBuffer m_buffer;
};

void VyOdfReadStoreTest::readsAll()
{
    // clang-format off
    const auto store = package({
        {"content.xml", root("<office:automatic-styles>" + style("a", "content") + style("c", "content") + "</office:automatic-styles>")},
        {"styles.xml", root("<office:font-face-decls><style:font-face style:name='f' svg:font-family='F'/></office:font-face-decls>"
                            "<office:styles>" + style("b", "common") + style("a", "common") + "<draw:hatch draw:name='h'/></office:styles>"
                            "<office:automatic-styles>" + style("b", "header") + style("d", "header") + "</office:automatic-styles>"
                            "<office:master-styles><style:master-page style:name='Standard'/></office:master-styles>")},
        {"settings.xml", "no xml"},
    });
    // clang-format on
    VyOdfReadStore odf(store.get());
    QString message;
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("settings.xml"));
    QVERIFY2(odf.loadAndParse(message), qPrintable(message));
    QVERIFY(odf.settingsDoc().isNull());

    const auto color = [&](const char *name) {
        const VyXmlElement *style = odf.styles().findStyle(name, "graphic");
        return style ? style->firstChildElement().attributeNS(VyXmlNS::fo, "color") : QString();
    };
    QCOMPARE(color("a"), QString("content"));
    QCOMPARE(color("b"), QString("common"));
    QCOMPARE(color("d"), QString("header"));
    QVERIFY(!odf.styles().findStyle("a", "text"));
    QCOMPARE(odf.styles().findStyle("f")->attributeNS(VyXmlNS::svg, "font-family"), QString("F"));
    QVERIFY(odf.styles().drawStyle("hatch", "h"));
    QVERIFY(odf.styles().masterPages().contains("Standard"));
    QCOMPARE(odf.styles().customStyles("graphic").size(), 2);
    QCOMPARE(odf.styles().autoStyles("graphic").size(), 2);
    QCOMPARE(odf.styles().autoStyles("graphic", true).first().attributeNS(VyXmlNS::style, "name"), QString("b"));
}

void VyOdfReadStoreTest::missingOrBroken_data()
{
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<QString>("message");
    QTest::newRow("no content") << QByteArray() << "\"content.xml\"";
    QTest::newRow("broken content") << QByteArray("<a>\n<b></a>") << "Line 2, column 6";
}

void VyOdfReadStoreTest::missingOrBroken()
{
    QFETCH(QByteArray, content);
    QFETCH(QString, message);
    const auto store = content.isEmpty() ? package({{"a", "a"}}) : package({{"content.xml", content}});
    VyOdfReadStore odf(store.get());
    QString error;
    QVERIFY(!odf.loadAndParse(error));
    QVERIFY2(error.contains(message), qPrintable(error));
}

void VyOdfReadStoreTest::encryptedOrDamaged()
{
    QString message;
    const QByteArray manifest = "<m:manifest xmlns:m='urn:oasis:names:tc:opendocument:xmlns:manifest:1.0'>"
                                "<m:file-entry m:full-path='content.xml'><m:encryption-data/></m:file-entry></m:manifest>";
    const auto encrypted = package({{"content.xml", "\x01\x02"}, {"META-INF/manifest.xml", manifest}});
    QVERIFY(!VyOdfReadStore(encrypted.get()).loadAndParse(message));
    QVERIFY2(message.contains("password"), qPrintable(message));

    // The package is to blame, not the XML that comes out of it.
    package({{"content.xml", "<a>" + QByteArray("<b/>").repeated(10000) + "</a>"}});
    const int inContent = m_buffer.data().indexOf("content.xml") + 20;
    m_buffer.buffer()[inContent] = char(~m_buffer.data()[inContent]);
    const std::unique_ptr<VyStore> damaged(VyStore::createStore(&m_buffer, VyStore::Read));
    QVERIFY(!VyOdfReadStore(damaged.get()).loadAndParse(message));
    QVERIFY2(message.contains("is damaged"), qPrintable(message));
}

void VyOdfReadStoreTest::fillsTheStack()
{
    const auto store = package({{"META-INF/manifest.xml", root("<manifest:file-entry manifest:full-path='Object 1/' manifest:media-type='application/x-object'/>")}});
    VyXmlDocument document;
    // clang-format off
    QVERIFY(document.setContent(root("<office:styles><style:default-style style:family='graphic'><style:graphic-properties fo:wrap='default' fo:color='x'/></style:default-style>"
                                     + style("ring", "ring", "parent") + style("parent", "parent", "ring") + "</office:styles>"
                                     "<draw:frame draw:style-name='ring'/>")));
    // clang-format on
    VyOdfStylesReader reader;
    reader.createStyleMap(document, false);
    VyOdfLoadingContext context(reader, store.get());
    VyStyleStack &stack = context.styleStack();
    stack.setTypeProperties("graphic");
    stack.save();
    context.fillStyleStack(document.documentElement().lastChildElement(), VyXmlNS::draw, "style-name", "graphic");
    QCOMPARE(stack.property(VyXmlNS::fo, "color"), QString("ring"));
    QCOMPARE(stack.property(VyXmlNS::fo, "wrap"), QString("default"));
    stack.restore();
    QVERIFY(!stack.hasProperty(VyXmlNS::fo, "color"));

    QCOMPARE(context.mimeTypeForPath("./Object 1"), QString("application/x-object"));
    QCOMPARE(context.mimeTypeForPath("Pictures/a.png"), QString("image/png"));
}

QTEST_GUILESS_MAIN(VyOdfReadStoreTest)
#include "VyOdfReadStoreTest.moc"
