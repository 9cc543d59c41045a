// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CellStorage.h"
#include "StyleStorage.h"

#include <VyUndoCommand.h>

namespace Orvanta::Abacon
{
/// Writes styles back.
class StyleStorageUndoCommand : public VyUndoCommand
{
public:
    // The pairs are copied but the storage is not, so it must outlive the command.
    StyleStorageUndoCommand(CellStorage *storage, const StyleStorage::UndoData &pairs, VyUndoCommand *parent)
        : VyUndoCommand(parent), m_storage(storage), m_pairs(pairs)
    {
    }

    void undo() override
    {
        // Styles go back in the order of the list, and the base class has its turn after the last
        // one.
        for (const auto &pair : m_pairs)
            m_storage->insertSubStyle(pair.first.toRect(), pair.second);
        VyUndoCommand::undo();
    }

private:
    CellStorage *m_storage;
    StyleStorage::UndoData m_pairs;
};
}
