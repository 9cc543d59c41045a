// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelui_export.h"

#include <KDialog>

class QListWidget;

namespace Mondrel
{
struct Package;

/// Which of the packages that came back are to be taken over. Its result is KDialog::Yes for those ticked.
class MONDRELUI_EXPORT WorkPackageMergeDialog : public KDialog
{
    Q_OBJECT
public:
    WorkPackageMergeDialog(const QString &text, const QList<const Package *> &packages, QWidget *parent = nullptr);

    QList<int> checkedList() const; ///< Their places in the list.

private:
    QListWidget *m_packages;
};
}
