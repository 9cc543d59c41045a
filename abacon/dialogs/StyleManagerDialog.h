// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

// Declares a dialog whose tree is only a view of the StyleManager: it is refilled after a style
// changes, and the current item leads back to its style by name.
class QComboBox;
class QPushButton;
class QTreeWidget;

namespace Orvanta::Abacon
{
class CustomStyle;
class Style;
class StyleManager;

/// The workbook's named styles: adds, changes and removes them, and gives one to the selected cells.
class ABACONCOMMON_EXPORT StyleManagerDialog : public Dialog
{
    Q_OBJECT
public:
    StyleManagerDialog(QWidget *parent, Selection *selection, StyleManager *manager);

public Q_SLOTS:
    void slotOk();
    void slotNew();
    void slotEdit();
    void slotRemove();
    void slotDisplayMode(int mode);
    void selectionChanged();

private:
    // In the order of the entries in m_mode, whose index slotDisplayMode receives.
    enum Mode {
        AllStyles,
        CustomStyles,
        Hierarchical,
    };

    void fillList(int mode);
    void fillHierarchy();
    CustomStyle *currentStyle() const;
    void choose(const CustomStyle *style);
    bool edit(CustomStyle *style);
    void stylesChanged(const Style &changes);

    Selection *const m_selection;
    StyleManager *const m_manager;
    QTreeWidget *m_styles;
    QComboBox *m_mode;
    // Kept because selectionChanged enables it for custom styles only.
    QPushButton *m_remove;
};
}
