// SPDX-License-Identifier: LGPL-2.0-or-later
// Says that it is a function module, but makes something else.
#include <KPluginFactory>

class TestNoFunctions : public QObject
{
    Q_OBJECT
public:
    TestNoFunctions(QObject *parent, const QVariantList &)
        : QObject(parent) { }
};

K_PLUGIN_FACTORY_WITH_JSON(TestNoFunctionsFactory, "TestNoFunctions.json", registerPlugin<TestNoFunctions>();)
#include "TestNoFunctions.moc"
