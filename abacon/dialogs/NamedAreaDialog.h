// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

class QComboBox;
class QLabel;
class QLineEdit;
class QListWidget;
class QPushButton;

namespace Orvanta::Abacon
{
class NamedAreaManager;
class Region;

/// The names for ranges of cells that formulas can use: goes to one of them, adds, changes and removes some.
class ABACONCOMMON_EXPORT NamedAreaDialog : public Dialog
{
    Q_OBJECT
public:
    NamedAreaDialog(QWidget *parent, Selection *selection);

public Q_SLOTS:
    void slotOk();
    void slotNew();
    void slotEdit();
    void slotRemove();
    void displayAreaValues(const QString &name);

private:
    const NamedAreaManager &areas() const;
    QString currentName() const;
    void fill(const QString &current = QString());

    Selection *const m_selection;
    QListWidget *m_list;
    QLabel *m_values;
    QPushButton *m_edit;
    QPushButton *m_remove;
};

/// Name, sheet and cells of one area.
class ABACONCOMMON_EXPORT EditNamedAreaDialog : public Dialog
{
    Q_OBJECT
public:
    EditNamedAreaDialog(QWidget *parent, Selection *selection);

    void setAreaName(const QString &name); ///< of an area that there is
    void setRegion(const Region &region);
    QString areaName() const;

public Q_SLOTS:
    void slotOk();
    void slotAreaNameModified(const QString &name);

private:
    Selection *const m_selection;
    QString m_initialName;
    QLineEdit *m_name;
    QComboBox *m_sheet;
    QLineEdit *m_cells;
};

/// A name for the selected cells.
class ABACONCOMMON_EXPORT AddNamedAreaDialog : public Dialog
{
    Q_OBJECT
public:
    AddNamedAreaDialog(QWidget *parent, Selection *selection);

public Q_SLOTS:
    void slotOk();
    void slotAreaNameChanged(const QString &name);

private:
    Selection *const m_selection;
    QLineEdit *m_name;
};
}
