// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyFindOption.h"

#include <memory>
#include <vector>

/// The options of a search, in the order in which they are shown.
class VYMAINUI_EXPORT VyFindOptionSet
{
public:
    VyFindOptionSet();
    ~VyFindOptionSet();
    VyFindOptionSet(const VyFindOptionSet &) = delete;
    VyFindOptionSet &operator=(const VyFindOptionSet &) = delete;

    VyFindOption *option(const QString &name) const; ///< Null if there is none.
    VyFindOption *addOption(const QString &name, const QString &title, const QString &description, const QVariant &value);

private:
    std::vector<std::unique_ptr<VyFindOption>> m_options;
};
