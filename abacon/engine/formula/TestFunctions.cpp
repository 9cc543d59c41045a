// SPDX-License-Identifier: LGPL-2.0-or-later
// A function module for FunctionModuleRegistryTest.
#include "Function.h"
#include "FunctionModule.h"
#include "Value.h"

#include <KPluginFactory>

using namespace Orvanta::Abacon;

class TestFunctions : public FunctionModule
{
    Q_OBJECT
public:
    TestFunctions(QObject *parent, const QVariantList &)
        : FunctionModule(parent)
    {
        const auto same = [](QVector<Value> args, ValueCalc *, FuncExtra *) { return args.first(); };
        auto *const function = new Function("TestSame", same);
        function->setAlternateName("TEST.SAME");
        add(function);
    }

    QString descriptionFileName() const override { return "testfunctions.xml"; }
};

K_PLUGIN_FACTORY_WITH_JSON(TestFunctionsFactory, "TestFunctions.json", registerPlugin<TestFunctions>();)
#include "TestFunctions.moc"
