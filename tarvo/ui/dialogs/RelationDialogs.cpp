// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RelationDialogs.h"

#include "DurationSpinBox.h"
#include "PlainText.h"
#include "Project.h"
#include "RelationCommands.h"

#include <KLocalizedString>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>

namespace Mondrel
{
// Lets the user choose type and lag of a dependency between two tasks and turns the choice into an
// undoable command. AddRelationDialog builds the widgets and writes the choice straight into a
// relation that is still outside the project. ModifyRelationDialog reuses the widgets for an
// existing relation, remembers their first state and makes commands only for what differs, or one
// that deletes. Who deletes the relation object hangs on m_ownsRelation, which both classes use.
AddRelationDialog::AddRelationDialog(Project &project, Relation *relation, QWidget *parent, const QString &caption, KDialog::ButtonCodes buttons)
    : EditingDialog(caption.isEmpty() ? i18n("Add Dependency") : caption, parent)
    , m_project(project)
    , m_relation(relation)
    , m_type(new QComboBox)
    , m_lag(new DurationSpinBox)
{
    setButtons(buttons);
    m_type->addItems(Relation::typeList(true));
    m_type->setCurrentIndex(relation->type());
    // A spin box clamps what it is given, so the range comes before the value. A lag may be
    // negative.
    m_lag->setRange(-1e9, 1e9);
    // The factors multiply up: 365/30 * 30/7 * 7 makes 365 days, and * 24 makes 8760 hours.
    m_lag->setScales({365.0 / 30, 30.0 / 7, 7, 24, 60, 60, 1000}); // a lag passes day and night
    m_lag->setValue(relation->lag().toDouble(Duration::Unit_Hour));
    auto *page = new QWidget(this);
    auto *layout = new QFormLayout(page);
    layout->addRow(i18n("From:"), plainLabel(relation->parent()->name()));
    layout->addRow(i18n("To:"), plainLabel(relation->child()->name()));
    layout->addRow(i18n("Type:"), m_type);
    layout->addRow(i18n("Lag:"), m_lag);
    setMainWidget(page);
    connect(m_type, QOverload<int>::of(&QComboBox::currentIndexChanged), this, &AddRelationDialog::setChanged);
    connect(m_lag, QOverload<double>::of(&QDoubleSpinBox::valueChanged), this, &AddRelationDialog::setChanged);
    connect(m_lag, &DurationSpinBox::unitChanged, this, &AddRelationDialog::setChanged);
    watch(*relation->parent());
    watch(*relation->child());
}

AddRelationDialog::~AddRelationDialog()
{
    if (m_ownsRelation)
        delete m_relation;
}

int AddRelationDialog::chosenType() const
{
    return m_type->currentIndex();
}

Duration AddRelationDialog::chosenLag() const
{
    return Duration(m_lag->value(), m_lag->unit());
}

MacroCommand *AddRelationDialog::buildCommand()
{
    // Nothing in the project knows the relation yet, so it is changed directly, without commands
    // for type and lag.
    m_relation->setType(chosenType());
    m_relation->setLag(chosenLag());
    // From here on the relation goes with the command, and the destructor must leave it alone.
    m_ownsRelation = false;
    auto *macro = new MacroCommand(i18nc("(qtundo-format)", "Add task dependency"));
    macro->addCommand(new AddRelationCmd(&m_project, m_relation));
    return macro;
}

// The former values are read back from the widgets that the base class has just filled, not from
// the relation. Whatever the spin box rounds is then rounded on both sides, so a lag that nobody
// touched makes no command.
ModifyRelationDialog::ModifyRelationDialog(Project &project, Relation *relation, QWidget *parent)
    : AddRelationDialog(project, relation, parent, i18n("Edit Dependency"), Ok | Cancel | User1)
    , m_formerType(chosenType())
    , m_formerLag(chosenLag())
{
    // The relation belongs to the project here, so closing the dialog must not delete it.
    m_ownsRelation = false;
    enableButtonOk(false);
    setButtonText(User1, i18n("Delete"));
    setButtonIcon(User1, QIcon::fromTheme(QStringLiteral("edit-delete")));
    connect(this, &KDialog::user1Clicked, this, [this] {
        // Has to be set before accept(), since buildCommand chooses by it.
        m_deleted = true;
        accept();
    });
    connect(&project, &Project::relationRemoved, this, [this](const Relation *removed) {
        if (removed == m_relation)
            reject();
    });
}

MacroCommand *ModifyRelationDialog::buildCommand()
{
    if (m_deleted) {
        auto *macro = new MacroCommand(i18nc("(qtundo-format)", "Delete task dependency"));
        macro->addCommand(new DeleteRelationCmd(&m_project, m_relation));
        return macro;
    }
    auto macro = std::make_unique<MacroCommand>(i18nc("(qtundo-format)", "Modify task dependency"));
    if (chosenType() != m_formerType)
        macro->addCommand(new ModifyRelationTypeCmd(m_relation, chosenType()));
    if (chosenLag() != m_formerLag)
        macro->addCommand(new SetValueCmd(m_relation, &Relation::lag, &Relation::setLag, chosenLag()));
    return orNull(std::move(macro));
}
}
