// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QTreeWidget>

namespace Mondrel
{
/// Categories as buttons that fold, with the views below them. Both can be dragged to other places.
class ViewListTreeWidget : public QTreeWidget
{
    Q_OBJECT
public:
    explicit ViewListTreeWidget(QWidget *parent);

Q_SIGNALS:
    void modified();

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void startDrag(Qt::DropActions supportedActions) override;
    void dropEvent(QDropEvent *event) override;
};
}
