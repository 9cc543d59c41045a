// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ResizeDialogs.h"

#include "AbstractRegionCommand.h"
#include "CarryOut.h"
#include "LineRuns.h"
#include "Selection.h"

#include <Map.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>

#include <VyCanvasBase.h>
#include <VyUnit.h>
#include <VyUnitDoubleSpinBox.h>

#include <KLocalizedString>

#include <QFormLayout>

using namespace Orvanta::Abacon;

// Asks for one row height or column width and applies it to the marked region. ResizeRow and
// ResizeColumn supply the orientation, texts, present size and default; this base class builds the
// input box and handles the buttons. Default merely fills the box, while OK creates the sizing
// command and hands it to carryOut. Without a canvas the box uses a default-constructed unit.
ResizeDialog::ResizeDialog(QWidget *parent, Selection *selection, Qt::Orientation lines, const QString &caption, const QString &label, double size, double defaultSize)
    : Dialog(parent)
    , m_selection(selection)
    , m_lines(lines)
    , m_initialSize(size)
    , m_defaultSize(defaultSize)
{
    setCaption(caption);
    setButtons(Default | Ok | Cancel);
    m_size = new VyUnitDoubleSpinBox;
    m_size->setObjectName("sizeInput");
    m_size->setRange(0, 10000);
    m_size->setUnit(selection->canvas() ? selection->canvas()->unit() : VyUnit());
    m_size->changeValue(size);
    auto *const page = new QWidget;
    (new QFormLayout(page))->addRow(label, m_size);
    setMainWidget(page);
    m_size->setFocus();

    connect(this, &KDialog::okClicked, this, &ResizeDialog::slotOk);
    connect(this, &KDialog::defaultClicked, this, &ResizeDialog::slotDefault);
}

void ResizeDialog::slotDefault()
{
    m_size->changeValue(m_defaultSize);
}

// Runs a command only if the size differs from the one first shown. That one belongs to a single
// line, so OK without an edit leaves a selection of unequal lines unequal. Adding 1 keeps the
// relative comparison usable for hidden lines or others of size 0.
void ResizeDialog::slotOk()
{
    // The box keeps the length that it was given, however few decimals it shows.
    if (!qFuzzyCompare(1 + m_size->value(), 1 + m_initialSize)) {
        carryOut(std::unique_ptr<AbstractRegionCommand>(sizing(m_lines, m_size->value())), m_selection->marked());
    }
    accept();
}

// The height shown is that of the top row of the last marked range: if rows 3 to 5 were marked
// last, it is row 3's.
ResizeRow::ResizeRow(QWidget *parent, Selection *selection)
    : ResizeDialog(parent, selection, Qt::Vertical, i18n("Resize Row"), i18n("Height:"), selection->activeSheet()->rowFormats()->rowHeight(selection->marked().lastRange().top()),
                   selection->activeSheet()->map()->defaultRowFormat()->height())
{
}

ResizeColumn::ResizeColumn(QWidget *parent, Selection *selection)
    : ResizeDialog(parent, selection, Qt::Horizontal, i18n("Resize Column"), i18n("Width:"), selection->activeSheet()->columnFormat(selection->marked().lastRange().left())->width(),
                   selection->activeSheet()->map()->defaultColumnFormat()->width())
{
}
