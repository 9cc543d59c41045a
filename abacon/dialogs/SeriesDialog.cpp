// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SeriesDialog.h"

#include "CarryOut.h"
#include "Selection.h"
#include "SeriesManipulator.h"

#include <Cell.h>
#include <Sheet.h>
#include <Limits.h>

#include <VyAsk.h>

#include <KLocalizedString>

#include <QDoubleSpinBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QRadioButton>

#include <cmath>

using namespace Orvanta::Abacon;

// Asks for the start, stop and step of a number series and has it written into the sheet from the
// cursor cell on. The constructor builds the form, with linear and vertical chosen at first. When
// OK is clicked, slotOk() reads the fields, lets the static problem() judge the three numbers,
// then works out whether the series fits between the cursor and the edge of the sheet. A message
// from either check ends slotOk() before a command is made; otherwise a SeriesManipulator goes to
// carryOut().
SeriesDialog::SeriesDialog(QWidget *parent, Selection *selection)
    : Dialog(parent)
    , m_selection(selection)
{
    setObjectName("SeriesDialog");
    setCaption(i18n("Series"));
    auto *const page = new QWidget;
    auto *const layout = new QVBoxLayout(page);

    auto *const parameters = new QGroupBox(i18n("Parameters"));
    auto *const form = new QFormLayout(parameters);
    const auto addNumber = [&](const QString &label, const char *name) {
        auto *const box = new QDoubleSpinBox;
        box->setObjectName(name);
        // Comes before the range because the box rounds its limits to the decimals in force: with
        // the default of two, -999999.999 would become -1000000.
        box->setDecimals(3);
        box->setRange(-999999.999, 999999.99);
        form->addRow(label, box);
        return box;
    };
    m_start = addNumber(i18n("Start value:"), "startValue");
    m_stop = addNumber(i18n("Stop value:"), "stopValue");
    m_step = addNumber(i18n("Step value:"), "stepValue");
    layout->addWidget(parameters);

    // Both buttons get the same group box as parent, which makes them exclude each other but not
    // the buttons of the other pair. Just the first is returned, since the second is on exactly
    // when the first is off.
    const auto addChoice = [&](const QString &title, const char *name1, const QString &text1, const QString &help1, const char *name2, const QString &text2,
                               const QString &help2) {
        auto *const group = new QGroupBox(title);
        auto *const first = new QRadioButton(text1);
        first->setObjectName(name1);
        first->setWhatsThis(help1);
        first->setChecked(true);
        auto *const second = new QRadioButton(text2);
        second->setObjectName(name2);
        second->setWhatsThis(help2);
        auto *const row = new QHBoxLayout(group);
        row->addWidget(first);
        row->addWidget(second);
        layout->addWidget(group);
        return first;
    };
    m_vertical = addChoice(i18n("Insert Values"), "vertical", i18n("Vertical"), i18n("Insert the series vertically, one below the other"), "horizontal",
                           i18n("Horizontal"), i18n("Insert the series horizontally, from left to right"));
    m_linear = addChoice(i18n("Type"), "linear", i18n("Linear (2,4,6,...)"),
                         i18n("Generate a series from 'start' to 'end' and for each step add the value provided in step. This creates a series where each "
                              "value is 'step' larger than the value before it."),
                         "geometric", i18n("Geometric (2,4,8,...)"),
                         i18n("Generate a series from 'start' to 'end' and for each step multiply the value with the value provided in step. Using a step of "
                              "5 produces a list like: 5, 25, 125, 625 since 5 multiplied by 5 (step) equals 25, and that multiplied by 5 equals 125, which "
                              "multiplied by the same step-value of 5 equals 625."));
    setMainWidget(page);
    m_start->setFocus();
    m_start->selectAll();
    connect(this, &KDialog::okClicked, this, &SeriesDialog::slotOk);
}

// Tests in a fixed order and returns the first complaint. Its answers also guard the arithmetic in
// slotOk(), which divides by the step and by the start value and takes logarithms.
QString SeriesDialog::problem(bool isLinear, double start, double end, double step)
{
    if (isLinear) {
        if (step == 0)
            return i18n("The step value must be greater than zero; otherwise, the linear series is infinite.");
        if (step > 0 && start > end)
            return i18n("If the start value is greater than the end value the step must be less than zero.");
        if (step < 0 && start <= end)
            return i18n("If the step is negative, the start value must be greater then the end value.");
        return QString();
    }
    if (start < 0 || end < 0)
        return i18n("End and start value must be positive.");
    // A falling geometric series needs a factor below 1: 100 down to 1 passes with 0.1 and is
    // refused with 2.
    if (end < start && step >= 1)
        return i18n("End value must be greater than the start value or the step must be less than '1'.");
    if (start == 0 || end == 0 || step == 0)
        return i18n("None of the Start, Stop or Step values may be equal to zero.");
    // The logarithm of 1 is 0, and slotOk() divides by it to count the members.
    if (step == 1)
        return i18n("Step value must be different from 1");
    if (step < 0)
        return i18n("Step is negative.");
    return QString();
}

void SeriesDialog::slotOk()
{
    const double start = m_start->value(), end = m_stop->value(), step = m_step->value();
    const bool isLinear = m_linear->isChecked();
    QString message = problem(isLinear, start, end, step);
    const QPoint cell = m_selection->cursorCell().cellPosition();
    if (message.isEmpty()) {
        // Counts the members, both ends included. Linear from 2 to 9 by 2 gives 4.5, rounded down
        // below to the four members 2, 4, 6 and 8. Geometric from 2 to 16 by 2 gives log(8) /
        // log(2) + 1, about 4, for 2, 4, 8 and 16.
        const double members = isLinear ? (end - start) / step + 1 : std::log(end / start) / std::log(step) + 1;
        // The cursor cell takes the first member, hence the added 1: in the last row there is
        // still room for one.
        const int room = m_vertical->isChecked() ? lastRow - cell.y() + 1 : lastColumn - cell.x() + 1;
        if (std::floor(members) > room)
            message = i18n("The series is longer than the sheet.");
    }
    if (!message.isEmpty()) {
        VyAsk::tell(VyAsk::Error, message, this);
        return;
    }

    auto command = std::make_unique<SeriesManipulator>();
    command->setSheet(m_selection->activeSheet());
    command->setupSeries(cell, start, end, step, m_vertical->isChecked() ? SeriesManipulator::InColumn : SeriesManipulator::InRow,
                         isLinear ? SeriesManipulator::Linear : SeriesManipulator::Geometric);
    carryOut(std::move(command), m_selection->activeSheet()->map());
    accept();
}
