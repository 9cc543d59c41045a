// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QActionEvent>
#include <QToolBar>
#include <QToolButton>

/// A tool bar within a page. No menu has what it offers, so Tab leads to its buttons.
class PageToolBar : public QToolBar
{
protected:
    void actionEvent(QActionEvent *event) override
    {
        QToolBar::actionEvent(event);
        if (auto *const button = qobject_cast<QToolButton *>(widgetForAction(event->action())))
            button->setFocusPolicy(Qt::TabFocus);
    }
};
