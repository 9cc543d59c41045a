// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SheetPropertiesDialog.h"

#include "SheetPropertiesCommand.h"

#include <Sheet.h>

#include <KLocalizedString>

#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

namespace Orvanta::Abacon
{
namespace
{
// Shows the layout direction and the on/off settings of a sheet, and passes what was chosen to a
// command. One table ties each setting to its check box, its default, the Sheet getter that fills
// the box and the command setter that takes the answer. The constructor, slotDefault() and fill()
// loop over that table, so they cover the same settings. The sheet is read while the dialog is
// built and is not changed here; the choices leave through fill().
struct Property {
    // Serves as object name and as key into m_boxes, so it has to be unique: a second row with the
    // same name would replace the first box there, and fill() would read one box for both.
    const char *name;
    // This text and the help are just marked for translation in the table; i18n() translates them
    // when the constructor runs.
    const char *text;
    const char *help;
    bool isDefault;
    bool (Sheet::*get)() const;
    void (SheetPropertiesCommand::*set)(bool);
};
// The order of the rows is the order on the page, two to a line from left to right. A new setting
// needs one more row here and no other change in this code, provided that its getter and setter
// have the signatures given above.
const Property properties[] = {
    {"hideZeroCheckBox", I18N_NOOP("&Hide zero"), I18N_NOOP("If this box is checked any cell containing the value zero will appear blank."), false,
     &Sheet::getHideZero, &SheetPropertiesCommand::setHideZero},
    {"showGridCheckBox", I18N_NOOP("Show &grid"),
     I18N_NOOP("If checked, the grid (the cell limits) will be shown. This is the default. If unchecked, the grid will be hidden."), true, &Sheet::getShowGrid,
     &SheetPropertiesCommand::setShowGrid},
    {"autoCalcCheckBox", I18N_NOOP("&Automatic recalculation"),
     I18N_NOOP("This setting controls whether formulae are recalculated automatically when the value of any cell they refer to changes."), true,
     &Sheet::isAutoCalculationEnabled, &SheetPropertiesCommand::setAutoCalculationEnabled},
    {"showPageBordersCheckBox", I18N_NOOP("Show page &borders"),
     I18N_NOOP("If you check this option, the page borders will be drawn on your current sheet. Per default the page borders are not displayed. It is useful to "
               "see the page borders if you want to print your sheet."),
     false, &Sheet::isShowPageBorders, &SheetPropertiesCommand::setShowPageBorders},
    {"showColumnAsNumbersCheckBox", I18N_NOOP("Show column as &numbers"),
     I18N_NOOP("If this box is checked the column headings will show as numbers rather than as letters. Letters are default."), false, &Sheet::getShowColumnNumber,
     &SheetPropertiesCommand::setShowColumnNumber},
    {"showFormulaCheckBox", I18N_NOOP("Show &formula"),
     I18N_NOOP("If this box is checked Orvanta Abacon will display the actual formulae in cells rather than the results."), false, &Sheet::getShowFormula,
     &SheetPropertiesCommand::setShowFormula},
    {"useLCModeCheckBox", I18N_NOOP("Use &LC mode (L2C3 in place of C2)"),
     I18N_NOOP("If this box is checked the cell reference shown at the left end of the Formula Bar will be displayed in LC mode (i.e. L2C3) rather than in its "
               "normal form B3. This does not seem to be of much use at the moment."),
     false, &Sheet::getLcMode, &SheetPropertiesCommand::setLcMode},
    {"showFormulaIndicatorCheckBox", I18N_NOOP("Show formula &indicator"),
     I18N_NOOP("If this box is checked Orvanta Abacon will display a small blue triangle at the bottom left corner of cells containing formulae. This is useful if "
               "you want to protect cells with formulae."),
     true, &Sheet::getShowFormulaIndicator, &SheetPropertiesCommand::setShowFormulaIndicator},
    {"capitalizeFirstLetterCheckBox", I18N_NOOP("&Convert first letter to uppercase"),
     I18N_NOOP("Check this box and the first letter of any text you type in will automatically be converted to uppercase."), false, &Sheet::getFirstLetterUpper,
     &SheetPropertiesCommand::setFirstLetterUpper},
    {"showCommentIndicatorCheckBox", I18N_NOOP("Show c&omment indicator"),
     I18N_NOOP("If this box is checked cells containing comments will be marked by a small red triangle at the top right corner."), true,
     &Sheet::getShowCommentIndicator, &SheetPropertiesCommand::setShowCommentIndicator},
};
}

// The sheet is not kept, so a change made to it while the dialog is open does not show up in the
// boxes.
SheetPropertiesDialog::SheetPropertiesDialog(const Sheet *sheet, QWidget *parent)
    : QDialog(parent)
    , m_direction(new QComboBox)
{
    setObjectName("sheetPropertiesDialog");
    setWindowTitle(i18n("Sheet Properties"));
    auto *const layout = new QGridLayout(this);

    auto *const label = new QLabel(i18n("Layout direction:"));
    label->setBuddy(m_direction);
    m_direction->setObjectName("directionComboBox");
    // The direction is stored as item data, which the lookup below and fill() go by. This entry
    // must still stay first, because slotDefault() selects index 0.
    m_direction->addItem(i18n("Left to Right"), Qt::LeftToRight);
    m_direction->addItem(i18n("Right to Left"), Qt::RightToLeft);
    // A direction that matches neither entry gives -1, which leaves the box without a choice.
    // fill() would then read 0 from the missing data, which is Qt::LeftToRight.
    m_direction->setCurrentIndex(m_direction->findData(sheet->layoutDirection()));
    m_direction->setWhatsThis(i18n("Default is that the first column of the sheet is on the left. If you choose Right to Left, then the first column will be on the "
                                   "right and the others added from right to left."));
    auto *const direction = new QHBoxLayout;
    direction->addWidget(label);
    direction->addWidget(m_direction);
    direction->addStretch();
    layout->addLayout(direction, 0, 0, 1, 2);

    // Counts grid cells, two to a row, and starts at 2 because the direction fills row 0. Place 2
    // is row 1 on the left, 3 is row 1 on the right, 4 is row 2 on the left. After the ten
    // settings it is 12, so row 6 takes the spare height and the buttons go into row 7.
    int place = 2;
    for (const Property &property : properties) {
        auto *const box = new QCheckBox(i18n(property.text));
        box->setObjectName(property.name);
        box->setWhatsThis(i18n(property.help));
        box->setChecked((sheet->*property.get)());
        layout->addWidget(box, place / 2, place % 2);
        m_boxes.insert(property.name, box);
        ++place;
    }
    layout->setRowStretch(place / 2, 1);

    auto *const buttons = new QDialogButtonBox(QDialogButtonBox::RestoreDefaults | QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    // This button has the reset role, for which the button box sends neither accepted nor
    // rejected, so it needs a connection of its own.
    connect(buttons->button(QDialogButtonBox::RestoreDefaults), &QPushButton::clicked, this, &SheetPropertiesDialog::slotDefault);
    layout->addWidget(buttons, place / 2 + 1, 0, 1, 2);
    // Tab enters at the leftmost button and would leave out those made before it.
    setTabOrder(buttons->button(QDialogButtonBox::RestoreDefaults), buttons->button(QDialogButtonBox::Ok));
    setTabOrder(buttons->button(QDialogButtonBox::Ok), buttons->button(QDialogButtonBox::Cancel));
}

// Changes the widgets and nothing else: the defaults reach a command when fill() is called, and
// Cancel still drops them.
void SheetPropertiesDialog::slotDefault()
{
    m_direction->setCurrentIndex(0);
    for (const Property &property : properties)
        m_boxes[property.name]->setChecked(property.isDefault);
}

// Passes on every setting, changed or not. The lookup by name finds a box each time because the
// constructor has made one for each row of the same table.
void SheetPropertiesDialog::fill(SheetPropertiesCommand *command) const
{
    command->setLayoutDirection(Qt::LayoutDirection(m_direction->currentData().toInt()));
    for (const Property &property : properties)
        (command->*property.set)(m_boxes[property.name]->isChecked());
}
}
