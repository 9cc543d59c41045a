// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPluginLoader.h"

#include <KConfig>
#include <QtTest>

// Runs the loader on real folders: install() copies the probe plug-in into one of two temporary
// folders, of which the first is made known by addFolder() and the second by the environment, so
// the first takes precedence. The folders and the single loader, with its record of loaded types,
// are shared by the whole run. Each test therefore uses service types of its own.
class VyPluginLoaderTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase();
    void firstFolderWins();
    void filter();
    void loadsOnceAndOnlyWhatIsEnabled();
    void errorOfABrokenPlugin();

private:
    void install(const QTemporaryDir &folder, const QString &service, const QString &name = "probe");

    QTemporaryDir m_first;
    QTemporaryDir m_second;
};

void VyPluginLoaderTest::install(const QTemporaryDir &folder, const QString &service, const QString &name)
{
    // The service has to be given in lower case here, because find() lowers it: "Test/Twice" is
    // looked up in "orvanta/test/twice".
    const QString target = folder.filePath("orvanta/" + service);
    QVERIFY(QDir().mkpath(target));
    // An existing file is not overwritten, so installing the same name twice in one place fails
    // the check.
    QVERIFY(QFile::copy(QCoreApplication::applicationDirPath() + "/testplugins/probe.so", target + '/' + name + ".so"));
}

void VyPluginLoaderTest::initTestCase()
{
    VyPluginLoader::addFolder(m_first.path());
    qputenv("ORVANTA_PLUGIN_PATH", m_second.path().toLocal8Bit());
}

void VyPluginLoaderTest::firstFolderWins()
{
    // The copy that should lose is installed first, so the order of the folders decides and not
    // that of installing.
    install(m_second, "test/twice");
    install(m_first, "test/twice");
    const auto found = VyPluginLoader::instance()->find("Test/Twice");
    QCOMPARE(found.size(), 1);
    QVERIFY(found.first().fileName().startsWith(m_first.path()));
}

void VyPluginLoaderTest::filter()
{
    install(m_second, "test/filter");
    const auto named = [](const QString &name) {
        return [name](const KPluginMetaData &plugin) { return plugin.pluginId() == name; };
    };
    QCOMPARE(VyPluginLoader::instance()->find("Test/Filter", named("probe")).size(), 1);
    QCOMPARE(VyPluginLoader::instance()->find("Test/Filter", named("other")).size(), 0);
}

void VyPluginLoaderTest::loadsOnceAndOnlyWhatIsEnabled()
{
    install(m_second, "test/on");
    install(m_second, "test/off");
    QObject owner;
    QCOMPARE(VyPluginLoader::instance()->load("Test/On", {}, &owner), 1);
    // The service type is on record by now, so the same call makes no second object.
    QCOMPARE(VyPluginLoader::instance()->load("Test/On", {}, &owner), 0);
    // The object became a child of the owner and is found by the name that its constructor sets.
    QVERIFY(owner.findChild<QObject *>("probe"));
    QCOMPARE(VyPluginLoader::instance()->load("Test/None"), 0);

    KConfig config(QString(), KConfig::SimpleConfig);
    KConfigGroup plugins(&config, "Plugins");
    // The key is the plug-in's identifier followed by "Enabled".
    plugins.writeEntry("probeEnabled", false);
    // The plug-in is there but the filter in load() rejects it, so nothing is created and the
    // count is 0.
    QCOMPARE(VyPluginLoader::instance()->load("Test/Off", plugins, &owner), 0);
}

void VyPluginLoaderTest::errorOfABrokenPlugin()
{
    install(m_second, "test/kind");
    const auto plugin = VyPluginLoader::instance()->find("Test/Kind").value(0);
    QString error;
    QVERIFY(!VyPluginLoader::instance()->create<QTimer>(plugin, this, &error)); // it makes something else
    QVERIFY(!error.isEmpty());
}

QTEST_GUILESS_MAIN(VyPluginLoaderTest)
#include "VyPluginLoaderTest.moc"
