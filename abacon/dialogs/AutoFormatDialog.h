// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

#include <Style.h>

class QComboBox;
class QLabel;
class VyXmlElement;

namespace Orvanta::Abacon
{
/// Lays one of the ready-made looks for tables over the selected cells.
class ABACONCOMMON_EXPORT AutoFormatDialog : public Dialog
{
    Q_OBJECT
public:
    AutoFormatDialog(QWidget *parent, Selection *selection);

    /// The sixteen styles of a pattern; none if it is not valid.
    static QList<Style> parsePattern(const VyXmlElement &pattern);

public Q_SLOTS:
    void slotActivated(int index);
    void slotOk();

private:
    struct SheetStyle {
        QString name, pattern, image;
    };

    Selection *const m_selection;
    QList<SheetStyle> m_sheetStyles;
    QComboBox *m_choice;
    QLabel *m_preview;
};
}
