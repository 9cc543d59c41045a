// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CommentCommand.h"

#include <CellStorage.h>
#include <Sheet.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

void CommentCommand::setComment(const QString &comment)
{
    m_comment = comment;
    setText(comment.isEmpty() ? i18nc("(qtundo-format)", "Remove Comment") : i18nc("(qtundo-format)", "Add Comment"));
}

bool CommentCommand::mainProcessing()
{
    sheet()->cellStorage()->setComment(*this, m_comment);
    return true;
}
