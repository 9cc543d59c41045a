// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DataQueryView.h"

#include "PropertySelector.h"

#include <KLocalizedString>
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QVBoxLayout>

// Builds a form in which a script's user picks an object type, its properties and whether to
// include headers. A change of type goes by signal straight to PropertySelector, which fills its
// lists anew, so choices made for the former type are lost. The slots hold no state and read the
// widgets at the moment of the call.
ScriptingDataQueryView::ScriptingDataQueryView(Scripting::Module *, QWidget *parent)
    : QWidget(parent)
    , m_objectType(new QComboBox)
    , m_includeHeaders(new QCheckBox(i18n("Include headers")))
    , m_properties(new PropertySelector)
{
    m_objectType->addItems(PropertySelector::objectTypes());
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

    // Adding the items has already set the current index, before this connection existed, so the
    // first list has to be requested by hand below.
    connect(m_objectType, qOverload<int>(&QComboBox::currentIndexChanged), m_properties, &PropertySelector::listProperties);
    m_properties->listProperties(m_objectType->currentIndex());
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
    return m_properties->selectedProperties();
}
