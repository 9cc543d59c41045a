// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QList>

class KDialog;

namespace Mondrel
{
class ColumnSelector;
class ViewBase;

/// What all dialogs that choose columns have in common: their buttons, and what Ok does.
void prepareViewSetup(KDialog *dialog, ViewBase *view, const QList<ColumnSelector *> &selectors);
}
