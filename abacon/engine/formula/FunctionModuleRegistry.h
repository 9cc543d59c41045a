// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FunctionModule.h"
#include "abaconodf_export.h"

#include <VyGenericRegistry.h>

namespace Orvanta::Abacon
{
/// Finds the function modules and keeps those that the user has not switched off.
class ABACONODF_EXPORT FunctionModuleRegistry : public VyGenericRegistry<FunctionModule *>
{
public:
    static FunctionModuleRegistry *instance();
    ~FunctionModuleRegistry() override;

    /// Loads and removes modules as the configuration group "Plugins" says; call it again when that has changed.
    void loadFunctionModules();
    /// Hands all functions to the repository, and from now on those of modules loaded later.
    void registerFunctions();

private:
    FunctionModuleRegistry();
    Q_DISABLE_COPY(FunctionModuleRegistry)
    void registerFunctionModule(FunctionModule *module);
    void removeFunctionModule(FunctionModule *module);

    bool m_loaded = false;
    bool m_repositoryLoaded = false;
};
}
