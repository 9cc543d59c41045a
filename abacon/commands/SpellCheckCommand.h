// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "JointStep.h"
#include "abaconcommon_export.h"

#include <ReferenceEdits.h>
#include <Region.h>
#include <ValueStorage.h>

#include <Sonnet/BackgroundChecker>
#include <Sonnet/Speller>

#include <QSet>

#include <memory>

class VyCanvasBase;

namespace Sonnet
{
class Dialog;
}

namespace Orvanta::Abacon
{
/**
 * Checks the texts of the selected cells; from a single cell on, the sheet and then the next ones that are shown.
 *
 * People can work on meanwhile, so each text is written as soon as it is corrected. At the end it deletes itself.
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
    Cell presentCell() const; ///< the one whose text is checked, wherever it lies now; null if it is gone

    VyCanvasBase *const m_canvas;
    const Region m_region;
    Sheet *m_sheet = nullptr;
    PointStorage<Value> m_values;
    int m_index = 0;
    QPoint m_listed; ///< where the text stood when the values were listed
    ReferenceEdits m_edits; ///< what references had followed until then
    QSet<QString> m_doubtful; ///< words that the dialog has shown
    QString m_text; ///< of the cell, as it was fetched
    std::unique_ptr<Sonnet::Dialog> m_dialog;
    const int m_id = JointStep::newId();
};
}
