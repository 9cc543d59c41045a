// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelui_export.h"

#include <KDialog>

namespace Mondrel
{
class ColumnSelector;
class TreeViewBase;
class ViewBase;

/// Chooses the columns of a tree, and with a view also the paper it is printed on.
class MONDRELUI_EXPORT ItemViewSettupDialog : public KDialog
{
    Q_OBJECT
public:
    ItemViewSettupDialog(ViewBase *pageOf, TreeViewBase *tree, bool firstColumnToo = true, QWidget *parent = nullptr);
};
}
