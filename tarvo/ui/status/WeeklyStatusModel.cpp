// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WeeklyStatusModel.h"

#include "Cell.h"
#include "Project.h"

#include <KLocalizedString>
#include <QLocale>

namespace Mondrel
{
// Keeps a snapshot of a node's earned value with one row for each week. show() works out the rows
// at once between the two reset calls, and data() and headerData() only pick and format from them,
// so a later change of the node stays unseen until show() is called again. Sums run up to the
// Sunday of the row, and weeks still to come leave the columns after Scheduled empty.
void WeeklyStatusModel::show(const Node *node, long schedule)
{
    beginResetModel();
    m_rows.clear();
    m_project = node ? node->projectNode() : nullptr;
    if (node) {
        const EarnedValue value(*node, schedule);
        const QDate first = value.first();
        // Nobody knows yet what will be done in weeks to come.
        const QDate told = value.lastReport().isValid() ? qMax(QDate::currentDate(), value.lastReport()) : QDate::currentDate();
        // Goes back to the Monday of the first week: a Thursday is day 4, so 1 - 4 takes off 3
        // days. Without a valid first date there are no rows.
        for (QDate monday = first.isValid() ? first.addDays(1 - first.dayOfWeek()) : QDate(); monday.isValid() && monday <= value.last(); monday = monday.addDays(7)) {
            const QDate sunday = monday.addDays(6);
            // The index stops at told, or in the running week work planned for the days ahead
            // would count as late. With 300 of 300 done by Wednesday and 500 scheduled by Sunday
            // it is 1, not 0.6.
            m_rows.append({monday, value.upTo(sunday), value.upTo(qMin(sunday, told)).schedulePerformance(), monday <= told});
        }
    }
    endResetModel();
}

int WeeklyStatusModel::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : m_rows.count();
}

int WeeklyStatusModel::columnCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : ColumnCount;
}

QVariant WeeklyStatusModel::data(const QModelIndex &index, int role) const
{
    if (!index.isValid())
        return QVariant();
    if (role == Qt::TextAlignmentRole)
        return int(Qt::AlignVCenter | (index.column() == Week ? Qt::AlignLeft : Qt::AlignRight));
    const Row &row = m_rows.at(index.row());
    if (index.column() > Scheduled && !row.isTold)
        return QVariant();
    // Bare numbers for the three sums; the other columns have no value in this role.
    if (role == Qt::EditRole && index.column() >= Scheduled && index.column() <= Actual)
        return index.column() == Scheduled ? row.sums.scheduled : (index.column() == Performed ? row.sums.performed : row.sums.actual);
    if (role != Qt::DisplayRole)
        return QVariant();
    const auto money = [this](double value) { return cellData(CellKind::Money, value, {}, m_project, Qt::DisplayRole); };
    const auto ratio = [](const std::optional<double> &value) {
        // No ratio leaves the cell blank instead of showing 0.
        return value ? cellData(CellKind::Ratio, *value, {}, nullptr, Qt::DisplayRole) : QVariant();
    };
    switch (index.column()) {
    case Week:
        return headerData(index.row(), Qt::Vertical, role);
    case Scheduled:
        return money(row.sums.scheduled);
    case Performed:
        return money(row.sums.performed);
    case Actual:
        return money(row.sums.actual);
    case SchedulePerformance:
        return ratio(row.schedulePerformance);
    }
    return ratio(row.sums.costPerformance());
}

QVariant WeeklyStatusModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    struct Header {
        KLocalizedString text, toolTip;
    };
    // Indexed by column, so the order must match the enum. ki18n() puts off the translation until
    // toString().
    static const Header headers[ColumnCount] = {
        {ki18n("Week of"), ki18n("The Monday it begins with")},
        {ki18n("BCWS"), ki18n("Budgeted cost of the work scheduled by the end of the week")},
        {ki18n("BCWP"), ki18n("Budgeted cost of the work performed by the end of the week")},
        {ki18n("ACWP"), ki18n("Actual cost of the work performed by the end of the week")},
        {ki18n("SPI"), ki18n("Schedule performance index: above 1 is ahead of the plan")},
        {ki18n("CPI"), ki18n("Cost performance index: above 1 is cheaper than planned")},
    };
    if (orientation == Qt::Vertical && role == Qt::DisplayRole && section >= 0 && section < m_rows.count())
        return QLocale().toString(m_rows.at(section).monday, QLocale::ShortFormat);
    if (orientation == Qt::Vertical || section < 0 || section >= ColumnCount)
        return QAbstractTableModel::headerData(section, orientation, role);
    return role == Qt::DisplayRole ? headers[section].text.toString() : (role == Qt::ToolTipRole ? headers[section].toolTip.toString() : QVariant());
}
}
