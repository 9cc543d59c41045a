// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DataQueryView.h"

#include "AccountModel.h"
#include "NodeModel.h"
#include "ResourceModel.h"

#include <KActionSelector>
#include <KLocalizedString>
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QListWidget>
#include <QVBoxLayout>

namespace
{
struct ObjectType {
    KLocalizedString name;
    const QMetaEnum (*columns)();
    QVariant (*header)(int column, int role);
};

const QVector<ObjectType> &objectTypes()
{
    static const QVector<ObjectType> types{
        {ki18n("Tasks"), Mondrel::NodeModel::columnMap, Mondrel::NodeModel::headerData},
        {ki18n("Resources"), Mondrel::ResourceModel::columnMap, Mondrel::ResourceModel::headerData},
        {ki18n("Accounts"), Mondrel::AccountModel::columnMap, Mondrel::AccountModel::headerData},
    };
    return types;
}

constexpr int propertyName = Qt::UserRole;
}

ScriptingDataQueryView::ScriptingDataQueryView(Scripting::Module *, QWidget *parent)
    : QWidget(parent)
    , m_objectType(new QComboBox)
    , m_includeHeaders(new QCheckBox(i18n("Include headers")))
    , m_properties(new KActionSelector)
{
    for (const ObjectType &type : objectTypes())
        m_objectType->addItem(type.name.toString());
    m_includeHeaders->setChecked(true);
    m_objectType->setObjectName(QStringLiteral("ui_objectType"));
    m_includeHeaders->setObjectName(QStringLiteral("ui_includeHeaders"));
    m_properties->setObjectName(QStringLiteral("ui_properties"));

    auto *types = new QHBoxLayout;
    types->addWidget(new QLabel(i18n("Select from:")));
    types->addWidget(m_objectType);
    types->addStretch();
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addLayout(types);
    layout->addWidget(m_includeHeaders);
    layout->addWidget(m_properties);
    resize(521, 290);

    connect(m_objectType, qOverload<int>(&QComboBox::currentIndexChanged), this, &ScriptingDataQueryView::listProperties);
    listProperties(m_objectType->currentIndex());
}

/// The first property is chosen.
void ScriptingDataQueryView::listProperties(int objectType)
{
    m_properties->availableListWidget()->clear();
    m_properties->selectedListWidget()->clear();
    if (objectType < 0)
        return;
    const ObjectType &type = objectTypes().at(objectType);
    const QMetaEnum columns = type.columns();
    for (int i = 0; i < columns.keyCount(); ++i) {
        auto *item = new QListWidgetItem(type.header(i, Qt::DisplayRole).toString(),
                                         i == 0 ? m_properties->selectedListWidget() : m_properties->availableListWidget());
        item->setToolTip(type.header(i, Qt::ToolTipRole).toString());
        item->setData(propertyName, QString::fromLatin1(columns.key(i)));
    }
}

QVariant ScriptingDataQueryView::includeHeaders()
{
    return m_includeHeaders->isChecked();
}

QVariant ScriptingDataQueryView::objectType()
{
    return m_objectType->currentIndex();
}

QVariant ScriptingDataQueryView::selectedProperties()
{
    QStringList names;
    const QListWidget *const selected = m_properties->selectedListWidget();
    for (int row = 0; row < selected->count(); ++row)
        names << selected->item(row)->data(propertyName).toString();
    return names;
}
