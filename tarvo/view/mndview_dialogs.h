// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mndpart.h"
#include "mndview.h"

namespace Mondrel
{
template<class Build>
void View::openDialog(KDialog *dialog, const Build &build, const std::function<void()> &then)
{
    connect(dialog, &QDialog::finished, this, [this, dialog, build, then](int result) {
        dialog->disconnect(this); // one command each: a task that is there twice could never be loaded again
        if (result == QDialog::Accepted) {
            getPart()->addCommand(build());
            if (then)
                then();
        }
        dialog->deleteLater();
    });
    showDialog(dialog);
}
}
