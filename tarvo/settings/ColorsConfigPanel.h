// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QWidget>

namespace Mondrel
{
/// The colours of bars and milestones in charts.
class ColorsConfigPanel : public QWidget
{
    Q_OBJECT
public:
    explicit ColorsConfigPanel(QWidget *parent = nullptr);
};
}
