// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

#include <Condition.h>

#include <array>
#include <optional>

class QComboBox;
class QGroupBox;
class QLineEdit;

namespace Orvanta::Abacon
{
class Map;

/// Styles that the selected cells take on while their values meet a comparison.
class ABACONCOMMON_EXPORT ConditionalDialog : public Dialog
{
    Q_OBJECT
public:
    ConditionalDialog(QWidget *parent, Selection *selection);

public Q_SLOTS:
    void slotOk();

private:
    struct Row {
        QComboBox *type;
        QLineEdit *first;
        QLineEdit *second;
        QComboBox *style;
        Conditional shown; // stays as it is unless somebody changes the row
        bool isTouched = false;
    };

    QGroupBox *addRow(int number, const QString &title, const QStringList &styles);
    ConditionalList commonConditions() const;
    void showCondition(const Conditional &condition, Row &row);
    void updateEnabled();
    const Map &map() const;
    static bool hasFormulas(const Row &row);
    bool checkInputData() const;
    Conditional conditionOf(const Row &row) const;

    Selection *const m_selection;
    std::array<Row, 3> m_rows;
    ConditionalList m_further; ///< that a file has beyond them
};
}
