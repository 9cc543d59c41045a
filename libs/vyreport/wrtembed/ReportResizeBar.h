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
    /// How far the mouse has gone from where it grabbed the bar.
    void barDragged(int delta);

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;

private:
    int m_grabbedAt = 0;
};
