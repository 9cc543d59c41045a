// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

#include <HeldFormula.h>

#include <QPointer>
#include <QVector>

class QCheckBox;
class QComboBox;
class QLineEdit;
class QListWidget;

namespace Orvanta::Abacon
{
struct SheetRange;

/// Combines ranges into one, cell by cell. It stays open while the user selects ranges in the sheets.
class ABACONCOMMON_EXPORT ConsolidateDialog : public Dialog
{
    Q_OBJECT
public:
    ConsolidateDialog(QWidget *parent, Selection *selection);

public Q_SLOTS:
    void accept() override;
    void slotAdd();
    void slotRemove();
    void slotSelectionChanged();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void followCells();
    bool readSources(QVector<SheetRange> &sources);

    const QPointer<Selection> m_selection;
    QComboBox *m_function;
    QLineEdit *m_sourceRange;
    QListWidget *m_sourceRanges;
    QCheckBox *m_rowHeader;
    QCheckBox *m_columnHeader;
    QCheckBox *m_copyData;
    HeldFormula m_typed; ///< what stands in the field
    QVector<HeldFormula> m_entered; ///< what the list shows
};
}
