// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CustomStyle.h"

namespace Orvanta::Abacon
{
CustomStyle::CustomStyle(const QString &name, const CustomStyle *parent)
    : m_name(name)
    , m_type(Custom)
{
    if (parent)
        setParentName(parent->name());
}

CustomStyle::CustomStyle()
    : m_name("Default")
    , m_type(BuiltIn)
{
    setDefault();
}

Style::StyleType CustomStyle::type() const
{
    return m_type;
}

void CustomStyle::setType(StyleType type)
{
    m_type = type;
}

const QString &CustomStyle::name() const
{
    return m_name;
}

void CustomStyle::setName(const QString &name)
{
    m_name = name;
}
}
