// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SectionEditor.h"

#include "DetailGroupSectionDialog.h"
#include "ReportSection.h"
#include "ReportSectionDetail.h"
#include "ReportSectionDetailGroup.h"
#include "VyAsk.h"
#include "VyReportDesigner.h"

#include <KLocalizedString>

#include <QCheckBox>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QListWidget>
#include <QPushButton>

// Lets the user switch the sections of a report on and off and arrange its groups. Changes go
// straight to the designer and its detail section, so there is just a button to close the dialog
// and none to cancel. Before sections that hold items are removed or hidden, mayDelete() asks. Row
// n of the list stands for group n of the detail section; whatever adds, removes or moves a group
// has to change both alike.
SectionEditor::SectionEditor(VyReportDesigner *designer, QWidget *parent)
    : QDialog(parent)
    , m_designer(designer)
    , m_detail(designer->detailSection())
    , m_groups(new QListWidget)
{
    setWindowTitle(i18n("Section Editor"));
    const auto buttons = new QDialogButtonBox;
    QPushButton *const close = buttons->addButton(i18n("&Close"), QDialogButtonBox::AcceptRole);
    close->setObjectName("buttonOk");
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);

    const auto grid = new QGridLayout(this);
    grid->addWidget(createSectionSwitch(i18n("Report Header"), "cbReportHeader", ZpSectionData::ReportHeader), 0, 0);
    grid->addWidget(createSectionSwitch(i18n("Report Footer"), "cbReportFooter", ZpSectionData::ReportFooter), 0, 1);
    grid->addWidget(createSectionBox(i18n("Page Header"), true), 1, 0);
    grid->addWidget(createSectionBox(i18n("Page Footer"), false), 1, 1);
    grid->addWidget(createGroupBox(), 2, 0, 1, 2);
    grid->addWidget(buttons, 3, 0, 1, 2);
}

// ---- Sections

QGroupBox *SectionEditor::createSectionBox(const QString &title, bool isHeader)
{
    const auto box = new QGroupBox(title);
    const auto grid = new QGridLayout(box);
    const QString prefix = isHeader ? "cbHead" : "cbFoot";
    const auto add = [&](int row, int column, const QString &text, const char *page, ZpSectionData::Section header,
                         ZpSectionData::Section footer) {
        // The object name is put together from both parts, such as "cbHead" and "First" to
        // "cbHeadFirst".
        grid->addWidget(createSectionSwitch(text, prefix + page, isHeader ? header : footer), row, column);
    };
    add(0, 0, i18n("First Page"), "First", ZpSectionData::PageHeaderFirst, ZpSectionData::PageFooterFirst);
    add(0, 1, i18n("Last Page"), "Last", ZpSectionData::PageHeaderLast, ZpSectionData::PageFooterLast);
    add(1, 0, isHeader ? i18n("Even Pages(s)") : i18n("Even Page(s)"), "Even", ZpSectionData::PageHeaderEven,
        ZpSectionData::PageFooterEven);
    add(1, 1, i18n("Odd Page(s)"), "Odd", ZpSectionData::PageHeaderOdd, ZpSectionData::PageFooterOdd);
    add(2, 0, isHeader ? i18n("Any Pages(s)") : i18n("Any Page(s)"), "Any", ZpSectionData::PageHeaderAny,
        ZpSectionData::PageFooterAny);
    return box;
}

QCheckBox *SectionEditor::createSectionSwitch(const QString &text, const QString &objectName, ZpSectionData::Section type)
{
    const auto box = new QCheckBox(text);
    box->setObjectName(objectName);
    // A section that does not exist is null and leaves the box unchecked. This must precede the
    // connection, or opening the dialog would insert the existing sections again.
    box->setChecked(m_designer->section(type));
    connect(box, &QCheckBox::toggled, this, [this, box, type](bool on) { switchSection(box, type, on); });
    return box;
}

void SectionEditor::switchSection(QCheckBox *box, ZpSectionData::Section type, bool on)
{
    if (on) {
        m_designer->insertSection(type);
        return;
    }
    // The box was checked, so the section exists; mayDelete() needs that, as it looks into the
    // sections without testing for null.
    if (mayDelete({m_designer->section(type)})) {
        m_designer->removeSection(type);
    } else {
        // Without the blocker, checking the box again would emit toggled and insert a section that
        // is still there.
        const QSignalBlocker blocker(box);
        box->setChecked(true);
    }
}

/// Nothing in the designer can be undone.
bool SectionEditor::mayDelete(const QList<ReportSection *> &sections)
{
    // An empty list has no items either, so nothing is asked then.
    const bool hasItems = std::any_of(sections.begin(), sections.end(), [](auto *section) { return !section->items().isEmpty(); });
    if (!hasItems)
        return true;
    VyAsk::Question question{VyAsk::ContinueCancel};
    question.text = i18n("Items stand there, which will be deleted, too.");
    question.okText = i18n("Delete");
    question.parent = this;
    question.dangerous = true;
    // Whatever else ends the question counts as a refusal.
    return VyAsk::ask(question).button == VyAsk::Continue;
}

