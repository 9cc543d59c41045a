// SPDX-License-Identifier: LGPL-2.0-or-later
#include "UndoText.h"

#include <KLocalizedString>

namespace Mondrel
{
// Gives the translated texts of undo steps, looked up anew at each call.
QString UndoText::addDocument()
{
    return i18nc("(qtundo-format)", "Add document");
}

QString UndoText::removeDocument()
{
    return i18nc("(qtundo-format)", "Remove document");
}

}
