// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QObject>

class QDialog;

/// Lets dialogs scroll that the screen has no room for; their buttons stay in sight, also when they show more than at first.
class FittingDialogs : public QObject
{
public:
    using QObject::QObject;

    bool eventFilter(QObject *object, QEvent *event) override;

private:
    static void fit(QDialog *dialog);
    static void takeWantedSize(QDialog *dialog);
    static void followGrowth(QDialog *dialog);
};
