// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RenameSheetCommand.h"

#include <Map.h>
#include <Sheet.h>

#include <KLocalizedString>

#include <QRegularExpression>

using namespace Orvanta::Abacon;

RenameSheetCommand::RenameSheetCommand(Sheet *sheet, const QString &name)
    : VyUndoCommand(i18nc("(qtundo-format)", "Rename Sheet"))
    , m_sheet(sheet)
    , m_oldName(sheet ? sheet->sheetName() : QString())
    , m_newName(name)
{
}

bool RenameSheetCommand::isLostElsewhere(const QString &sheetName)
{
    static const QRegularExpression refused(R"([][*?:/\\]|^'|'$)");
    return sheetName.contains(refused);
}

bool RenameSheetCommand::isPossible() const
{
    const Sheet *const known = m_sheet ? m_sheet->map()->findSheet(m_newName) : nullptr;
    return m_sheet && !m_sheet->isProtected() && !m_newName.isEmpty() && (!known || known == m_sheet);
}

/// A sheet refuses the name that it has, also in other letters: on the way it has another one.
void RenameSheetCommand::rename(const QString &name)
{
    if (!m_sheet)
        return;
    if (m_sheet->map()->findSheet(name) == m_sheet) {
        QString between = name;
        do
            between += '_';
        while (m_sheet->map()->findSheet(between));
        m_sheet->setSheetName(between);
    }
    m_sheet->setSheetName(name);
}

void RenameSheetCommand::redo()
{
    rename(m_newName);
}

void RenameSheetCommand::undo()
{
    rename(m_oldName);
}
