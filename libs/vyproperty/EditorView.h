// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyproperty_export.h"

#include <QPointer>
#include <QTreeWidget>

namespace VyProperty
{
class Property;
class PropertyDelegate;
class PropertyItem;
class Set;

/// Shows the properties of a set and lets the user edit them; follows what others change in it.
class VYPROPERTY_EXPORT EditorView : public QTreeWidget
{
    Q_OBJECT
public:
    explicit EditorView(QWidget *parent = nullptr);

    /// Null shows nothing; so does a set that has died.
    void setPropertySet(Set *set);

protected:
    bool edit(const QModelIndex &index, EditTrigger trigger, QEvent *event) override;
    void closeEditor(QWidget *editor, QAbstractItemDelegate::EndEditHint hint) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    friend class PropertyDelegate; // which is told places and needs items

    void add(Property *property);
    void showAgain(Property *property);
    void remove(Property *property);
    PropertyItem *itemOf(const Property *property) const;
    void chooseFont(const PropertyItem &item);
    void choosePicture(const PropertyItem &item);
    void setChosen(const Property *property, const QVariant &value);

    QPointer<Set> m_set;
};
}
