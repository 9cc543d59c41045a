// SPDX-License-Identifier: LGPL-2.0-or-later
// What all tasks of a project share: working units, codes and currency
#pragma once

#include "EditingDialog.h"
#include "Project.h"
#include "StandardWorktime.h"
#include "WBSDefinition.h"

class KLocale;
class QCheckBox;
class QComboBox;
class QDoubleSpinBox;
class QLineEdit;
class QSpinBox;
class VyUndoCommand;

namespace Mondrel
{
/// How many hours a year, month, week and day of work have.
class MONDRELUI_EXPORT StandardWorktimeDialog : public EditingDialog
{
    Q_OBJECT
public:
    explicit StandardWorktimeDialog(Project &project, QWidget *parent = nullptr);

    MacroCommand *buildCommand() override;

private:
    Project &m_project;
    const StandardWorktime m_former;
    QDoubleSpinBox *m_year, *m_month, *m_week, *m_day;
};

class MONDRELUI_EXPORT WBSDefinitionDialog : public EditingDialog
{
    Q_OBJECT
public:
    WBSDefinitionDialog(Project &project, WBSDefinition &definition, QWidget *parent = nullptr);

    MacroCommand *buildCommand() override;

private:
    Project &m_project;
    WBSDefinition &m_definition;
    const WBSDefinition m_former;
    QLineEdit *m_separator;
    QList<QComboBox *> m_levels; ///< The last one holds for all below.
};

class MONDRELUI_EXPORT LocaleConfigMoneyDialog : public EditingDialog
{
    Q_OBJECT
public:
    explicit LocaleConfigMoneyDialog(KLocale *locale, QWidget *parent = nullptr);

    using EditingDialog::buildCommand;
    VyUndoCommand *buildCommand(Project &project);

private:
    const Currency m_former;
    QLineEdit *m_symbol;
    QSpinBox *m_digits;
    QCheckBox *m_prefix;
};
}
