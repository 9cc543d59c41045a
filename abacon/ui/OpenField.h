// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CellEditor.h"

#include <Cell.h>
#include <HeldFormula.h>
#include <ReferenceEdits.h>
#include <Region.h>

#include <QObject>
#include <QPointer>

#include <optional>

namespace Orvanta::Abacon
{
/// Whether nobody may type into it.
bool isProtected(const Cell &cell);

/// What somebody has typed into a cell.
struct TypedText {
    Cell cell;
    QString text;
    std::optional<QString> unchanged; ///< with which the cell stays as it is

    bool isChange() const { return text != unchanged; }
    /// Writes it into the cell, or as an array formula into all of these. False if a rule or an array around the cell is against it.
    bool enter(const Region &array = {}) const;
};

/**
 * The field over the cell in which somebody types, while there is one.
 *
 * It stays open while people work in another window. What is half typed counts there, too, and the field goes along with its cell,
 * so that they can go on with it when they come back.
 */
class OpenField : public QObject
{
public:
    /// If it begins `clear`, an empty field means an empty cell only after something was typed.
    void open(CellEditor *editor, bool clear);
    CellEditor *close(); ///< Nobody finds it any more; what becomes of it is up to the caller.

    CellEditor *operator->() const { return m_editor; }
    operator CellEditor *() const { return m_editor; }

    TypedText typed() const;
    void setUnchanged(const QString &text) { m_unchanged = text; }

    /// People go on in another window, which `enters` what is typed here, unless it only undoes a step or makes room.
    void leaveWindow(bool enters);
    /// Goes where other windows have moved the cell. False if they have removed, hidden or changed it: then the text has no place any more.
    bool follow();
    /// What the cell held before somebody began to type, if another window has had the text entered.
    std::optional<TypedText> replaced() const;

private:
    /// How things were when people left this window.
    struct Left {
        Cell cell;
        ReferenceEdits followed;
        HeldFormula text, textBeforeCursor;
        HeldFormula held; ///< by the cell: the text, unless it was refused
        HeldFormula former; ///< what the cell held before somebody began to type
        QString shown; ///< how the text reads by now
        bool isBeforeUndo; ///< which may give the cell another content
    };

    QPointer<CellEditor> m_editor;
    std::optional<QString> m_unchanged;
    std::optional<Left> m_left; ///< while nothing more is typed
};
}
