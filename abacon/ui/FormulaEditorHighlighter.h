// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QPointer>
#include <QSyntaxHighlighter>

class QTextEdit;

namespace Orvanta::Abacon
{
class Selection;

/// Shows each reference of a formula in the colour of its frame on the sheet, and which brackets belong together.
class FormulaEditorHighlighter : public QSyntaxHighlighter
{
    Q_OBJECT

public:
    FormulaEditorHighlighter(QTextEdit *editor, Selection *selection);

protected:
    void highlightBlock(const QString &text) override;

private:
    QTextEdit *const m_editor;
    const QPointer<Selection> m_selection;
};
}
