// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PropertySelector.h"

#include "AccountModel.h"
#include "NodeModel.h"
#include "ResourceModel.h"

#include <KLocalizedString>
#include <QListWidget>

namespace
{
// Offers the columns of the task, resource and account models for selection. A table holds one
// entry per object type with its column enumeration and header function; its order defines the
// index that objectTypes() and listProperties() share. Labels are translated, while
// selectedProperties() returns the enumeration's keys.
struct ObjectType {
    // Translated only by toString(), when the names are asked for.
    KLocalizedString name;
    const QMetaEnum (*columns)();
    QVariant (*header)(int column, int role);
};

const QVector<ObjectType> &objectTypes()
{
    // Built on the first call. A type inserted in the middle would shift the indexes that callers
    // use.
    static const QVector<ObjectType> types{
        {ki18n("Tasks"), Mondrel::NodeModel::columnMap, Mondrel::NodeModel::headerData},
        {ki18n("Resources"), Mondrel::ResourceModel::columnMap, Mondrel::ResourceModel::headerData},
        {ki18n("Accounts"), Mondrel::AccountModel::columnMap, Mondrel::AccountModel::headerData},
    };
    return types;
}

constexpr int propertyName = Qt::UserRole;
}

PropertySelector::PropertySelector(QWidget *parent)
    : KActionSelector(parent)
{
}

QStringList PropertySelector::objectTypes()
{
    QStringList names;
    for (const ObjectType &type : ::objectTypes())
        names << type.name.toString();
    return names;
}

// Both lists are emptied first, so a negative index, as of a combo box without a selection, leaves
// the selector empty.
void PropertySelector::listProperties(int objectType)
{
    availableListWidget()->clear();
    selectedListWidget()->clear();
    if (objectType < 0)
        return;
    const ObjectType &type = ::objectTypes().at(objectType);
    const QMetaEnum columns = type.columns();
    for (int i = 0; i < columns.keyCount(); ++i) {
        auto *item = new QListWidgetItem(type.header(i, Qt::DisplayRole).toString(), i == 0 ? selectedListWidget() : availableListWidget());
        item->setToolTip(type.header(i, Qt::ToolTipRole).toString());
        // The key travels with the item, whichever list the user moves it to.
        item->setData(propertyName, QString::fromLatin1(columns.key(i)));
    }
}

QVariant PropertySelector::selectedProperties()
{
    QStringList names;
    for (int row = 0; row < selectedListWidget()->count(); ++row)
        names << selectedListWidget()->item(row)->data(propertyName).toString();
    return names;
}

ScriptingNodePropertyListView::ScriptingNodePropertyListView(Scripting::Module *, QWidget *parent)
    : PropertySelector(parent)
{
    // Index 0 is the entry for tasks.
    listProperties(0);
}
