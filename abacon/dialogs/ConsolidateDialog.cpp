// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ConsolidateDialog.h"

#include "CarryOut.h"
#include "Consolidation.h"
#include "Selection.h"

#include <Cell.h>
#include <Limits.h>
#include <Map.h>
#include <Sheet.h>
#include <ShownCells.h>

#include <VyAsk.h>

#include <KLocalizedString>

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>

#include <utility>

using namespace Orvanta::Abacon;

ConsolidateDialog::ConsolidateDialog(QWidget *parent, Selection *selection)
    : Dialog(parent)
    , m_selection(selection)
{
    setObjectName("ConsolidateDialog");
    setCaption(i18n("Consolidate"));
    setModal(false);
    setAttribute(Qt::WA_DeleteOnClose);
    setButtons(Ok | Cancel | Details);
    enableButtonOk(false);

    m_function = new QComboBox;
    m_function->setObjectName("m_function");
    // clang-format off
    const QPair<QString, const char *> functions[] = {
        {i18n("Sum"), "SUM"}, {i18n("Average"), "AVERAGE"}, {i18n("Count"), "COUNT"}, {i18n("Max"), "MAX"}, {i18n("Min"), "MIN"},
        {i18n("Product"), "PRODUCT"}, {i18n("Standard Deviation"), "STDEV"}, {i18n("Variance"), "VAR"},
    };
    // clang-format on
    for (const auto &[text, function] : functions)
        m_function->addItem(text, QString(function));
    m_sourceRange = new QLineEdit;
    m_sourceRange->setObjectName("m_sourceRange");
    m_sourceRanges = new QListWidget;
    m_sourceRanges->setObjectName("m_sourceRanges");
    auto *const add = new QPushButton(QIcon::fromTheme("list-add"), i18n("Add"));
    add->setObjectName("m_addButton");
    auto *const remove = new QPushButton(QIcon::fromTheme("list-remove"), i18n("Remove"));
    remove->setObjectName("m_removeButton");

    auto *const page = new QWidget;
    auto *const form = new QFormLayout(page);
    form->addRow(i18n("Function:"), m_function);
    form->addRow(i18n("Reference:"), m_sourceRange);
    auto *const ranges = new QHBoxLayout;
    ranges->addWidget(m_sourceRanges);
    auto *const buttons = new QVBoxLayout;
    for (QPushButton *button : {add, remove}) {
        button->setAutoDefault(false);
        buttons->addWidget(button);
    }
    buttons->addStretch();
    ranges->addLayout(buttons);
    form->addRow(i18n("Entered references:"), ranges);
    setMainWidget(page);

    auto *const details = new QWidget;
    auto *const boxes = new QVBoxLayout(details);
    const auto addBox = [&](const char *name, const QString &text) {
        auto *const box = new QCheckBox(text);
        box->setObjectName(name);
        boxes->addWidget(box);
        return box;
    };
    m_rowHeader = addBox("m_rowHeader", i18n("Description in rows"));
    m_columnHeader = addBox("m_columnHeader", i18n("Description in columns"));
    m_copyData = addBox("m_copyData", i18n("Copy data"));
    m_copyData->setToolTip(i18n("The results stay as they are now. Otherwise they follow their cells, and are wrong once those are sorted."));
    setDetailsWidget(details);

    connect(add, &QPushButton::clicked, this, &ConsolidateDialog::slotAdd);
    connect(remove, &QPushButton::clicked, this, &ConsolidateDialog::slotRemove);
    connect(selection, &Selection::changed, this, &ConsolidateDialog::slotSelectionChanged);
    connect(m_sourceRange, &QLineEdit::textChanged, this, [this](const QString &text) { m_typed = HeldFormula(text, m_selection ? m_selection->activeSheet() : nullptr); });
    connect(selection->activeSheet()->map(), &Map::damagesFlushed, this, &ConsolidateDialog::followCells);
    connect(this, &KDialog::okClicked, this, &ConsolidateDialog::accept);
    m_sourceRange->installEventFilter(this);
    m_sourceRange->setFocus();
}

/// Return in the field adds the reference, and doesn't press OK.
bool ConsolidateDialog::eventFilter(QObject *watched, QEvent *event)
{
    const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent *>(event)->key() : 0;
    const bool adds = watched == m_sourceRange && (key == Qt::Key_Return || key == Qt::Key_Enter) && !m_sourceRange->text().isEmpty();
    if (adds)
        slotAdd();
    return adds || Dialog::eventFilter(watched, event);
}

