// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOasisSettings.h"
#include "VyOdfWriteStore.h"
#include "VyXmlDocument.h"
#include "VyXmlWriter.h"

#include <QBuffer>
#include <QtTest>

#include <memory>

// Writes a small settings document with the library's own XML writer, parses it and reads the
// values back through VyOasisSettings. The second test starts from an empty document and checks
// that a chain of lookups ends in the given default.
class VyOasisSettingsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void values();
    void missingLevels();
};

void VyOasisSettingsTest::values()
{
    QBuffer buffer;
    const std::unique_ptr<VyXmlWriter> writer(VyOdfWriteStore::createOasisXmlWriter(&buffer, "office:document-settings"));
    // Starts an element and names it if there is a name. The element stays open, so later calls
    // nest inside it until endElement().
    const auto start = [&](const char *element, const char *name) {
        writer->startElement(element);
        if (name)
            writer->addAttribute("config:name", name);
    };
    start("office:settings", nullptr);
    start("config:config-item-set", "ooo:view-settings");
    writer->addConfigItem("text", " a ");
    start("config:config-item-map-indexed", "Views");
    start("config:config-item-map-entry", nullptr);
    writer->addConfigItem("zoom", 100);
    writer->endElement();
    start("config:config-item-map-entry", nullptr);
    writer->addConfigItem("zoom", 1.5);
    start("config:config-item-map-named", "Tables");
    // The colon belongs to the name here, so the lookup below must use all of it.
    start("config:config-item-map-entry", "Sheet: 1");
    writer->addConfigItem("grid", false);
    // Several elements are still open at this point, from the sheet's entry up to the settings;
    // ending the document closes them.
    writer->endDocument();

    VyXmlDocument document;
    QVERIFY(document.setContent(buffer.data()));
    const VyOasisSettings settings(document);
    const VyOasisSettings::Items view = settings.itemSet("view-settings");
    QCOMPARE(view.parseConfigItemString("text"), QString(" a "));
    // " a " is there but is no number, so the default 7 comes back.
    QCOMPARE(view.parseConfigItemInt("text", 7), 7);
    const VyOasisSettings::IndexedMap views = view.indexedMap("Views");
    QCOMPARE(views.entry(0).parseConfigItemInt("zoom"), 100);
    QCOMPARE(views.entry(1).parseConfigItemDouble("zoom"), 1.5);
    // Two entries were written, so index 2 is the first one past the end.
    QVERIFY(views.entry(2).isNull());
    const VyOasisSettings::Items sheet = views.entry(1).namedMap("Tables").entry("Sheet: 1");
    QCOMPARE(sheet.parseConfigItemBool("grid", true), false);
    QCOMPARE(sheet.parseConfigItemBool("other", true), true);
}

void VyOasisSettingsTest::missingLevels()
{
    // With parentheses instead of braces this line would declare a function.
    const VyOasisSettings settings{VyXmlDocument()};
    QVERIFY(settings.itemSet("view-settings").isNull());
    QCOMPARE(settings.itemSet("view-settings").indexedMap("Views").entry(0).namedMap("Tables").entry("a").parseConfigItemInt("zoom", 3), 3);
}

QTEST_GUILESS_MAIN(VyOasisSettingsTest)
#include "VyOasisSettingsTest.moc"
