// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QWidget>

class QComboBox;
class QLabel;
class QLineEdit;

namespace Orvanta::Abacon
{
class CellFormatDialog;

/// The name of a style, and the one that it inherits from.
class GeneralTab : public QWidget
{
    Q_OBJECT
public:
    explicit GeneralTab(CellFormatDialog *dialog);

    /// Renames the style; a new one is there to stay from now on.
    void apply();

public Q_SLOTS:
    void styleNameChanged(const QString &name);
    void parentChanged();

private:
    void updateAcceptable();

    CellFormatDialog *const m_dialog;
    QLineEdit *m_name;
    QLabel *m_nameStatus;
    QComboBox *m_parent;
    QLabel *m_parentStatus;
};
}
