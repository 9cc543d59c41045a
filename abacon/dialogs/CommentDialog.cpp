// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CommentDialog.h"

#include "CarryOut.h"
#include "CommentCommand.h"
#include "Selection.h"

#include <Cell.h>

#include <KLocalizedString>

#include <QPlainTextEdit>

using namespace Orvanta::Abacon;

// Edits the comment of the cursor's cell and, on Ok, gives the trimmed text to a CommentCommand
// for the marked cells. Each change of the text decides anew whether Ok is enabled.
CommentDialog::CommentDialog(QWidget *parent, Selection *selection)
    : Dialog(parent)
    , m_selection(selection)
{
    setCaption(i18n("Cell Comment"));
    m_comment = new QPlainTextEdit(selection->cursorCell().comment());
    m_comment->setObjectName("commentEdit");
    m_comment->setTabChangesFocus(true);
    setMainWidget(m_comment);
    m_comment->setFocus();
    resize(400, height());

    connect(m_comment, &QPlainTextEdit::textChanged, this, &CommentDialog::slotTextChanged);
    connect(this, &KDialog::okClicked, this, &CommentDialog::slotOk);
    // The text was set before the connection, so the button needs this first call: an empty
    // comment starts with Ok disabled.
    slotTextChanged();
}

void CommentDialog::slotTextChanged()
{
    enableButtonOk(!m_comment->toPlainText().isEmpty());
}

void CommentDialog::slotOk()
{
    auto command = std::make_unique<CommentCommand>();
    command->setComment(m_comment->toPlainText().trimmed());
    carryOut(std::move(command), m_selection->marked());
    accept();
}
