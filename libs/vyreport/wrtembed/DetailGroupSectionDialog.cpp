// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DetailGroupSectionDialog.h"

#include "ReportSectionDetailGroup.h"
#include "VyReportDesigner.h"

#include <KLocalizedString>

#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFormLayout>

// Shows the settings of a group in boxes and writes them back when asked. The constructor only
// reads the group, and accepting the dialog changes nothing by itself: the caller applies the
// choice. Sections to be hidden are found by comparing the boxes with the group as it still is, so
// they must be asked for before the settings are applied; afterwards both agree and the list is
// empty.
DetailGroupSectionDialog::DetailGroupSectionDialog(const ReportSectionDetailGroup &group, const VyReportDesigner &designer,
                                                   QWidget *parent)
    : QDialog(parent)
    , m_column(new QComboBox)
    , m_sort(new QComboBox)
    , m_header(new QCheckBox(i18n("Show Group Header")))
    , m_footer(new QCheckBox(i18n("Show Group Footer")))
    , m_breakAfterFooter(new QCheckBox(i18n("Insert Page Break After this Footer")))
{
    setWindowTitle(i18n("Group Section Editor"));
    m_column->setObjectName("cbColumn");
    m_sort->setObjectName("cbSort");
    m_header->setObjectName("cbHead");
    m_footer->setObjectName("cbFoot");
    m_breakAfterFooter->setObjectName("breakAfterFooter");

    const QStringList keys = designer.fieldKeys();
    const QStringList names = designer.fieldNames();
    // The name is shown and the key is stored with it. A key without a name gets an empty entry.
    for (int i = 0; i < keys.size(); ++i)
        m_column->addItem(names.value(i), keys.at(i));
    // Without this entry nothing would be selected, and applying the dialog would empty the
    // group's column.
    if (!keys.contains(group.column()))
        m_column->addItem(group.column(), group.column()); // of other data
    m_column->setCurrentIndex(m_column->findData(group.column()));
    m_sort->addItem(i18n("Ascending"), int(Qt::AscendingOrder));
    m_sort->addItem(i18n("Descending"), int(Qt::DescendingOrder));
    // Found by the stored value, not by position, so the entries may change places.
    m_sort->setCurrentIndex(m_sort->findData(int(group.sort())));
    m_header->setChecked(group.groupHeaderVisible());
    m_footer->setChecked(group.groupFooterVisible());
    m_breakAfterFooter->setChecked(group.pageBreak() == ZpDetailSectionData::BreakAfterGroupFooter);

    // Rows make their widgets children of the dialog, which then deletes them.
    const auto form = new QFormLayout(this);
    form->addRow(i18n("Column:"), m_column);
    form->addRow(i18n("Sort"), m_sort);
    form->addRow(m_header);
    form->addRow(m_footer);
    form->addRow(m_breakAfterFooter);
    const auto buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    form->addRow(buttons);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

QString DetailGroupSectionDialog::column() const
{
    return m_column->currentData().toString();
}

QList<ReportSection *> DetailGroupSectionDialog::sectionsToHide(const ReportSectionDetailGroup &group) const
{
    QList<ReportSection *> sections;
    // A section that was not shown has nothing to lose and is not listed.
    if (group.groupHeaderVisible() && !m_header->isChecked())
        sections << group.groupHeader();
    if (group.groupFooterVisible() && !m_footer->isChecked())
        sections << group.groupFooter();
    return sections;
}

void DetailGroupSectionDialog::apply(ReportSectionDetailGroup &group) const
{
    group.setColumn(column());
    group.setSort(Qt::SortOrder(m_sort->currentData().toInt()));
    group.setGroupHeaderVisible(m_header->isChecked());
    group.setGroupFooterVisible(m_footer->isChecked());
    // The box knows nothing of breaks before the header, and leaves them alone.
    const bool hadBreak = group.pageBreak() == ZpDetailSectionData::BreakAfterGroupFooter;
    // Set only if the box was changed. With another kind of break and an empty box both sides are
    // false, and the break stays; ticking the box replaces it.
    if (m_breakAfterFooter->isChecked() != hadBreak)
        group.setPageBreak(hadBreak ? ZpDetailSectionData::NoBreak : ZpDetailSectionData::BreakAfterGroupFooter);
}
