// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <Region.h>
#include <ValueStorage.h>

#include <Sonnet/BackgroundChecker>
#include <Sonnet/Speller>

#include <QSet>

#include <memory>

class VyCanvasBase;
class VyUndoCommand;

namespace Sonnet
{
class Dialog;
}

namespace Orvanta::Abacon
{
/**
 * Checks the texts of the selected cells; from a single cell on, the sheet and then the next ones.
 *
 * All corrections become one undo step at the end. It deletes itself then.
 */
class ABACONCOMMON_EXPORT SpellCheckCommand : public Sonnet::BackgroundChecker
{
    Q_OBJECT

public:
    SpellCheckCommand(const Region &region, VyCanvasBase *canvas);
    ~SpellCheckCommand() override;

protected:
    QString fetchMoreText() override;
    void finishedCurrentFeed() override;

private:
    void finishCommand();
    void keepIgnoredWords();
    bool goToNextSheet();
    void setSheet(Sheet *sheet);

    VyCanvasBase *const m_canvas;
    const Region m_region;
    Sheet *m_sheet = nullptr;
    PointStorage<Value> m_values;
    int m_index = 0;
    QPoint m_cell;
    QSet<QString> m_doubtful; ///< words that the dialog has shown
    QString m_text; ///< of the cell, as it was fetched
    std::unique_ptr<Sonnet::Dialog> m_dialog;
    std::unique_ptr<VyUndoCommand> m_corrections;
};
}
