// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorkPackageMergeDialog.h"

#include "Package.h"
#include "PlainText.h"
#include "Task.h"

#include <KLocalizedString>
#include <QLabel>
#include <QListWidget>
#include <QLocale>
#include <QScrollBar>
#include <QVBoxLayout>

namespace Mondrel
{
// Asks which of several returned work packages are to be merged. The constructor makes one row
// with a box per package, in the order given, so that a row number is also a place in the caller's
// list. Yes and No end the dialog, and checkedList() then turns the ticks back into places; the
// caller must leave its list unchanged until it has used them.
WorkPackageMergeDialog::WorkPackageMergeDialog(const QString &text, const QList<const Package *> &packages, QWidget *parent)
    : KDialog(parent)
    , m_packages(new QListWidget)
{
    setCaption(i18n("Work Packages"));
    setButtons(Yes | No);
    setDefaultButton(Yes);
    for (const Package *package : packages) {
        const QString time = QLocale().toString(package->timeTag.toLocalTime(), QLocale::ShortFormat);
        const QString text = i18nc("task, person, time", "%1, %2, %3", package->task->name(), package->ownerName, time);
        auto *item = new QListWidgetItem(package->isOvertaken ? i18n("%1 (older than the one that was merged last)", text) : text, m_packages);
        // The state also gives the row its box. An overtaken package starts unticked, but can
        // still be ticked.
        item->setCheckState(package->isOvertaken ? Qt::Unchecked : Qt::Checked);
    }
    // Room for the longest row beside a vertical scroll bar.
    m_packages->setMinimumWidth(m_packages->sizeHintForColumn(0) + 2 * m_packages->frameWidth() + m_packages->verticalScrollBar()->sizeHint().width());
    auto *page = new QWidget(this);
    auto *layout = new QVBoxLayout(page);
    auto *label = plainLabel(text);
    label->setWordWrap(true);
    layout->addWidget(label);
    layout->addWidget(m_packages);
    setMainWidget(page);
    connect(this, &KDialog::yesClicked, this, [this] { done(Yes); });
    connect(this, &KDialog::noClicked, this, [this] { done(No); });
}

QList<int> WorkPackageMergeDialog::checkedList() const
{
    QList<int> places;
    for (int row = 0; row < m_packages->count(); ++row) {
        if (m_packages->item(row)->checkState() == Qt::Checked)
            places << row;
    }
    return places;
}
}
