// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AngleDialog.h"

#include "CarryOut.h"
#include "AdjustColumnRowManipulator.h"
#include "CellFormatPagePosition.h"
#include "Selection.h"
#include "StyleCommand.h"

#include <Sheet.h>
#include <Cell.h>

#include <KLocalizedString>

#include <QFormLayout>
#include <QSpinBox>

using namespace Orvanta::Abacon;

AngleDialog::AngleDialog(QWidget *parent, Selection *selection)
    : Dialog(parent)
    , m_selection(selection)
{
    setCaption(i18n("Change Angle"));
    setButtons(Default | Ok | Cancel);

    m_angle = new QSpinBox;
    m_angle->setObjectName("angleInput");
    m_angle->setRange(-90, 90);
    m_angle->setSuffix(" ");
    m_angle->setValue(CellFormatPagePosition::shownAngle(selection->cursorCell().style().angle()));
    auto *const page = new QWidget;
    (new QFormLayout(page))->addRow(i18n("Angle:"), m_angle);
    setMainWidget(page);
    m_angle->setFocus();

    connect(this, &KDialog::okClicked, this, &AngleDialog::slotOk);
    connect(this, &KDialog::defaultClicked, this, &AngleDialog::slotDefault);
}

void AngleDialog::slotDefault()
{
    m_angle->setValue(0);
}

void AngleDialog::slotOk()
{
    auto group = std::make_unique<VyUndoCommand>();
    group->setText(i18nc("(qtundo-format)", "Change Angle"));
    auto *const turn = new StyleCommand(group.get());
    turn->workOn(m_selection->marked());
    turn->setAngle(-m_angle->value());
    auto *const fit = new AdjustColumnRowManipulator(group.get());
    fit->workOn(m_selection->marked());
    fit->setFitColumns(true);
    fit->setFitRows(true);
    carryOut(std::move(group), m_selection->activeSheet()->map());
    accept();
}
