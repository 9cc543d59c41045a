// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QWidget>

namespace Mondrel
{
/// Where work packages come back to, and what becomes of their files.
class WorkPackageConfigPanel : public QWidget
{
    Q_OBJECT
public:
    explicit WorkPackageConfigPanel(QWidget *parent = nullptr);
};
}
