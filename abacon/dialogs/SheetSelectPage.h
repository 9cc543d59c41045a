// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QWidget>

class QListWidget;
class QRadioButton;

namespace Orvanta::Abacon
{
/// A page of the print dialog: which sheets to print, in which order. One may come several times, as a divider does.
class ABACONCOMMON_EXPORT SheetSelectPage : public QWidget
{
    Q_OBJECT
public:
    enum Choice {
        AllSheets,
        ActiveSheet,
        SelectedSheets,
    };

    explicit SheetSelectPage(const QStringList &sheets, QWidget *parent = nullptr);
    ~SheetSelectPage() override;

    Choice choice() const;
    QStringList selectedSheets() const; ///< in the order of printing

Q_SIGNALS:
    void choiceChanged();

private:
    void addSheets(bool onlyHighlighted);
    void moveSheet(int target);

    QRadioButton *const m_allSheets;
    QRadioButton *const m_activeSheet;
    QRadioButton *const m_selectedSheets;
    QListWidget *const m_available;
    QListWidget *const m_selected;
};
}
