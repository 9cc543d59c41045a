// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QString>

class QFont;
class QWidget;
class VyViewConverter;

namespace Orvanta::Abacon
{
/// The field in which a cell is typed, as the cell tool drives it.
class ABACONCOMMON_EXPORT CellEditorBase
{
public:
    virtual ~CellEditorBase();

    virtual QWidget *widget() = 0;
    /// Cells were picked while a formula is typed: they go into it at the text cursor.
    virtual void selectionChanged() = 0;
    /// Whether picked cells would go into the text here. If not, a click on cells ends the typing.
    virtual bool takesReference() const = 0;
    virtual void setEditorFont(const QFont &font, bool updateSize, const VyViewConverter *converter) = 0;
    virtual void setText(const QString &text, int cursorPosition = -1) = 0;
    virtual QString toPlainText() const = 0;
    virtual void setCursorPosition(int position) = 0;
    virtual int cursorPosition() const = 0;
    virtual void cut() = 0;
    virtual void copy() = 0;
    virtual void paste() = 0;
    /// Puts the text cursor behind a reference of the formula, counted from 0.
    virtual void setActiveSubRegion(int index) = 0;
};
}
