// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PrintingDialog.h"

#include <QTextDocument>

namespace Mondrel
{
class TreeViewBase;

/// Prints all rows of a tree, not only those on screen, as a table of its shown columns.
class MONDRELUI_EXPORT TreePrintingDialog : public PrintingDialog
{
    Q_OBJECT
public:
    TreePrintingDialog(ViewBase *view, const QList<const TreeViewBase *> &trees); ///< Their columns stand side by side.

    int lastPage() const override;

protected:
    void printPage(int page, QPainter &painter) override;

private:
    void layOut() const; ///< For the paper that is chosen now.

    mutable QTextDocument m_document;
    mutable QSizeF m_laidOutFor;
};
}
