// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyproperty_export.h"

#include <QPointer>
#include <QTreeWidget>

namespace VyProperty
{
class Property;
class Set;

/// Shows the properties of a set and lets the user edit them; follows what others change in it.
class VYPROPERTY_EXPORT EditorView : public QTreeWidget
{
    Q_OBJECT
public:
    explicit EditorView(QWidget *parent = nullptr);

    /// Null shows nothing; so does a set that has died.
    void setPropertySet(Set *set);

private:
    QPointer<Set> m_set;
};
}
