// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QObject>

class QDialog;

/// Lets dialogs scroll that the screen has no room for; their buttons stay in sight.
class FittingDialogs : public QObject
{
public:
    using QObject::QObject;

    bool eventFilter(QObject *object, QEvent *event) override;

private:
    static void fit(QDialog *dialog);
};
