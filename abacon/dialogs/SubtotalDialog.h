// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ContentsCommand.h"
#include "Dialog.h"

#include <QRect>
#include <QSet>
#include <QVector>

class QCheckBox;
class QComboBox;
class QListWidget;

namespace Orvanta::Abacon
{
/// Puts a line with totals below each group of equal texts in the list of the last selected range, or takes all such lines away.
class ABACONCOMMON_EXPORT SubtotalDialog : public Dialog
{
    Q_OBJECT
public:
    /// A line to be inserted, where its row counts the lines before it.
    struct Line {
        int row;
        int firstRow; ///< of the cells that it sums up
        int lastRow;
        QString label;
    };
    enum Option {
        IgnoreEmpty = 1,
        SummaryBelow = 2,
        SummaryOnly = 4,
    };
    Q_DECLARE_FLAGS(Options, Option)
    /// A group also ends at the totals of the groups around it.
    static QVector<Line> subtotalLines(const QStringList &texts, const QSet<int> &outerTotals, int firstRow, Options options);

    SubtotalDialog(QWidget *parent, Selection *selection);

public Q_SLOTS:
    void accept() override;
    void slotUser1();

private:
    void buildForms();
    QList<int> chosenColumns() const;
    QVector<int> rowsWithSubtotals() const;
    QSet<int> outerTotals(const QStringList &texts, const QSet<int> &totals, int firstRow) const;
    ContentsCommand::Contents contentsOf(const QVector<Line> &lines) const;
    void change(const QVector<int> &removedRows, const QVector<Line> &lines);

    Selection *const m_selection;
    const QRect m_list;
    QComboBox *m_column;
    QComboBox *m_function;
    QListWidget *m_columns;
    QCheckBox *m_replace;
    QCheckBox *m_summaryBelow;
    QCheckBox *m_summaryOnly;
    QCheckBox *m_ignoreEmpty;
};
}
