// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "TypedText.h"
#include "mondrelui_export.h"

#include <QTableView>

namespace Mondrel
{
class Completion;
class CompletionEntryItemModel;

/// The table in which progress is reported day by day.
class MONDRELUI_EXPORT CompletionEntryEditor : public TypingView<QTableView>
{
    Q_OBJECT
public:
    explicit CompletionEntryEditor(QWidget *parent = nullptr);

    void setCompletion(Completion *completion);
    void setCompletionModel(CompletionEntryItemModel *model); ///< In place of its own.
    CompletionEntryItemModel *completionModel() const { return m_model; }
    void showPeople(); ///< Before the sum of their hours.

    void addEntry(); ///< Or opens that of today, if no day is left to tell of.
    void removeEntry(); ///< Those selected.

Q_SIGNALS:
    void changed();
    void selectedChanged(const QItemSelection &selected, const QItemSelection &deselected);

private:
    CompletionEntryItemModel *m_model = nullptr;
};
}
