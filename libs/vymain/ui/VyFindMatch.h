// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymainui_export.h"

#include <QVariant>

/// A place that was found. Only who searched knows what the two stand for.
class VYMAINUI_EXPORT VyFindMatch
{
public:
    explicit VyFindMatch(const QVariant &container = {}, const QVariant &location = {});

    QVariant container() const;
    QVariant location() const;

private:
    QVariant m_container;
    QVariant m_location;
};
