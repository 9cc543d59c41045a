// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelui_export.h"

#include <KDialog>

namespace Mondrel
{
class DoubleTreeViewBase;
class ViewBase;

/// Chooses the columns of both parts of a tree.
class MONDRELUI_EXPORT SplitItemViewSettupDialog : public KDialog
{
    Q_OBJECT
public:
    SplitItemViewSettupDialog(ViewBase *pageOf, DoubleTreeViewBase *tree, QWidget *parent = nullptr);
};
}
