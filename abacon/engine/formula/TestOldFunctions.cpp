// SPDX-License-Identifier: LGPL-2.0-or-later
// A function module built for an engine that is too old.
#include "FunctionModule.h"

#include <KPluginFactory>

class TestOldFunctions : public Orvanta::Abacon::FunctionModule
{
    Q_OBJECT
public:
    TestOldFunctions(QObject *parent, const QVariantList &)
        : FunctionModule(parent) { }
    QString descriptionFileName() const override { return QString(); }
};

K_PLUGIN_FACTORY_WITH_JSON(TestOldFunctionsFactory, "TestOldFunctions.json", registerPlugin<TestOldFunctions>();)
#include "TestOldFunctions.moc"