// ---- Groups

QGroupBox *SectionEditor::createGroupBox()
{
    const auto box = new QGroupBox(i18n("Group Sections"));
    const auto grid = new QGridLayout(box);
    m_groups->setObjectName("lbGroups");
    // Spans the five rows of buttons and the stretching one below them.
    grid->addWidget(m_groups, 0, 0, 6, 1);
    int row = 0;
    const auto addButton = [&](const QString &text, const char *objectName, auto &&slot) {
        const auto button = new QPushButton(text);
        button->setObjectName(objectName);
        // Otherwise Return could press one of these buttons, as push buttons in a dialog are
        // auto-default.
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, slot);
        grid->addWidget(button, row++, 1);
    };
    addButton(i18n("&Add"), "btnAdd", [this] { addGroup(); });
    addButton(i18n("&Edit"), "btnEdit", [this] { editGroup(); });
    addButton(i18n("Delete"), "btnRemove", [this] { removeGroup(); });
    addButton(i18n("Move &Up"), "btnMoveUp", [this] { moveGroup(-1); });
    addButton(i18n("Move &Down"), "brnMoveDown", [this] { moveGroup(1); });
    // After five buttons, row is 5: the empty row takes the spare height and keeps the buttons
    // together at the top.
    grid->setRowStretch(row, 1);

    for (int i = 0; i < m_detail->groupSectionCount(); ++i)
        m_groups->addItem(nameOfColumn(m_detail->groupSection(i)->column()));
    return box;
}

QString SectionEditor::nameOfColumn(const QString &column) const
{
    // For an unknown column the index is -1, and value() then falls back to the column itself.
    const int place = m_designer->fieldKeys().indexOf(column);
    return m_designer->fieldNames().value(place, column);
}

void SectionEditor::addGroup()
{
    QString column;
    // Columns have to be unique. The first try is the empty one; if that and "unnamed1" are taken,
    // the result is "unnamed2".
    for (int i = 1; m_detail->indexOfSection(column) >= 0; ++i)
        column = "unnamed" + QString::number(i);
    m_detail->insertSection(m_detail->groupSectionCount(), new ReportSectionDetailGroup(column, m_detail));
    m_groups->addItem(column);
    m_groups->setCurrentRow(m_groups->count() - 1);
    // The group is already inserted, so it stays even if this dialog is cancelled. It works on the
    // current row, which therefore has to be set before.
    editGroup();
}

void SectionEditor::editGroup()
{
    const int row = m_groups->currentRow();
    // No row is selected.
    if (row < 0)
        return;
    ReportSectionDetailGroup &group = *m_detail->groupSection(row);
    DetailGroupSectionDialog dialog(group, *m_designer, this);
    // The same dialog is run again after a refusal, until its input can be applied or the user
    // cancels.
    while (dialog.exec() == QDialog::Accepted) {
        const int other = m_detail->indexOfSection(dialog.column());
        // The group may keep its own column; just a different group with the same one is a
        // conflict.
        if (other < 0 || other == row) {
            // Asked before anything is applied, so a refusal leads back to the dialog with the
            // group unchanged.
            if (!mayDelete(dialog.sectionsToHide(group)))
                continue;
            dialog.apply(group);
            m_groups->currentItem()->setText(nameOfColumn(group.column()));
            return;
        }
        // clang-format off
        VyAsk::ask({VyAsk::Sorry, i18n("Unable to add a new group because its name would not be unique"), i18n("Error Encountered"),
                    {}, {}, {}, this});
        // clang-format on
    }
}

void SectionEditor::removeGroup()
{
    const int row = m_groups->currentRow();
    // Without a selection the row is -1, for which groupSection() returns null.
    const ReportSectionDetailGroup *const group = m_detail->groupSection(row);
    if (!group || !mayDelete({group->groupHeader(), group->groupFooter()}))
        return;
    // An item taken from the list belongs to the caller, who has to delete it.
    delete m_groups->takeItem(row);
    m_detail->removeSection(row, true);
}

void SectionEditor::moveGroup(int offset)
{
    const int row = m_groups->currentRow();
    const int newRow = row + offset;
    if (row < 0 || newRow < 0 || newRow >= m_groups->count())
        return;
    // The item is taken out before the insertion, so newRow counts in the shortened list: moving A
    // down in A, B, C leaves B, C, and inserting at 1 gives B, A, C.
    m_groups->insertItem(newRow, m_groups->takeItem(row));
    m_groups->setCurrentRow(newRow);
    // Fetched first, because after the removal this index belongs to another group or to none.
    ReportSectionDetailGroup *const group = m_detail->groupSection(row);
    // The group is not deleted here; the same object goes back in at its new place, with its
    // sections and their items.
    m_detail->removeSection(row);
    m_detail->insertSection(newRow, group);
}
