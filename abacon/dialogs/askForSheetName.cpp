// SPDX-License-Identifier: LGPL-2.0-or-later
#include "askForSheetName.h"

#include "RenameSheetCommand.h"

#include <Map.h>
#include <Sheet.h>

#include <KLocalizedString>

namespace Orvanta::Abacon
{
static QString whyNot(const QString &name, const Sheet *sheet)
{
    const Sheet *const other = sheet->map()->findSheet(name);
    if (name.trimmed().isEmpty())
        return i18n("Sheet name cannot be empty.");
    if (RenameSheetCommand::isLostElsewhere(name))
        return i18n("Sheet names cannot contain any of [ ] * ? : / \\ or begin or end with an apostrophe.");
    return other && other != sheet ? i18n("This name is already used.") : QString();
}

QString askForSheetName(VyAsk::Question question, const Sheet *sheet)
{
    question.kind = VyAsk::Text;
    question.preset = sheet->sheetName();
    for (;;) {
        const VyAsk::Answer answer = VyAsk::ask(question);
        if (answer.button == VyAsk::Cancel || answer.text == sheet->sheetName())
            return QString();
        const QString reason = whyNot(answer.text, sheet);
        if (reason.isEmpty())
            return answer.text;
        VyAsk::Question refusal{VyAsk::Information, reason, i18n("Change Sheet Name")};
        refusal.parent = question.parent;
        VyAsk::ask(refusal);
    }
}
}
