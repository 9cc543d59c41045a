// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PasteStrategy.h"

#include "PasteCommand.h"
#include "Selection.h"

#include <QClipboard>
#include <QGuiApplication>

using namespace Orvanta::Abacon;

VyUndoCommand *PasteStrategy::createCommand()
{
    const QClipboard *const clipboard = QGuiApplication::clipboard();
    const QMimeData *const data = clipboard->supportsSelection() ? clipboard->mimeData(QClipboard::Selection) : nullptr;
    auto command = std::make_unique<PasteCommand>();
    command->setSheet(selection()->activeSheet());
    command->add(*selection());
    const bool canPaste = PasteCommand::supports(data) && command->setMimeData(data) && command->isApproved();
    return canPaste ? command.release() : nullptr;
}
