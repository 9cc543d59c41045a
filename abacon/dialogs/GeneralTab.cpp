// SPDX-License-Identifier: LGPL-2.0-or-later
#include "GeneralTab.h"

#include "LayoutDialog.h"

#include <CustomStyle.h>
#include <StyleManager.h>

#include <KLocalizedString>

#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>

using namespace Orvanta::Abacon;

GeneralTab::GeneralTab(CellFormatDialog *dialog)
    : QWidget(dialog)
    , m_dialog(dialog)
{
    const CustomStyle *const style = dialog->customStyle();
    const StyleManager *const manager = dialog->styleManager();

    auto *const group = new QGroupBox(i18n("Style"));
    m_name = new QLineEdit(style->name());
    m_name->setObjectName("nameEdit");
    m_nameStatus = new QLabel;
    m_nameStatus->setObjectName("nameStatus");
    m_parent = new QComboBox;
    m_parent->setObjectName("parentCombo");
    m_parentStatus = new QLabel;
    m_parentStatus->setObjectName("parentStatus");
    for (QLabel *status : {m_nameStatus, m_parentStatus}) {
        status->setWordWrap(true);
        status->hide();
    }

    m_parent->addItem(i18n("Default"), QString("Default"));
    const QStringList names = manager->styleNames();
    for (const QString &name : names) {
        if (name != style->name() && name != "Default")
            m_parent->addItem(name, name);
    }
    m_parent->setCurrentIndex(m_parent->findData(style->parentName().isEmpty() ? QString("Default") : style->parentName()));
    const bool isEditable = style->type() != Style::BuiltIn;
    m_name->setEnabled(isEditable);
    m_parent->setEnabled(isEditable);

    auto *const grid = new QGridLayout(group);
    auto *const nameLabel = new QLabel(i18nc("Name of the style", "Name:"));
    nameLabel->setBuddy(m_name);
    auto *const parentLabel = new QLabel(i18n("Inherit style:"));
    parentLabel->setBuddy(m_parent);
    grid->addWidget(nameLabel, 0, 0);
    grid->addWidget(m_name, 0, 1);
    grid->addWidget(m_nameStatus, 1, 1);
    grid->addWidget(parentLabel, 2, 0);
    grid->addWidget(m_parent, 2, 1);
    grid->addWidget(m_parentStatus, 3, 1);
    grid->setAlignment(Qt::AlignTop);
    auto *const layout = new QVBoxLayout(this);
    layout->addWidget(group);
    layout->addStretch();

    setFocusProxy(m_name);
    connect(m_name, &QLineEdit::textChanged, this, &GeneralTab::styleNameChanged);
    connect(m_parent, QOverload<int>::of(&QComboBox::activated), this, &GeneralTab::parentChanged);
}

void GeneralTab::styleNameChanged(const QString &name)
{
    QString problem;
    if (name.isEmpty())
        problem = i18n("The style name can not be empty.");
    else if (!m_dialog->styleManager()->validateStyleName(name, m_dialog->customStyle()))
        problem = i18n("A style with this name already exists.");
    m_nameStatus->setText(problem);
    m_nameStatus->setVisible(!problem.isEmpty());
    updateAcceptable();
}

void GeneralTab::parentChanged()
{
    CustomStyle *const style = m_dialog->customStyle();
    const QString parent = m_parent->currentData().toString();
    QString problem;
    if (m_name->text() == parent)
        problem = i18n("A style cannot inherit from itself.");
    else if (!m_dialog->styleManager()->checkCircle(style->name(), parent)) // its children know it by the name that it still has
        problem = i18n("The style cannot inherit from '%1' because of recursive references.", m_parent->currentText());
    m_parentStatus->setText(problem);
    m_parentStatus->setVisible(!problem.isEmpty());
    updateAcceptable();
    if (!problem.isEmpty())
        return;
    if (parent == "Default")
        style->clearAttribute(Style::NamedStyleKey);
    else
        style->setParentName(parent);
    m_dialog->followParent();
    m_parent->setFocus(); // which it loses while pages come and go
}

void GeneralTab::updateAcceptable()
{
    m_dialog->setAcceptable(m_nameStatus->text().isEmpty() && m_parentStatus->text().isEmpty());
}

void GeneralTab::apply()
{
    CustomStyle *const style = m_dialog->customStyle();
    if (style->type() == Style::BuiltIn)
        return;
    const QString formerName = style->name();
    style->setName(m_name->text());
    m_dialog->styleManager()->changeName(formerName, style->name());
    if (style->type() == Style::Tentative)
        style->setType(Style::Custom);
}
