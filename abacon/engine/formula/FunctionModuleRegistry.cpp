// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FunctionModuleRegistry.h"

#include "Function.h"
#include "FunctionRepository.h"

#include <VyComponentData.h>
#include <VyPluginLoader.h>

#include <QLoggingCategory>

namespace Orvanta::Abacon
{
namespace
{
Q_LOGGING_CATEGORY(modules, "orvanta.abacon.functions", QtWarningMsg)

constexpr int oldestPluginVersion = 0x20100;

bool isFunctionModule(const KPluginMetaData &plugin)
{
    return plugin.category() == "FunctionModule" && plugin.rawData().value("X-OrvantaAbacon-InterfaceVersion").toInt(-1) == 0;
}
}

FunctionModuleRegistry::FunctionModuleRegistry() = default;

FunctionModuleRegistry::~FunctionModuleRegistry()
{
    qDeleteAll(values());
    qDeleteAll(doubleEntries());
}

FunctionModuleRegistry *FunctionModuleRegistry::instance()
{
    static FunctionModuleRegistry registry;
    return &registry;
}

void FunctionModuleRegistry::loadFunctionModules()
{
    m_loaded = true;
    const VyPluginLoader *const loader = VyPluginLoader::instance();
    const QVector<KPluginMetaData> plugins = loader->find("OrvantaAbacon/Plugin", isFunctionModule);
    const KConfigGroup choices = VyComponentData().config()->group("Plugins");
    qCDebug(modules) << plugins.count() << "function modules found.";

    for (const KPluginMetaData &plugin : plugins) {
        const int version = plugin.rawData().value("X-Vy-PluginVersion").toInt();
        if (version < oldestPluginVersion) {
            qCDebug(modules) << plugin.name() << "was built against Orvana Abacon" << version << "; required version >=" << oldestPluginVersion;
            continue;
        }
        const QString id = plugin.pluginId();
        const bool isEnabled = plugin.isEnabled(choices);
        if (isEnabled && !contains(id)) {
            QString error;
            FunctionModule *const module = loader->create<FunctionModule>(plugin, nullptr, &error);
            if (!module) {
                qCDebug(modules) << "Unable to create function module for" << plugin.name() << error;
                continue;
            }
            add(id, module);
            if (m_repositoryLoaded)
                registerFunctionModule(module);
        } else if (!isEnabled && contains(id)) {
            FunctionModule *const module = value(id);
            if (m_repositoryLoaded)
                removeFunctionModule(module);
            remove(id);
            delete module; // a function that somebody still holds lives on
        }
    }
}

void FunctionModuleRegistry::registerFunctions()
{
    if (!m_loaded)
        loadFunctionModules();
    m_repositoryLoaded = true;
    for (FunctionModule *module : values())
        registerFunctionModule(module);
}

void FunctionModuleRegistry::registerFunctionModule(FunctionModule *module)
{
    FunctionRepository *const repository = FunctionRepository::self();
    for (const QSharedPointer<Function> &function : module->functions())
        repository->add(function);

    const QString fileName = VyComponentData::findResource("functions", module->descriptionFileName());
    if (fileName.isEmpty())
        qCDebug(modules) << module->descriptionFileName() << "not found.";
    else
        repository->loadFunctionDescriptions(fileName);
}

void FunctionModuleRegistry::removeFunctionModule(FunctionModule *module)
{
    for (const QSharedPointer<Function> &function : module->functions())
        FunctionRepository::self()->remove(function);
}
}
