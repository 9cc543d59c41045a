// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QFrame>

/// The bar below a section, with which its height is dragged.
class ReportResizeBar : public QFrame
{
    Q_OBJECT
public:
    explicit ReportResizeBar(QWidget *parent);

Q_SIGNALS:
    /// How far the mouse is from the bar.
    void barDragged(int delta);

protected:
    void mouseMoveEvent(QMouseEvent *event) override;
};
