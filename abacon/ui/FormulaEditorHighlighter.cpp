// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FormulaEditorHighlighter.h"

#include "FormulaText.h"
#include "ReadableColors.h"
#include "Selection.h"

#include <QTextDocument>
#include <QTextEdit>

using namespace Orvanta::Abacon;

FormulaEditorHighlighter::FormulaEditorHighlighter(QTextEdit *editor, Selection *selection)
    : QSyntaxHighlighter(editor)
    , m_editor(editor)
    , m_selection(selection)
{
}

void FormulaEditorHighlighter::highlightBlock(const QString &text)
{
    if (!m_selection)
        return;
    // A formula may have several paragraphs, but only the first begins with "=".
    const int offset = currentBlock().position();
    const auto format = [&](int start, int length, const QTextCharFormat &format) {
        const int first = std::max(start - offset, 0);
        const int end = std::min(start - offset + length, text.size());
        if (first < end)
            setFormat(first, end - first, format);
    };
    Sheet *const sheet = m_selection->originSheet() ? m_selection->originSheet() : m_selection->activeSheet();
    constexpr int longest = 10000; // it is read anew with each key
    const FormulaText formula(document()->toPlainText().left(longest), sheet);
    const QList<QColor> &colors = m_selection->colors();
    for (const FormulaText::Reference &reference : formula.references()) {
        QTextCharFormat colored;
        colored.setForeground(readableOn(m_editor->palette().color(QPalette::Base), colors.at(reference.place % colors.size())));
        format(reference.start, reference.length, colored);
    }
    QTextCharFormat bold;
    bold.setFontWeight(QFont::Bold);
    const auto [bracket, partner] = formula.bracketsAt(m_editor->textCursor().position());
    if (bracket >= 0)
        format(bracket, 1, bold);
    if (partner >= 0)
        format(partner, 1, bold);
}
