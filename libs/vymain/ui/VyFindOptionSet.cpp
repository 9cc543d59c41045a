// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyFindOptionSet.h"

// Owns its options and finds them by name, the first match in order of adding. Each option is
// allocated on its own, so pointers handed out stay valid when the vector grows, until the set is
// destroyed.
VyFindOptionSet::VyFindOptionSet() = default;

VyFindOptionSet::~VyFindOptionSet() = default;

VyFindOption *VyFindOptionSet::option(const QString &name) const
{
    for (const auto &option : m_options) {
        if (option->name() == name)
            return option.get();
    }
    return nullptr;
}

VyFindOption *VyFindOptionSet::addOption(const QString &name, const QString &title, const QString &description,
                                         const QVariant &value)
{
    m_options.push_back(std::make_unique<VyFindOption>(name, title, description, value));
    return m_options.back().get();
}
