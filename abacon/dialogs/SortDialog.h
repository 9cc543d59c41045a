// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

#include <QRect>

class QCheckBox;
class QComboBox;
class QPushButton;
class QRadioButton;
class QTableWidget;
class QTableWidgetItem;

namespace Orvanta::Abacon
{
/**
 * Sorts the last selected range by some of its columns, or of its rows.
 *
 * Each row of the table is a criterion, the most important first. No column can be in two of them.
 */
class ABACONCOMMON_EXPORT SortDialog : public Dialog
{
    Q_OBJECT
public:
    SortDialog(QWidget *parent, Selection *selection);

    bool isVertical() const; ///< Rows change places, columns are compared.
    /// "Column B", or what stands in its header.
    QString criterionLabel(int index) const;
    QList<int> freeIndexes() const; ///< those without a criterion, in order

public Q_SLOTS:
    void accept() override;
    void useHeaderChanged();
    void orientationChanged();
    void itemActivated(QTableWidgetItem *item);
    void itemChanged(QTableWidgetItem *item);
    void itemSelectionChanged();
    void addCriterion();
    void removeCriterion();
    void moveCriterionUp();
    void moveCriterionDown();

protected:
    void slotButtonClicked(int button) override;

private:
    QWidget *buildMain();
    QWidget *buildTable();
    QWidget *buildDetails();
    void initFromSelection();
    QString plainLabel(int index) const;
    void refillCriteria();
    void appendCriterion(int index);
    void moveRow(int from, int to);
    void moveCriteria(int step);

    Selection *const m_selection;
    const QRect m_range;
    QRadioButton *m_horizontal;
    QRadioButton *m_vertical;
    QCheckBox *m_useHeader;
    QTableWidget *m_table;
    QPushButton *m_add;
    QPushButton *m_remove;
    QPushButton *m_up;
    QPushButton *m_down;
    QCheckBox *m_useCustomList;
    QComboBox *m_customList;
    QCheckBox *m_copyFormat;
};
}
