// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SplitItemViewSettupDialog.h"

#include "ColumnSelector.h"
#include "DoubleTreeViewBase.h"
#include "ViewSetup.h"

#include <KLocalizedString>
#include <QTabWidget>

namespace Mondrel
{
SplitItemViewSettupDialog::SplitItemViewSettupDialog(ViewBase *pageOf, DoubleTreeViewBase *tree, QWidget *parent)
    : KDialog(parent)
{
    setCaption(i18n("Configure View"));
    auto *left = new ColumnSelector(tree->masterView());
    auto *right = new ColumnSelector(tree->slaveView());
    auto *pages = new QTabWidget(this);
    pages->addTab(left, i18n("Main View"));
    pages->addTab(right, i18n("Auxiliary View"));
    setMainWidget(pages);
    prepareViewSetup(this, pageOf, {left, right});
}
}
