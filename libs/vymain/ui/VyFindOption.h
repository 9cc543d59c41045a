// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymainui_export.h"

#include <QVariant>

/// A switch of the search, as the user sees it.
class VYMAINUI_EXPORT VyFindOption
{
public:
    VyFindOption(const QString &name, const QString &title, const QString &description, const QVariant &value);

    QString name() const;
    QString title() const;
    QString description() const;
    QVariant value() const;
    void setValue(const QVariant &value);

private:
    QString m_name;
    QString m_title;
    QString m_description;
    QVariant m_value;
};
