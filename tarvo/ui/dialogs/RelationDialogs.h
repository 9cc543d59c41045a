// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Duration.h"
#include "EditingDialog.h"

class QComboBox;

namespace Mondrel
{
class DurationSpinBox;
class Relation;

/// For a relation that isn't in the project yet; it goes with the dialog unless its command was built.
class MONDRELUI_EXPORT AddRelationDialog : public EditingDialog
{
    Q_OBJECT
public:
    AddRelationDialog(Project &project, Relation *relation, QWidget *parent, const QString &caption = QString(),
                      KDialog::ButtonCodes buttons = KDialog::Ok | KDialog::Cancel);
    ~AddRelationDialog() override;

    MacroCommand *buildCommand() override;

protected:
    int chosenType() const;
    Duration chosenLag() const;

    Project &m_project;
    Relation *m_relation;
    bool m_ownsRelation = true;

private:
    QComboBox *m_type;
    DurationSpinBox *m_lag;
};

/// For one that is there; it can also be deleted.
class MONDRELUI_EXPORT ModifyRelationDialog : public AddRelationDialog
{
    Q_OBJECT
public:
    ModifyRelationDialog(Project &project, Relation *relation, QWidget *parent = nullptr);

    MacroCommand *buildCommand() override;

private:
    const int m_formerType;
    const Duration m_formerLag;
    bool m_deleted = false;
};
}
