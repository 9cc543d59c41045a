// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyUpdater.h"

// Passes reported percentages on as a signal, limited to 0 to 100.
VyUpdater::VyUpdater(QObject *parent)
    : QObject(parent)
{
}

void VyUpdater::setProgress(int percent)
{
    Q_EMIT progressed(qBound(0, percent, 100));
}
