// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyFindOption.h"

// Holds a named value with the title and description to show for it; setValue() can change the
// value later, while the three strings stay as they were constructed.
VyFindOption::VyFindOption(const QString &name, const QString &title, const QString &description, const QVariant &value)
    : m_name(name)
    , m_title(title)
    , m_description(description)
    , m_value(value)
{
}

QString VyFindOption::name() const
{
    return m_name;
}

QString VyFindOption::title() const
{
    return m_title;
}

QString VyFindOption::description() const
{
    return m_description;
}

QVariant VyFindOption::value() const
{
    return m_value;
}

void VyFindOption::setValue(const QVariant &value)
{
    m_value = value;
}
