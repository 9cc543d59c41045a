// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ItemViewSettupDialog.h"

#include "ColumnSelector.h"
#include "ViewSetup.h"

#include <KLocalizedString>

namespace Mondrel
{
ItemViewSettupDialog::ItemViewSettupDialog(ViewBase *pageOf, TreeViewBase *tree, bool firstColumnToo, QWidget *parent)
    : KDialog(parent)
{
    setCaption(i18n("Configure View"));
    auto *columns = new ColumnSelector(tree, firstColumnToo ? 0 : 1, this);
    setMainWidget(columns);
    prepareViewSetup(this, pageOf, {columns});
}
}
