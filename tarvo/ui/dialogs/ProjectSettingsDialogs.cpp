// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ProjectSettingsDialogs.h"

#include "MacroCommand.h"
#include "NumberField.h"
#include "Project.h"
#include "SetValueCmd.h"

#include <KLocale>
#include <KLocalizedString>
#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QSpinBox>

namespace Mondrel
{
namespace
{
/// Tells the project afterwards: these settings have no signals of their own, and every task may show them.
class ProjectSettingsCmd : public MacroCommand
{
public:
    ProjectSettingsCmd(Project &project, const QString &text)
        : MacroCommand(text)
        , m_project(project)
    {
    }

    void execute() override
    {
        // The commands run first, so whoever hears of the change reads the new values. unexecute
        // keeps the same order for the old ones.
        MacroCommand::execute();
        m_project.changed();
    }
    void unexecute() override
    {
        MacroCommand::unexecute();
        m_project.changed();
    }

private:
    // A reference, so the project must still exist whenever the command is done or undone.
    Project &m_project;
};

// Getter and setter of one unit, as pointers to members, so that a single loop can compare and set
// all four.
struct WorkingUnit {
    Duration (StandardWorktime::*getter)() const;
    void (StandardWorktime::*setter)(const Duration &);
};
}

// Working units

StandardWorktimeDialog::StandardWorktimeDialog(Project &project, QWidget *parent)
    : EditingDialog(i18n("Estimate Conversions"), parent)
    , m_project(project)
    , m_former(*project.standardWorktime())
{
    auto *page = new QWidget(this);
    auto *layout = new QFormLayout(page);
    // Makes one row of the form. The value is set before the signal is connected; otherwise
    // filling in the field would already turn Ok on.
    const auto add = [&](const QString &label, const Duration &length) {
        auto *hours = new NumberField;
        hours->setRange(0.1, 8784); // never 0: working units are divided by it
        hours->setSuffix(i18n(" hours"));
        hours->setValue(length.toDouble(Duration::Unit_Hour));
        layout->addRow(label, hours);
        connect(hours, QOverload<double>::of(&QDoubleSpinBox::valueChanged), this, &StandardWorktimeDialog::setChanged);
        return hours;
    };
    m_year = add(i18n("Year:"), m_former.year());
    m_month = add(i18n("Month:"), m_former.month());
    m_week = add(i18n("Week:"), m_former.week());
    m_day = add(i18n("Day:"), m_former.day());
    setMainWidget(page);
    // The settings belong to the project as a whole, so its end is the only thing to wait for.
    connect(&project, &QObject::destroyed, this, &QDialog::reject);
}

MacroCommand *StandardWorktimeDialog::buildCommand()
{
    const QVector<QPair<QDoubleSpinBox *, WorkingUnit>> units{
        {m_year, {&StandardWorktime::year, &StandardWorktime::setYear}},
        {m_month, {&StandardWorktime::month, &StandardWorktime::setMonth}},
        {m_week, {&StandardWorktime::week, &StandardWorktime::setWeek}},
        {m_day, {&StandardWorktime::day, &StandardWorktime::setDay}},
    };
    StandardWorktime *const worktime = m_project.standardWorktime();
    auto macro = std::make_unique<ProjectSettingsCmd>(m_project, i18nc("(qtundo-format)", "Modify estimate conversions"));
    for (const auto &[hours, unit] : units) {
        const Duration length(hours->value(), Duration::Unit_Hour);
        // Compared with the copy made when the dialog was opened, not with the project as it is
        // now. If only the day goes from 8 to 7.5 hours, the macro has one command, and a month
        // changed elsewhere in the meantime is not set back.
        if (length != (m_former.*unit.getter)())
            macro->addCommand(new SetValueCmd(worktime, unit.getter, unit.setter, length));
    }
    return orNull(std::move(macro));
}

// Codes

WBSDefinitionDialog::WBSDefinitionDialog(Project &project, WBSDefinition &definition, QWidget *parent)
    : EditingDialog(i18n("WBS Definition"), parent)
    , m_project(project)
    , m_definition(definition)
    , m_former(definition)
    , m_separator(new QLineEdit(definition.separator()))
{
    constexpr int levels = 5;
    auto *page = new QWidget(this);
    auto *layout = new QFormLayout(page);
    const QList<int> codes = definition.levelCodes();
    for (int level = 0; level < levels; ++level) {
        auto *code = new QComboBox;
        // The place in this list is the code itself: buildCommand stores currentIndex. Another
        // order would give stored definitions another meaning.
        code->addItems({i18n("Number"), i18n("Roman, upper case"), i18n("Roman, lower case"), i18n("Letter, upper case"), i18n("Letter, lower case")});
        // Levels beyond the stored list take its last code, and an empty list means 0 for all.
        // Stored codes 2, 0 fill the boxes with 2, 0, 0, 0, 0.
        code->setCurrentIndex(codes.value(level, codes.isEmpty() ? 0 : codes.last()));
        // The fifth box, with level 4, gets the other label, as its code goes on for deeper
        // levels.
        layout->addRow(level + 1 < levels ? i18n("Level %1:", level + 1) : i18n("Level %1 and below:", level + 1), code);
        connect(code, QOverload<int>::of(&QComboBox::currentIndexChanged), this, &WBSDefinitionDialog::setChanged);
        m_levels << code;
    }
    layout->addRow(i18n("Separator:"), m_separator);
    setMainWidget(page);
    connect(m_separator, &QLineEdit::textChanged, this, &WBSDefinitionDialog::setChanged);
    connect(&project, &QObject::destroyed, this, &QDialog::reject);
}

MacroCommand *WBSDefinitionDialog::buildCommand()
{
    QList<int> codes;
    for (const QComboBox *level : qAsConst(m_levels))
        codes << level->currentIndex();
    // Codes 0, 3, 1, 1, 1 shrink to 0, 3, 1, and five equal ones to a single one. Without this, a
    // stored list of 0, 3, 1 would seem changed although nobody touched a box. One code always
    // remains.
    while (codes.count() > 1 && codes.at(codes.count() - 2) == codes.last())
        codes.removeLast(); // the last one holds for all below
    auto macro = std::make_unique<ProjectSettingsCmd>(m_project, i18nc("(qtundo-format)", "Modify WBS definition"));
    if (codes != m_former.levelCodes())
        macro->addCommand(new SetValueCmd(&m_definition, &WBSDefinition::levelCodes, &WBSDefinition::setLevelCodes, codes));
    // Codes and separator are compared each for itself, so a change of one leaves the other out of
    // the macro.
    if (m_separator->text() != m_former.separator())
        macro->addCommand(new SetValueCmd(&m_definition, &WBSDefinition::separator, &WBSDefinition::setSeparator, m_separator->text()));
    return orNull(std::move(macro));
}

// Currency

LocaleConfigMoneyDialog::LocaleConfigMoneyDialog(KLocale *locale, QWidget *parent)
    : EditingDialog(i18n("Currency Settings"), parent)
    , m_former{locale->currencySymbol(), locale->monetaryDecimalPlaces(), locale->positivePrefixCurrencySymbol()}
    , m_symbol(new QLineEdit(m_former.symbol))
    , m_digits(new QSpinBox)
    , m_prefix(new QCheckBox(i18n("Symbol before the amount")))
{
    // Set before the value, which QSpinBox forces into the range it has at that moment.
    m_digits->setRange(0, 6);
    m_digits->setValue(m_former.digits);
    m_prefix->setChecked(m_former.prefix);
    auto *page = new QWidget(this);
    auto *layout = new QFormLayout(page);
    layout->addRow(i18n("Currency symbol:"), m_symbol);
    layout->addRow(i18n("Decimal places:"), m_digits);
    layout->addRow(QString(), m_prefix);
    setMainWidget(page);
    // Connected only when all fields are filled, so the first values don't count as changes.
    connect(m_symbol, &QLineEdit::textChanged, this, &LocaleConfigMoneyDialog::setChanged);
    connect(m_digits, QOverload<int>::of(&QSpinBox::valueChanged), this, &LocaleConfigMoneyDialog::setChanged);
    connect(m_prefix, &QCheckBox::toggled, this, &LocaleConfigMoneyDialog::setChanged);
}

VyUndoCommand *LocaleConfigMoneyDialog::buildCommand(Project &project)
{
    const Currency there = project.currency();
    // Each part is taken from its field only if it was changed in the dialog, and otherwise from
    // the project as it is now. If the dialog opened with 2 decimal places, the project has 3 by
    // now and only the symbol was edited, the result is the new symbol with 3 places.
    const Currency wanted{m_symbol->text() != m_former.symbol ? m_symbol->text() : there.symbol,
                          m_digits->value() != m_former.digits ? m_digits->value() : there.digits,
                          m_prefix->isChecked() != m_former.prefix ? m_prefix->isChecked() : there.prefix};
    // Compared with the project and not with the former values: typing what the project already
    // has gives no command either.
    if (wanted.symbol == there.symbol && wanted.digits == there.digits && wanted.prefix == there.prefix)
        return nullptr;
    // Made only when there is something to set, so it is never empty and needs no orNull. The
    // caller owns it.
    auto *macro = new ProjectSettingsCmd(project, i18nc("(qtundo-format)", "Modify currency settings"));
    macro->addCommand(new SetValueCmd(&project, &Project::currency, &Project::setCurrency, wanted));
    return macro;
}
}