void ConsolidateDialog::slotSelectionChanged()
{
    m_sourceRange->setText(m_selection->references().isValid() ? m_selection->name(m_selection->activeSheet()) : QString());
    m_sourceRange->selectAll();
}

void ConsolidateDialog::slotAdd()
{
    const QString text = m_sourceRange->text();
    if (!m_selection || text.isEmpty())
        return;
    Sheet *const sheet = m_selection->activeSheet();
    const Region region(text, sheet->map(), sheet);
    if (!region.isValid()) {
        VyAsk::tell(VyAsk::Error, i18n("The range\n%1\n is malformed", text), this);
        return;
    }
    m_sourceRanges->addItem(region.name()); // names the sheet, since another one may be active later
    m_entered.append(HeldFormula(region.name(), region.firstSheet()));
    enableButtonOk(true);
}

/// People can go on working on the sheets, and move the cells that are entered here.
void ConsolidateDialog::followCells()
{
    for (int row = 0; row < m_entered.size(); ++row)
        m_sourceRanges->item(row)->setText(m_entered.at(row).text());
    const QSignalBlocker nobodyTypes(m_sourceRange);
    if (const QString present = m_typed.text(); present != m_sourceRange->text())
        m_sourceRange->setText(present);
}

void ConsolidateDialog::slotRemove()
{
    if (const int row = m_sourceRanges->currentRow(); row >= 0) {
        delete m_sourceRanges->takeItem(row);
        m_entered.remove(row);
    }
    enableButtonOk(!m_entered.isEmpty());
}

bool ConsolidateDialog::readSources(QVector<SheetRange> &sources)
{
    const bool hasRowLabels = m_rowHeader->isChecked(), hasColumnLabels = m_columnHeader->isChecked();
    Sheet *const active = m_selection->activeSheet();
    QString firstName;
    for (int i = 0; i < m_sourceRanges->count(); ++i) {
        const QString name = m_sourceRanges->item(i)->text();
        const Region region(name, active->map(), active);
        if (!region.isValid()) {
            VyAsk::tell(VyAsk::Error, i18n("%1 is not a valid cell range.", name), this);
            return false;
        }
        const QRect range = region.firstRange();
        if (range.width() == lastColumn || range.height() == lastRow) {
            VyAsk::tell(VyAsk::Error, i18n("The range\n%1\nis too large", name), this);
            return false;
        }
        if (sources.isEmpty()) {
            firstName = name;
            if ((hasColumnLabels && range.width() == 1) || (hasRowLabels && range.height() == 1)) {
                VyAsk::tell(VyAsk::Error, i18n("The range\n%1\nis too small", name), this);
                return false;
            }
        } else {
            const QSize first = sources.first().rect.size();
            if ((!hasColumnLabels && range.width() != first.width()) || (!hasRowLabels && range.height() != first.height())) {
                VyAsk::tell(VyAsk::Error, i18n("The ranges\n%1\nand\n%2\nhave different size", firstName, name), this);
                return false;
            }
        }
        sources.append({region.firstSheet(), range});
    }
    return true;
}

void ConsolidateDialog::accept()
{
    if (!m_selection)
        return;
    if (m_sourceRanges->count() == 0) {
        VyAsk::tell(VyAsk::Error, i18n("You have to define at least one source range."), this);
        return;
    }
    QVector<SheetRange> sources;
    if (!readSources(sources))
        return;
    Sheet *const sheet = m_selection->activeSheet();
    const Cell target(sheet, m_selection->marked().lastRange().topLeft());
    const Consolidation result(sources, m_rowHeader->isChecked(), m_columnHeader->isChecked());
    for (const SheetRange &source : qAsConst(sources)) {
        const QRect destination = ShownCells::filling(QRect(target.cellPosition(), result.size()), sheet).bounds();
        if (source.sheet == sheet && source.rect.intersects(destination)) {
            const QString name = Region(destination, sheet).name(sheet);
            VyAsk::tell(VyAsk::Error, i18n("The source range intersects the destination range %1. Mark the first cell for the result in the sheet, then press OK.", name), this);
            return;
        }
    }

    const QString function = m_function->currentData().toString();
    ContentsCommand::Contents contents;
    if (!sheet->map()->untilStopped([&] { contents = m_copyData->isChecked() ? result.values(function, target) : result.formulas(function, target); }))
        return;
    auto command = std::make_unique<ContentsCommand>(sheet, contents);
    command->setText(i18nc("(qtundo-format)", "Consolidate"));
    if (command->isEmpty() || carryOut(std::move(command), sheet->map()))
        Dialog::accept();
}
