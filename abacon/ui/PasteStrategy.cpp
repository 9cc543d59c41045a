// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PasteStrategy.h"

#include "CarryOut.h"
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
    if (PasteCommand::supports(data) && command->setMimeData(data))
        carryOut(std::move(command), selection()->marked());
    return nullptr;
}
